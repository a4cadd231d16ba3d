/*
 * Clears cached files that an account no longer needs, above all copies of recordings' audio. A
 * run first settles the paths, the ids in the database and the loaded recording, and only then
 * starts to delete. Copies are judged by file name alone: the name holds the owner and a
 * generation, and of a present recording the newest generation of each prefix stays. Names that
 * don't follow the pattern are left where they are. File work is done on a worker, and a static
 * flag turns away a second run while one is under way.
 */
#include "app/services/engine/working_copies/working_copy_reaper.h"

#include <QDir>
#include <QScopeGuard>
#include <algorithm>

#include "app/services/engine/imports/import_source.h"
#include "app/services/lifecycle/editor_handle_invalidator.h"
#include "app/services/storage/account_storage.h"
#include "app/services/storage/app_paths.h"
#include "app/services/storage/stale_temporaries.h"
#include "app/services/storage/working_copies.h"
#include "bridge/wire/unsaved_sounds.h"
#include "core/reports/logger.h"
#include "core/waiting/worker.h"
#include "sync/database.h"

namespace {

constexpr ReapSummary kSkipped{.skipped = true};

/// "<recording>_<file>_<size>_<time>.wav", or something that goes with it.
struct WorkingCopyName {
  QString prefix;
  qint64 generation = 0;  ///< When its audio was last changed.
};

// Only what stands before the first dot counts, so "a-1_x_10_4.wav.lock" gives prefix "a-1_x" and
// generation 4, just like its copy. "note_10_5" has no dot and "a-1_x_ten_5.wav" no numeric size:
// neither is a working copy.
std::optional<WorkingCopyName> parseWorkingCopyName(const QString& name) {
  const QString stem = name.section(u'.', 0, 0);
  const QString prefix = stem.section(u'_', 0, -3);
  if (stem.size() == name.size() || !prefix.contains(u'_')) return std::nullopt;
  bool isSize = false, isTime = false;
  stem.section(u'_', -2, -2).toLongLong(&isSize);
  const qint64 generation = stem.section(u'_', -1).toLongLong(&isTime);
  return isSize && isTime ? std::optional(WorkingCopyName{prefix, generation}) : std::nullopt;
}

/// Whether the name begins with one of these, followed by "_".
bool beginsWith(const QString& name, const QSet<QString>& ids) {
  // An id may contain "_" itself, so every possible end is tried: "a_b_x_1_1.wav" is looked up as
  // "a", "a_b", "a_b_x" and "a_b_x_1".
  for (qsizetype end = name.indexOf(u'_'); end >= 0; end = name.indexOf(u'_', end + 1))
    if (ids.contains(name.left(end))) return true;
  return false;
}

ReapSummary deleteAll(const QFileInfoList& victims) {
  ReapSummary summary;
  for (const QFileInfo& file : victims) {
    // Has to be asked before the file is gone.
    const qint64 bytes = file.size();
    if (QFile::remove(file.filePath())) {
      summary.deleted++;
      summary.bytes += bytes;
    } else {
      AppLogger::warning("Reaper could not delete " + file.fileName());
    }
  }
  return summary;
}

// Doesn't go into subfolders, so what lies in them is never judged by the rules for copies.
QFileInfoList filesIn(const QString& folder) {
  return QDir(folder).entryInfoList(QDir::Files | QDir::Hidden);
}

ReapSummary reapCopiesNow(const QSet<QString>& recordingIds, const std::optional<QString>& loadedId,
                          const QString& folder) {
  QSet<QString> owners, loaded;
  for (const QString& id : recordingIds) owners.insert(sanitiseIdForFilename(id));
  if (loadedId) loaded.insert(sanitiseIdForFilename(*loadedId));
  QFileInfoList files = filesIn(folder);
  QHash<QString, qint64> newest;
  // A prefix seen for the first time starts from its own generation. With a-1_x at 5 and 4 and
  // a-1_y at 3, the newest are 5 and 3.
  for (const QFileInfo& file : std::as_const(files))
    if (const auto name = parseWorkingCopyName(file.fileName()))
      newest[name->prefix] = std::max(newest.value(name->prefix, name->generation), name->generation);
  // True takes a file off the list and so spares it; what remains is deleted.
  files.removeIf([&](const QFileInfo& file) {
    const auto name = parseWorkingCopyName(file.fileName());
    if (!name || beginsWith(file.fileName(), loaded)) return true;
    // A lock file carries its copy's generation and so shares its fate.
    return beginsWith(file.fileName(), owners) && name->generation == newest.value(name->prefix);
  });
  // First what only goes with a copy, so that no copy is left without it.
  std::ranges::partition(files, [](const QFileInfo& file) { return file.suffix() != u"wav"; });
  return deleteAll(files);
}

Task<> reap(std::shared_ptr<Database> database) {
  // Taken together: another account may be active after a wait.
  const QString root = AppPaths::storageRoot(), copies = AppPaths::workingCopies(),
                sounds = AppPaths::attachments();
  // No condition on the rows: a recording in the trash still counts as present and keeps its
  // copies.
  const auto ids = co_await database->read([](Reader& reader) {
    return reader.all("SELECT id FROM recordings", {}, [](const Row& row) { return row.text(0); });
  });
  const auto loaded = co_await EditorHandleInvalidator::currentlyLoadedRecordingId();
  co_await removeStaleTemporaries(copies);
  co_await onWorker([copies, sounds] {
    removeLeftImportedSounds(copies);
    removeLeftFiles(sounds, kUnsavedSound, QStringLiteral(".wav"));
  });
  co_await reapWorkingCopies(QSet<QString>(ids.begin(), ids.end()), loaded, copies);
  co_await deleteOldChannelProbes(root);
  co_await sweepDiscarded(root);
}

}  // namespace

Task<ReapSummary> reapWorkingCopies(QSet<QString> recordingIds, std::optional<QString> loadedId,
                                    QString folder) {
  // An empty list is more likely a database that was never filled.
  if (recordingIds.isEmpty()) co_return kSkipped;
  co_return co_await onWorker([=] { return reapCopiesNow(recordingIds, loadedId, folder); });
}

Task<> WorkingCopyReaper::run(std::shared_ptr<Database> database) {
  static bool isRunning = false;
  // A second caller returns at once and doesn't wait for the first run's end. The flag is a plain
  // bool, so calls must come from one thread.
  if (std::exchange(isRunning, true)) co_return;
  // Also runs when `reap` throws; otherwise no later run would ever start.
  const auto done = qScopeGuard([] { isRunning = false; });
  co_await reap(database);
}
