/*
 * Reads and writes recordings, either through watched queries that report again after a change or
 * through tasks that run once. The lists share one query that leaves out the long texts, while a
 * single recording is read whole. Several writes collect their columns in an `Assignments`, which
 * gives both the SQL and the values, so the two must come from the same one. The two project file
 * writes run inside the caller's transaction and also advance the record of known edits, which is
 * kept in the recording and in `opened_projects`.
 */
#include "app/repositories/recording_repository.h"

#include <algorithm>

#include "app/models/record_stamps.h"
#include "app/repositories/assignments.h"
#include "app/repositories/recording_list_columns.h"
#include "app/repositories/repository_write.h"
#include "core/values/json.h"
#include "core/values/new_id.h"
#include "sync/row_cache.h"

namespace {
constexpr int kListThrottle = 250;

// Takes all columns, so the transcript and metadata come too, unlike in the lists. It filters
// neither by owner nor by `deleted_at`.
std::optional<Recording> readById(Reader& reader, const QString& id) {
  return reader.first("SELECT * FROM recordings WHERE id = ?", {id}, RecordingReader());
}

/// The edits in a project that is saved now: those of the one that it was made of, and itself. The recording
/// may name another one by now.
QByteArray nextKnownEdits(Transaction& transaction, const QString& id) {
  constexpr size_t kMost = 100;
  Json known;
  try {
    // The opened project comes first in the union, so its edits are taken before those in the
    // recording's own row. Text that can't be parsed leaves `known` null, and the check below then
    // starts with an empty object.
    known = parseJson(transaction
                          .text("SELECT known_edits FROM opened_projects WHERE id = ?1 UNION ALL SELECT "
                                "known_edits FROM recordings WHERE id = ?1",
                                {id})
                          .toUtf8());
  } catch (const JsonError&) {
  }
  if (!known.is_object()) known = Json::object();
  const std::string run = transaction.text("SELECT name FROM ps_run").toStdString();
  // Each key is a line of edits and its value counts the saves in it. A last key that starts with
  // this run's name is counted on, otherwise a new line starts. With {"a1": 3} and the run "b",
  // the first save adds "b" plus a new id with 1, and the next save makes that 2.
  std::string line = known.empty() ? std::string() : std::prev(known.end()).key();
  if (!line.starts_with(run)) line = run + newId().toStdString();
  const qint64 before = optionalInt(known, line.c_str()).value_or(0);
  known[line] = before + 1;
  // One call adds at most one key, so removing one is enough to stay within the limit: 101 lines
  // become 100.
  if (known.size() > kMost) known.erase(known.begin());
  const QByteArray text = toJsonText(known);
  // Written in the caller's transaction, so the next save goes on from here even if the
  // recording's row has been replaced in between.
  transaction.run("INSERT OR REPLACE INTO opened_projects(id, known_edits) VALUES (?, ?)", {id, text});
  return text;
}
}  // namespace

// `condition` becomes part of the SQL and also carries the ORDER BY, so it must be fixed text and
// never input. The owner is bound as a value.
WatchQuery RecordingRepository::watchList(const QString& condition, QString ownerId,
                                          std::function<void(Recordings)> changed, WatchFailed failed) const {
  // The row cache belongs to the closure, so each watch has its own and can use it again when the
  // query reruns. The throttle keeps a burst of writes, such as upload progress, from rebuilding
  // the list each time.
  return database_->watch(
      [condition, ownerId, rows = RowCache<Recording>()](Reader& reader) {
        return rows.read(
            reader,
            "SELECT " + kRecordingListColumns + " FROM recordings WHERE owner_id = ? AND " + condition,
            {ownerId}, RecordingReader());
      },
      std::move(changed), {.throttle = kListThrottle, .failed = std::move(failed)});
}

WatchQuery RecordingRepository::watchAll(QString ownerId, std::function<void(Recordings)> changed,
                                         WatchFailed failed) const {
  return watchList("deleted_at IS NULL ORDER BY created_at DESC", ownerId, std::move(changed),
                   std::move(failed));
}

// `julianday` turns the text into a number, so times written in different forms still sort by the
// moment they name.
WatchQuery RecordingRepository::watchTrash(QString ownerId, std::function<void(Recordings)> changed,
                                           WatchFailed failed) const {
  return watchList("deleted_at IS NOT NULL ORDER BY julianday(deleted_at) DESC", ownerId, std::move(changed),
                   std::move(failed));
}

WatchQuery RecordingRepository::watchById(QString id, std::function<void(std::optional<Recording>)> changed,
                                          WatchFailed failed) const {
  return database_->watch([id](Reader& reader) { return readById(reader, id); }, std::move(changed),
                          {.failed = std::move(failed)});
}

Task<std::optional<Recording>> RecordingRepository::getById(QString id) const {
  return database_->read([id](Reader& reader) { return readById(reader, id); });
}

// Only the fields that are present become columns. An empty folder or summary goes through
// `orNull`, but an empty title is stored as it is.
Task<> RecordingRepository::update(QString id, RecordingChanges changes) const {
  Assignments row;
  if (changes.status) row.set("status", QString::number(codeOf(*changes.status)));
  if (changes.title) row.set("title", *changes.title);
  if (changes.folderId) row.set("folder_id", orNull(*changes.folderId));
  if (changes.summary) row.set("summary", orNull(*changes.summary));
  // Without a column there is no valid UPDATE to build, so an empty change ends here without
  // touching the database.
  if (row.isEmpty()) co_return;
  co_await logged(database_->execute(row.sql("recordings"), row.values(id)), "Failed to update recording");
}

Task<> RecordingRepository::updateFolder(QString id, QString folderId) const {
  const auto row = Assignments().set("folder_id", orNull(folderId));
  return logged(database_->execute(row.sql("recordings"), row.values(id)),
                "Failed to update recording folder");
}

Task<> RecordingRepository::softDelete(QString id) const {
  const auto row = Assignments().set("deleted_at", storedNow());
  return logged(database_->execute(row.sql("recordings"), row.values(id)), "Failed to soft-delete recording");
}

// Both statements share one transaction, so a recording can't come back while its pending deletion
// stays behind. An intent without `delete_pending` is kept.
Task<> RecordingRepository::restore(QString id) const {
  return logged(database_->write([id](Transaction& transaction) {
    const auto row = Assignments().set("deleted_at", {});
    transaction.run(row.sql("recordings"), row.values(id));
    transaction.run("DELETE FROM podcast_sync_intent WHERE id = ? AND delete_pending = 1", {id});
  }),
                "Failed to restore recording");
}

// A percentage out of range is clamped: 130 is stored as 100 and -5 as 0. `coalesce` fills the
// duration only while it is null: 61.5 is taken once, and a later 70 changes nothing. Absent
// seconds leave it as it was.
Task<> RecordingRepository::updateUploadProgress(QString id, int percent,
                                                 std::optional<double> seconds) const {
  return logged(database_->execute("UPDATE recordings SET upload_progress = ?, "
                                   "duration = coalesce(duration, ?) WHERE id = ?",
                                   {std::clamp(percent, 0, 100), seconds, id}),
                "Failed to update upload progress");
}

void RecordingRepository::updateProjectFileIds(Transaction& transaction, const QString& id,
                                               const ProjectFileIds& files) {
  Assignments row;
  // The pairs refer to the fields of `files` and don't copy them. The arrangement state isn't
  // among them, so saving leaves that column alone.
  const std::pair<const char*, const std::optional<QString>&> columns[] = {
      {"orvoproj_file_id", files.orvoprojFileId},
      {"working_state_file_id", files.workingStateFileId},
      {"named_states_file_id", files.namedStatesFileId},
      {"detector_state_file_id", files.detectorStateFileId}};
  for (const auto& [column, fileId] : columns)
    if (fileId) row.set(column, *fileId);
  if (row.isEmpty()) return;
  // Only an edit that brings a new project file counts as one. Saving just the working state, or
  // files made by opening the recording, leaves `known_edits` as it is.
  if (files.isEdit && files.orvoprojFileId) row.set("known_edits", nextKnownEdits(transaction, id));
  loggedNow("Failed to update project file IDs",
            [&] { transaction.run(row.sql("recordings", files.isEdit), row.values(id)); });
}

// Clears the arrangement state as well, which saving doesn't write. The reset counts as an edit of
// its own, so it continues the known edits and doesn't erase them.
void RecordingRepository::resetProjectFiles(Transaction& transaction, const QString& id) {
  Assignments row;
  for (const char* column : {"orvoproj_file_id", "working_state_file_id", "named_states_file_id",
                             "arrangement_state_file_id", "detector_state_file_id"})
    row.set(column, {});
  row.set("known_edits", nextKnownEdits(transaction, id));
  loggedNow("Failed to reset project files", [&] { transaction.run(row.sql("recordings"), row.values(id)); });
}

Task<std::optional<EarlyMusicDetection>> RecordingRepository::getEarlyMusic(QString recordingId) const {
  return database_->read([recordingId](Reader& reader) {
    return reader.first("SELECT * FROM local_early_music_detection WHERE id = ?", {recordingId},
                        EarlyMusicDetection::fromRow);
  });
}

// The row is found again by recording id, so `detection.id` must hold that id. A new detection
// replaces the whole earlier row, not single columns.
Task<> RecordingRepository::saveEarlyMusic(EarlyMusicDetection detection) const {
  return logged(
      database_->execute("INSERT OR REPLACE INTO local_early_music_detection (id, owner_id, "
                         "detector_version, audio_path, ranges, created_at) VALUES (?, ?, ?, ?, ?, ?)",
                         {detection.id, detection.ownerId, detection.detectorVersion, detection.audioPath,
                          detection.rangesJson(), detection.createdAt}),
      "Failed to save early music detection");
}

Task<> RecordingRepository::deleteEarlyMusic(QString recordingId) const {
  return logged(database_->execute("DELETE FROM local_early_music_detection WHERE id = ?", {recordingId}),
                "Failed to delete early music detection");
}
