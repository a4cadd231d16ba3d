/*
 * Stores one JSON text per import in the preferences, under a prefix and the recording's id, and
 * reads it back as an ImportNote. All reading goes through `of`, which gives nothing for a text
 * that is absent, malformed or another account's, so the methods that list or change notes pass
 * over those too. Nothing is cached here.
 */
#include "app/state/recording/import_notes.h"

#include <algorithm>

#include "core/reports/logger.h"
#include "core/values/json.h"

namespace {
const QString kPrefix = QStringLiteral("import_note_");
// The place in this list is the enum's value, for reading and writing: "failed" is at 2, as is
// `Failed`. Both must keep the same order.
const QStringList kOutcomes = {"running", "uploaded", "failed", "removed", "waiting"};
}  // namespace

std::optional<ImportNote> ImportNotes::of(const QString& recordingId) const {
  try {
    const auto kept = preferences_.text(kPrefix + recordingId);
    if (!kept) return std::nullopt;
    const Json json = parseJson(kept->toUtf8());
    const qsizetype outcome = kOutcomes.indexOf(requiredString(json, "outcome"));
    // An unknown word has the index -1, which must not reach the cast below.
    if (requiredString(json, "owner") != ownerId_ || outcome < 0) return std::nullopt;
    ImportNote note{ImportNote::Outcome(outcome), optionalString(json, "folder").value_or(QString())};
    if (const Json* source = optionalObject(json, "source")) {
      note.path = requiredString(*source, "path");
      note.title = optionalString(*source, "title").value_or(QString());
    }
    return note;
  } catch (const std::exception& error) {
    AppLogger::warning("ImportNotes: The note on " + recordingId + " can't be read", error);
    return std::nullopt;
  }
}

QHash<QString, ImportNote> ImportNotes::all() const {
  QHash<QString, ImportNote> notes;
  for (const QString& key : preferences_.keys(kPrefix)) {
    const QString recordingId = key.mid(kPrefix.size());
    if (const auto note = of(recordingId)) notes.insert(recordingId, *note);
  }
  return notes;
}

QStringList ImportNotes::sources() const {
  QStringList paths;
  for (const ImportNote& note : all())
    if (!note.path.isEmpty()) paths << note.path;
  return paths;
}

bool ImportNotes::isAnyWaiting() const {
  return std::ranges::any_of(
      all(), [](const ImportNote& note) { return note.outcome == ImportNote::Outcome::Waiting; });
}

void ImportNotes::forgetFiles() {
  // The loop walks a copy, since it removes and rewrites the stored notes as it goes.
  const auto notes = all();
  for (const auto& [id, note] : notes.asKeyValueRange())
    if (note.outcome == ImportNote::Outcome::Waiting)
      forget(id);
    else
      change(id, [](ImportNote& note) { note.path.clear(); });
}

void ImportNotes::keep(const QString& recordingId, const ImportNote& note) {
  Json json = {{"owner", ownerId_}, {"outcome", kOutcomes[int(note.outcome)]}, {"folder", note.folderId}};
  // The title is stored only beside a path. Once `forgetFiles` has cleared the path, the title is
  // gone from the preferences as well.
  if (!note.path.isEmpty()) json["source"] = {{"path", note.path}, {"title", note.title}};
  preferences_.setText(kPrefix + recordingId, QString::fromUtf8(toJsonText(json)));
}

void ImportNotes::change(const QString& recordingId, const std::function<void(ImportNote&)>& edit) {
  auto note = of(recordingId);
  if (!note) return;
  edit(*note);
  keep(recordingId, *note);
}

void ImportNotes::forget(const QString& recordingId) { preferences_.remove(kPrefix + recordingId); }
