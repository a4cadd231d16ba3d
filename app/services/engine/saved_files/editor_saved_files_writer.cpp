/*
 * Takes the files that the engine wrote for a recording, queues them for the account and records
 * them in its rows, so that none is lost when a step fails. A save runs under its recording's
 * lock: it merges the new files with those waiting in the journal, writes the journal, tries each
 * file, and writes back only what has to wait. Session files go before project files, since a
 * project must not be recorded while its sound is missing. Whoever clears a recording ends its
 * generation, and a running save notices that between its steps.
 */
#include "app/services/engine/saved_files/editor_saved_files_writer.h"

#include <QFile>
#include <algorithm>

#include "app/models/record_stamps.h"
#include "app/repositories/orvo_repository.h"
#include "app/repositories/recording_repository.h"
#include "app/services/engine/engine_reports.h"
#include "app/services/engine/file_state.h"
#include "app/services/engine/working_copies/engine_audio_normalizer.h"
#include "app/services/storage/app_paths.h"
#include "core/files/files.h"
#include "core/reports/logger.h"
#include "core/waiting/worker.h"

namespace {

// Counts only failures that trying again can't mend. A file that comes to retry() with two of them
// is dropped at the third.
constexpr int kMostAttempts = 3;

// Shared by all saves in the program; access to one recording's entries goes through its lock,
// except for the quick looks at what is known in memory.
SavedFilesJournal journal;
KeyedMutex locks;  // by recording

/// Trying again won't help: a file is gone, or what it belongs to.
struct Unresolvable : std::runtime_error {
  explicit Unresolvable(const QString& reason) : std::runtime_error(reason.toStdString()) {}
};

bool isSession(const SavedFile& file) {
  return file.fileType == SavedFileType::sessionAudio || file.fileType == SavedFileType::sessionUnits;
}

/// Of a recording there is one file in each place: a new one takes an earlier one's.
std::optional<SavedFileType> placeOf(const SavedFile& file) {
  // A recording can have many session files, so none replaces another. Arrangement states are
  // never recorded and so have no place either.
  if (isSession(file) || file.fileType == SavedFileType::arrangementState) return std::nullopt;
  // Composition states and named states share one place: a new file of either kind replaces an
  // earlier one of the other.
  return file.fileType == SavedFileType::compositionStates ? SavedFileType::namedStates : file.fileType;
}

// Sets only the id that belongs to the file's place. It must not be called for session files or
// arrangement states, which have none; record() and keep() turn those away before.
ProjectFileIds projectPointer(const SavedFile& file) {
  switch (*placeOf(file)) {
    case SavedFileType::workingState:
      return {.workingStateFileId = file.uuid};
    case SavedFileType::namedStates:
      return {.namedStatesFileId = file.uuid};
    case SavedFileType::detectorState:
      return {.detectorStateFileId = file.uuid};
    default:
      return {.orvoprojFileId = file.uuid};
  }
}

/// What to do in one save.
struct Work {
  PendingSavedFiles stashed;  ///< From earlier saves.
  PendingSavedFiles fresh;
  /// From earlier saves, and replaced by a new file in the same place.
  QHash<SavedFileType, PendingSavedFile> superseded;
};

// Sorts the earlier files by what the new ones make of them. With working state W1, audio A1 and
// detector state D1 waiting, and W2 and A1 new, W1 becomes superseded, A1 counts as new only, and
// D1 stays stashed.
Work merge(const PendingSavedFiles& earlier, const PendingSavedFiles& fresh) {
  Work work{.fresh = fresh};
  for (const PendingSavedFile& old : earlier) {
    const auto isHere = [&](const auto& other) { return other.file.uuid == old.file.uuid; };
    const auto place = placeOf(old.file);
    const auto replaces = [&](const auto& other) { return place && placeOf(other.file) == place; };
    // The same file again: the new entry stands for it, so it isn't tried twice.
    if (std::ranges::any_of(fresh, isHere)) continue;
    if (std::ranges::any_of(fresh, replaces))
      work.superseded[*place] = old;
    else
      work.stashed.append(old);
  }
  return work;
}

/// Gives session audio its row among the recording's audio versions.
void recordAudio(Transaction& transaction, const PodcastAsset& asset) {
  // A file may be kept a second time after a crash or a failed journal write; the row that is
  // there already then suffices.
  for (const Orvo& orvo : OrvoRepository::getForRecording(transaction, asset.ownerId, *asset.recordingId))
    if (orvo.audioKey == asset.id) return;
  const QString now = storedNow();
  OrvoRepository::create(transaction, {.id = newId(),
                                       .recordingId = *asset.recordingId,
                                       .ownerId = asset.ownerId,
                                       .audioKey = asset.id,
                                       .audioExt = QStringLiteral("wav"),
                                       .createdAt = now,
                                       .lastModified = now});
}

/// The audio version that units belong to. Those that don't name it belong to the only one that was saved
/// with them and has none yet.
const Orvo* ownerOfUnits(const QList<Orvo>& orvos, const SavedFile& units, const QStringList& audioOfSave) {
  // Units that name their audio are never paired with another version. If its row is missing,
  // guessing would put the wrong units to the sound.
  if (units.audioFileId) {
    const auto found = std::ranges::find(orvos, units.audioFileId, &Orvo::audioKey);
    if (found == orvos.end())
      throw Unresolvable("No orvo row for audio file " + *units.audioFileId + " to pair session units " +
                         units.uuid);
    return &*found;
  }
  // Example: x and y have no units yet. If only x was saved along, x gets them; if both were, a
  // warning is logged and the last free row gets them; if neither was, the last free row gets them
  // without a warning.
  QList<const Orvo*> free, freeOfSave;
  // The lists point into the caller's rows, and so does the result: it is valid only as long as
  // that list is.
  for (const Orvo& orvo : orvos) {
    if (orvo.unitsFileId) continue;
    free << &orvo;
    if (audioOfSave.contains(orvo.audioKey.value_or(QString()))) freeOfSave << &orvo;
  }
  if (free.isEmpty()) throw Unresolvable("No unit-less orvo row to pair session units " + units.uuid);
  if (freeOfSave.size() > 1)
    AppLogger::warning(
        QStringLiteral("EditorSavedFilesWriter: Ambiguous units pairing for %1: %2 session WAVs in "
                       "batch; falling back to last-without-units")
            .arg(units.uuid)
            .arg(freeOfSave.size()));
  return freeOfSave.size() == 1 ? freeOfSave.first() : free.last();
}

void recordUnits(Transaction& transaction, const PodcastAsset& asset, const SavedFile& units,
                 const QStringList& audioOfSave) {
  const QList<Orvo> orvos = OrvoRepository::getForRecording(transaction, asset.ownerId, *asset.recordingId);
  // Not an Unresolvable, so the units wait without using up an attempt.
  if (orvos.isEmpty())
    throw std::runtime_error("No orvo rows exist to pair session units " + units.uuid.toStdString());
  // Units that were recorded by an earlier try are left alone; otherwise a repeat would look for
  // another free row and pair them twice.
  const bool isRecorded =
      std::ranges::any_of(orvos, [&](const Orvo& orvo) { return orvo.unitsFileId == units.uuid; });
  if (!isRecorded)
    OrvoRepository::updateUnitsFileId(transaction, ownerOfUnits(orvos, units, audioOfSave)->id, units.uuid);
}

/// Puts a queued file into the account's rows.
void record(Transaction& transaction, const PodcastAsset& asset, const PendingSavedFile& pending,
            const QStringList& audioOfSave) {
  // Runs within the transaction that queueFile passes to its callback. An exception from here ends
  // up in tryToKeep(), which makes a refusal of it.
  const SavedFile& file = pending.file;
  if (file.fileType == SavedFileType::sessionAudio) return recordAudio(transaction, asset);
  if (file.fileType == SavedFileType::sessionUnits) return recordUnits(transaction, asset, file, audioOfSave);
  ProjectFileIds files = projectPointer(file);
  files.isEdit = pending.isEdit;
  RecordingRepository::updateProjectFileIds(transaction, *asset.recordingId, files);
}

// Leaves alone whatever lies outside the folder. A file that is gone already is no failure: only
// one that still exists after the attempt is worth a warning.
Task<> deletePayloads(QString folder, QStringList paths) {
  return onWorker([=] {
    for (const QString& path : paths)
      if (isInside(path, folder) && !QFile::remove(path) && QFile::exists(path))
        AppLogger::warning("EditorSavedFilesWriter: Could not delete a saved file that nobody needs");
  });
}

// Only warns. Neither an unexpected format nor a failing probe keeps the audio from being queued.
Task<> warnUnlessCanonical(SavedFile audio) {
  try {
    if (co_await EngineAudioNormalizer().needsNormalization(audio.path))
      AppLogger::warning("EditorSavedFilesWriter: Session audio failed canonical-format probe, continuing: " +
                         audio.uuid);
  } catch (const std::exception& error) {
    AppLogger::warning("EditorSavedFilesWriter: Session audio format probe unavailable, continuing", error);
  }
}

}  // namespace

SavedFileProcessingException::SavedFileProcessingException(const QString& recordingId, qsizetype count,
                                                           bool projectPointersHeldBack, bool isProjectGone)
    : std::runtime_error(
          QStringLiteral("SavedFileProcessingException: %1 saved file(s) for recording %2 deferred "
                         "for retry%3")
              .arg(count)
              .arg(recordingId, projectPointersHeldBack
                                    ? QStringLiteral(" (session linkage failed; project pointers "
                                                     "held back)")
                                    : QString())
              .toStdString()),
      recordingId(recordingId),
      count(count),
      projectPointersHeldBack(projectPointersHeldBack),
      isProjectGone(isProjectGone) {}

/// One save on its way.
struct EditorSavedFilesWriter::Save {
  // Captured before the save began, and compared with the current one after waits.
  SavedFilesGeneration generation;
  SavedFilesAccount account;
  Work work = {};
  // Grows during the save; ownerOfUnits() prefers these versions for units that don't name their
  // audio.
  QStringList audioOfSave = {};    ///< Session audio that was kept.
  QSet<QString> failedAudio = {};  ///< And that wasn't.
  // What the journal is to hold when the save is over.
  PendingSavedFiles deferred = {};
  bool isHeldBack = false;  ///< Sound is missing: the project can't be recorded.
  bool isProjectGone = false;

  const QString& recordingId() const { return generation.recordingId; }
  bool isStale() const { return !generation.isCurrentFor(recordingId()); }
  // Narrower than isStale(): only the recording's own epoch counts. Files on disk are deleted on
  // this ground alone, so a save that is stale for another reason leaves them.
  bool isCleared() const {
    return generation.recordingEpoch != SavedFilesGeneration::capture(recordingId()).recordingEpoch;
  }
  void defer(const PendingSavedFile& pending, const QString& what, const Refusal& refusal);
};

// Why a file couldn't be kept, as a value, so that the loops can go on with the next file.
struct EditorSavedFilesWriter::Refusal {
  QString reason;
  bool isUnresolvable = false;
};

void EditorSavedFilesWriter::Save::defer(const PendingSavedFile& pending, const QString& what,
                                         const Refusal& refusal) {
  deferred.append(pending);
  // Set before the message is built, which says whether project files are held back. Any deferred
  // session file holds them back, while only a project file that can't be had marks the project as
  // gone.
  isHeldBack |= isSession(pending.file);
  isProjectGone |= refusal.isUnresolvable && !isSession(pending.file);
  if (isStale()) return;  // That is the reason, and nobody's fault.
  AppLogger::error(QStringLiteral("EditorSavedFilesWriter: Failed to process %1: %2 (%3); deferring it%4")
                       .arg(what, pending.file.uuid, memberName(pending.file.fileType),
                            isHeldBack ? QStringLiteral(" and holding back project pointers") : QString()),
                   refusal.reason);
}

std::optional<QString> EditorSavedFilesWriter::orvoprojUuidOf(const QList<SavedFile>& files) {
  const auto project = std::ranges::find(files, SavedFileType::orvoProject, &SavedFile::fileType);
  return project == files.end() ? std::nullopt : std::optional(project->uuid);
}

// Puts the save in line behind others of the same recording. The files are copied into the
// closure, as it may run long after this call has returned.
Task<> EditorSavedFilesWriter::processSavedFiles(QList<SavedFile> files, SavedFilesGeneration generation,
                                                 SavedFilesAccount account, ProjectFileSeen seen,
                                                 bool areEdits) {
  PendingSavedFiles fresh;
  for (const SavedFile& file : files) fresh.append({.file = file, .isEdit = areEdits});
  return locks.run(generation.recordingId, [=] { return process(fresh, {generation, account}, seen); });
}

// Takes up what earlier runs left: with no new files, process() works through the journal alone.
// Each recording has its own try, so one that fails again doesn't stop the rest.
Task<> EditorSavedFilesWriter::keepWhatWaits(SavedFilesAccount account) {
  for (const QString& id : co_await SavedFilesJournal::recordingsIn(AppPaths::attachments())) {
    try {
      co_await processSavedFiles({}, SavedFilesGeneration::capture(id), account);
    } catch (const std::exception& error) {
      AppLogger::warning("EditorSavedFilesWriter: Saved files of an earlier run wait on", error);
    }
  }
}

Task<> EditorSavedFilesWriter::process(PendingSavedFiles fresh, Save save, ProjectFileSeen seen) {
  const QString folder = AppPaths::attachments();
  PendingSavedFiles earlier;
  if (!save.isStale()) earlier = co_await journal.read(folder, save.recordingId(), fresh);
  // Asked again, since the recording may have been cleared while the journal was being read.
  if (save.isStale()) {
    QStringList paths;
    for (const PendingSavedFile& pending : fresh) paths << pending.file.path;
    // The recording was reset or deleted while the engine wrote them: nothing will ever name them.
    if (save.isCleared()) co_await deletePayloads(folder, paths);
    co_return;
  }
  save.work = merge(earlier, fresh);
  const PendingSavedFiles all = save.work.stashed + save.work.fresh;
  if (all.isEmpty()) co_return;

  // A crash from here on loses nothing.
  co_await journal.write(folder, save.recordingId(), all);
  // Told only after the journal names the files, and before they are queued, so the caller knows
  // the project's id even if keeping it fails.
  if (seen)
    for (const PendingSavedFile& pending : all)
      if (pending.file.fileType == SavedFileType::orvoProject) seen(pending.file.uuid);
  co_await keepAll(save);

  // Ends without an exception: whoever cleared the recording doesn't expect its files to be kept.
  if (save.isStale()) {
    co_await journal.leave(folder, save.recordingId(), save.deferred);
    co_return;
  }
  try {
    co_await journal.write(folder, save.recordingId(), save.deferred);
  } catch (const std::exception& error) {  // It names too many files: keeping one twice changes nothing.
    AppLogger::warning("EditorSavedFilesWriter: Could not write pending saved-files sidecar", error);
  }
  // Comes last, when the deferred files have been handed to the journal. To the caller it means
  // that they wait, not that they are lost.
  if (!save.deferred.isEmpty())
    throw SavedFileProcessingException(save.recordingId(), save.deferred.size(), save.isHeldBack,
                                       save.isProjectGone);
}

// Goes through the files in four rounds: stashed session files, new session files, stashed project
// files, new project files. If new audio A fails, with units U and project P behind it, U is
// deferred for the same reason and P is held back, so three files wait.
Task<> EditorSavedFilesWriter::keepAll(Save& save) {
  for (const PendingSavedFile& pending : save.work.stashed)
    if (isSession(pending.file)) co_await retry(save, pending);

  // Later units may belong to earlier audio: after a failure all of them wait.
  std::optional<Refusal> broken;
  for (const PendingSavedFile& pending : save.work.fresh) {
    if (!isSession(pending.file)) continue;
    // After the first failure nothing more is tried in this round; the rest takes over its reason.
    if (!broken) broken = co_await tryToKeep(save, pending);
    if (broken) save.defer(pending, QStringLiteral("saved file"), *broken);
  }

  // Earlier project files go before new ones, so that the newest is recorded last.
  for (const PendingSavedFile& pending : save.work.stashed) {
    if (isSession(pending.file)) continue;
    // Added directly, not through defer(): the file itself didn't fail, so there is nothing to
    // log.
    if (save.isHeldBack)
      save.deferred.append(pending);
    else
      co_await retry(save, pending);
  }
  for (const PendingSavedFile& pending : save.work.fresh) {
    if (isSession(pending.file)) continue;
    if (save.isHeldBack) {
      save.deferred.append(pending);
    } else if (const auto refusal = co_await tryToKeep(save, pending)) {
      // When the new file is gone, the earlier one in its place is the best there is.
      const bool isGone = refusal->isUnresolvable;
      // If new working state W2 is gone and had replaced W1, W1 waits for the next save; without a
      // W1, W2 itself does. The place always exists here, as keep() never refuses an arrangement
      // state.
      save.defer(isGone ? save.work.superseded.value(*placeOf(pending.file), pending) : pending,
                 QStringLiteral("saved file"), *refusal);
    }
  }
}

// Takes the entry by value, because the attempt is counted on this copy, which then goes into the
// deferred files.
Task<> EditorSavedFilesWriter::retry(Save& save, PendingSavedFile pending) {
  const auto refusal = co_await tryToKeep(save, pending);
  if (!refusal) co_return;
  // Before the counting, so a cleared recording costs its files no attempt.
  if (save.isStale()) co_return save.deferred.append(pending);  // Nobody wants to hear of it.
  const SavedFile& file = pending.file;
  const QString audio = file.audioFileId.value_or(file.uuid);
  if (file.fileType == SavedFileType::sessionAudio) save.failedAudio.insert(audio);
  // Units whose audio has just failed can't succeed either. They wait without being counted, or
  // they would be dropped while their audio may still arrive.
  const bool waitsForAudio = file.fileType == SavedFileType::sessionUnits && save.failedAudio.contains(audio);
  // The count goes up only if the conditions before it hold, so a passing failure such as a
  // missing queue doesn't add to it. From 1 it rises to 2 and the file waits; from 2 it rises to 3
  // and the file is dropped.
  if (refusal->isUnresolvable && !waitsForAudio && ++pending.attempts >= kMostAttempts) {
    AppLogger::error(
        QStringLiteral("EditorSavedFilesWriter: Dropping stashed saved file %1 (%2) after %3 unresolvable "
                       "failures; its session linkage is permanently lost and will not be retried")
            .arg(file.uuid, memberName(file.fileType))
            .arg(pending.attempts),
        refusal->reason);
    // The file is in no list now and so leaves the journal. As defer() isn't called, it doesn't
    // hold back the project files either.
    fileLost().emit(save.recordingId());
    co_return;
  }
  save.defer(pending, QStringLiteral("stashed saved file"), *refusal);
}

Task<std::optional<EditorSavedFilesWriter::Refusal>> EditorSavedFilesWriter::tryToKeep(
    Save& save, PendingSavedFile pending) {
  // Unresolvable has to be caught first, being a std::runtime_error itself; otherwise no failure
  // would ever count as final.
  try {
    co_await keep(save, pending);
    co_return std::nullopt;
  } catch (const Unresolvable& error) {
    co_return Refusal{QString::fromUtf8(error.what()), true};
  } catch (const std::exception& error) {
    co_return Refusal{redactedEngineText(error)};
  }
}

Task<> EditorSavedFilesWriter::keep(Save& save, PendingSavedFile pending) {
  const SavedFile& file = pending.file;
  // Counts as kept without being queued, so it doesn't stay in the journal.
  if (file.fileType == SavedFileType::arrangementState) co_return;
  const auto onDisk = co_await FileState::of(file.path);
  if (!onDisk)
    throw Unresolvable(isSession(file) ? "Saved session file missing on disk" : "Saved file not found");
  // An account without a queue is a passing state: the file waits and no attempt is counted.
  if (!save.account.queueFile) throw std::runtime_error("Attachment queue unavailable");
  const bool isAudio = file.fileType == SavedFileType::sessionAudio;
  if (isAudio) co_await warnUnlessCanonical(file);
  // Looking at the disk and probing the audio took time; nothing may be queued for a recording
  // that was cleared meanwhile.
  if (save.isStale()) throw std::runtime_error("its recording was cleared");
  const PodcastAsset asset{.id = file.uuid,
                           .ownerId = save.account.ownerId,
                           .recordingId = save.recordingId(),
                           .kind = isAudio           ? PodcastAssetKind::Audio
                                   : isSession(file) ? PodcastAssetKind::Units
                                                     : PodcastAssetKind::Project,
                           .extension = isAudio ? QStringLiteral("wav") : QStringLiteral("bin")};
  // The callback works on copies of the entry and of the audio list as they are now, so units see
  // the audio that was kept before them in this save.
  co_await save.account.queueFile(asset, onDisk->bytes,
                                  [=, audioOfSave = save.audioOfSave](Transaction& transaction) {
                                    record(transaction, asset, pending, audioOfSave);
                                  });
  // Only once queueing has succeeded, or units could be paired by audio that was never recorded.
  if (isAudio) save.audioOfSave << file.uuid;
}

// ---- For all recordings

Task<bool> EditorSavedFilesWriter::hasPending(QString recordingId) {
  // Waits for a running save, so the answer tells what is left after it.
  return locks.run(recordingId, [=] { return hasPendingLocked(recordingId); });
}

Task<bool> EditorSavedFilesWriter::hasPendingLocked(QString recordingId) {
  try {
    co_return !(co_await journal.read(AppPaths::attachments(), recordingId)).isEmpty();
  } catch (const std::exception& error) {
    AppLogger::warning("EditorSavedFilesWriter: Could not read pending saved-files sidecar", error);
    // If the file can't be read, what is known in memory decides.
    co_return !journal.known(recordingId).isEmpty();
  }
}

// The answer for those who can't wait: a save that is running counts as pending, even if it will
// leave nothing behind.
bool EditorSavedFilesWriter::hasPendingOrSaving(const QString& recordingId) {
  return locks.isBusy(recordingId) || !journal.known(recordingId).isEmpty();
}

Task<> EditorSavedFilesWriter::clearPendingForRecording(QString recordingId) {
  // Has to come before the lock: a running save then stops at its next check, instead of keeping
  // this call waiting until it has gone through all its files.
  SavedFilesGeneration::end(recordingId);  // What runs now ends soon.
  return locks.run(recordingId, [=] { return clearLocked(recordingId); });
}

Task<> EditorSavedFilesWriter::clearLocked(QString recordingId) {
  try {
    const QString folder = AppPaths::attachments();
    // The journal gives the paths of the files it named as it is removed; afterwards nothing would
    // lead to them. A failure is only logged, so clearing never throws for it.
    co_await deletePayloads(folder, co_await journal.remove(folder, recordingId));
  } catch (const std::exception& error) {
    AppLogger::error("EditorSavedFilesWriter: Could not delete pending saved-files sidecar", error);
  }
}

// Takes no lock, so saves may still be running when it returns; they compare their generation at
// their next check.
void EditorSavedFilesWriter::clearAllPending() {
  SavedFilesGeneration::endAll();
  journal.forget();
}

// Made at first use and shared by the whole program. It carries the id of a recording for which
// retry() gave up a file.
EventStream<QString>& EditorSavedFilesWriter::fileLost() {
  static EventStream<QString> stream;
  return stream;
}
