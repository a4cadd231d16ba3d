/*
 * Writes a preparation as one JSON document and reads it back, refusing what doesn't fit. Reading
 * goes from the document through its sources down to single files, and each level checks the ids
 * and extensions that it reads. The helpers let the parser's exceptions pass, and fromDocument()
 * turns them into std::invalid_argument, so call them only inside its try block. Id and recording
 * id aren't part of the document and have to be supplied by the caller.
 */
#include "app/models/multitrack_preparation.h"

#include <stdexcept>

#include "core/files/files.h"
#include "core/values/json.h"

namespace {
Json toJson(const PreparationFile& file) { return {{"id", file.id.toStdString()}, {"bytes", file.bytes}}; }

// Throws a Json::exception when the key is missing or its value is no string.
QString text(const Json& json, const char* key) {
  return QString::fromStdString(json.at(key).get<std::string>());
}

PreparationFile fileFrom(const Json& json) {
  const Json& bytes = json.at("bytes");
  // A size that is no integer, such as 12.5 or "12", becomes -1 and so fails the same check as a
  // negative one.
  const PreparationFile file{text(json, "id"), bytes.is_number_integer() ? bytes.get<qint64>() : -1};
  if (!isSafeId(file.id) || file.bytes < 0) throw std::invalid_argument("Malformed preparation");
  return file;
}

PreparationSource sourceFrom(const Json& json) {
  PreparationSource source{text(json, "id"), text(json, "name"), text(json, "ext"), {}};
  const Json& chunks = json.at("chunks");
  if (!isSafeId(source.id) || !isSafeExtension(source.ext) || !chunks.is_array())
    throw std::invalid_argument("Malformed preparation");
  for (const Json& chunk : chunks) source.chunks << fileFrom(chunk);
  return source;
}
}  // namespace

QList<PreparationFile> MultitrackPreparation::files() const {
  QList<PreparationFile> all{project};
  for (const PreparationSource& source : sources) all += source.chunks;
  return all;
}

QString MultitrackPreparation::document() const {
  Json json;
  // fromDocument() takes this number only, so the two must change together.
  json["version"] = 1;
  json["title"] = title.toStdString();
  json["editedAt"] = editedAt.toStdString();
  json["revisionId"] = revisionId.toStdString();
  json["project"] = toJson(project);
  json["sources"] = Json::array();
  for (const PreparationSource& source : sources) {
    Json chunks = Json::array();
    for (const PreparationFile& chunk : source.chunks) chunks.push_back(toJson(chunk));
    json["sources"].push_back({{"id", source.id.toStdString()},
                               {"name", source.name.toStdString()},
                               {"ext", source.ext.toStdString()},
                               {"chunks", chunks}});
  }
  json["deleted"] = deleted;
  // Left out when unset: a document without the key reads as not in the trash.
  if (deletedAt) json["deletedAt"] = deletedAt->toStdString();
  return QString::fromStdString(json.dump());
}

MultitrackPreparation MultitrackPreparation::fromDocument(const QString& id,
                                                          const std::optional<QString>& recordingId,
                                                          const QString& document) {
  // Ids and extensions become names of files, and the document may come from another device.
  if (!isSafeId(id)) throw std::invalid_argument("Malformed preparation");
  try {
    const Json json = Json::parse(document.toStdString());
    // The document is const, where [] on a missing key is undefined, so contains() has to come
    // first. The text "1" is no number and is refused as well.
    if (!json.is_object() || !json.contains("version") || !json["version"].is_number() ||
        json["version"] != 1)
      throw std::invalid_argument("Unsupported preparation");
    MultitrackPreparation read;
    read.id = id;
    read.recordingId = recordingId;
    read.title = text(json, "title");
    read.editedAt = text(json, "editedAt");
    read.revisionId = text(json, "revisionId");
    read.project = fileFrom(json.at("project"));
    // Without this check an object would pass as a list, because iterating over one yields its
    // values.
    if (!json.at("sources").is_array()) throw std::invalid_argument("Malformed preparation");
    for (const Json& source : json["sources"]) read.sources << sourceFrom(source);
    // Only a JSON true counts; an absent key, 1 or "true" reads as not deleted.
    read.deleted = json.contains("deleted") && json["deleted"] == true;
    // An explicit null means the same as no key.
    if (json.contains("deletedAt") && !json["deletedAt"].is_null()) read.deletedAt = text(json, "deletedAt");
    return read;
  } catch (const Json::exception&) {
    throw std::invalid_argument("Malformed preparation");
  }
}

MultitrackPreparation MultitrackPreparation::linkedTo(const QString& recording) const {
  // The copy keeps its revisionId, so linking makes no new revision. It still compares unequal to
  // a preparation with another recording id or none, because equality includes that id.
  MultitrackPreparation linked = *this;
  linked.recordingId = recording;
  return linked;
}
