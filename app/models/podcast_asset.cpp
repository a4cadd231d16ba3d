/*
 * Maps an asset to its place below the storage root and to the JSON that travels with it in the
 * queue. Reading metadata checks only its form and its kind; whether id and extension may name a
 * file is decided in filename(), which throws if not. An asset that was read without an error can
 * therefore still be refused there.
 */
#include "app/models/podcast_asset.h"

#include <QFileInfo>
#include <algorithm>
#include <iterator>
#include <stdexcept>

#include "core/files/files.h"
#include "core/values/json.h"

namespace {
// In the order of PodcastAssetKind, whose values index this array. The names are stored, so
// changing one makes older metadata unreadable.
constexpr const char* kKindNames[] = {"audio", "units", "project", "transcript", "avatar", "workingCopy"};
}  // namespace

QString nameOf(PodcastAssetKind kind) { return QLatin1String(kKindNames[int(kind)]); }

PodcastAssetKind podcastAssetKindFromName(const QString& name) {
  const auto found = std::find(std::begin(kKindNames), std::end(kKindNames), name);
  if (found == std::end(kKindNames)) throw std::invalid_argument("No such kind of file");
  // The position is the enum's value: "project" is found at 2, which is Project.
  return PodcastAssetKind(found - std::begin(kKindNames));
}

bool PodcastAsset::hasSafeName() const { return isSafeId(id) && isSafeExtension(extension); }

QString PodcastAsset::filename() const {
  if (!hasSafeName()) throw std::invalid_argument("Not the name of a file of this account");
  return QStringLiteral("%1/%2.%3")
      .arg(kind == PodcastAssetKind::Transcript ? QStringLiteral("transcripts")
                                                : QStringLiteral("attachments"),
           id, extension);
}

QString PodcastAsset::metadata() const {
  Json json;
  json["owner"] = ownerId.toStdString();
  // The key is written even without a recording, then as null.
  json["recording"] = recordingId ? Json(recordingId->toStdString()) : Json();
  json["kind"] = nameOf(kind).toStdString();
  json["ext"] = extension.toStdString();
  return QString::fromStdString(json.dump());
}

PodcastAsset PodcastAsset::fromMetadata(const QString& id, const QString& metadata) {
  // With exceptions off, bad text gives a discarded value. That is no object, so the first call of
  // text() throws std::invalid_argument.
  const Json json = Json::parse(metadata.toStdString(), nullptr, false);
  const auto text = [&](const char* key) {
    if (!json.is_object() || !json.contains(key) || !json[key].is_string())
      throw std::invalid_argument("Malformed attachment metadata");
    return QString::fromStdString(json[key].get<std::string>());
  };
  PodcastAsset asset{id, text("owner"), std::nullopt, podcastAssetKindFromName(text("kind")), text("ext")};
  // Null or absent means no recording; anything else must be a string, or text() throws.
  if (json.contains("recording") && !json["recording"].is_null()) asset.recordingId = text("recording");
  return asset;
}

QString PodcastAsset::audioExtension(const QString& path, const std::optional<QString>& extension) {
  if (extension && !extension->isEmpty()) return extension->toLower();
  // suffix() takes what follows the last dot: "talk.final.MP3" gives "mp3".
  const QString own = QFileInfo(path).suffix().toLower();
  return own.isEmpty() ? QStringLiteral("wav") : own;
}
