#include "app/state/editing/project/project_saver.h"

#include <QFile>

#include "app/l10n/out_of_space.h"
#include "app/repositories/recording_repository.h"
#include "app/repositories/search/search_repository.h"
#include "app/state/engine/saved_files_account.h"
#include "bridge/wire/engine_failures.h"
#include "core/files/disk_full.h"
#include "core/reports/logger.h"
#include "core/waiting/best_effort.h"
#include "core/waiting/worker.h"
#include "ui_kit/views/toasts/orvo_toast.h"

using namespace std::chrono_literals;

namespace {

constexpr Milliseconds kQuiet = 10s;
constexpr Milliseconds kLongestWait = 60s;
constexpr Milliseconds kBetweenSaves = 2s;
constexpr Milliseconds kBetweenNotices = 30s;

/// The last saves that still run, by recording.
QMultiHash<QString, SharedResult<>>& closingSaves() {
  static QMultiHash<QString, SharedResult<>> saves;
  return saves;
}

/// A recording whose last save failed: only the engine has its newest edits, until it opens another one.
struct UnsavedRecording {
  SavedFilesGeneration generation;
  std::weak_ptr<PodcastAttachmentQueue> queue;
};
std::optional<UnsavedRecording>& leftUnsaved() {
  static std::optional<UnsavedRecording> recording;
  return recording;
}

/// As the back end writes down what it hears.
QString spokenText(const TranscriptSnapshot& transcript) {
  QString text, speaker;
  for (const TranscriptUnit& unit : transcript) {
    if (unit.isSilence() || unit.isImported() || unit.isPendingDelete()) continue;
    if (text.isEmpty() || unit.startsParagraph() || unit.speakerId() != speaker) {
      speaker = unit.speakerId();
      text += QStringLiteral("\n[%1]:").arg(speaker);
    }
    text += u' ';
    text += unit.text();
  }
  return text.trimmed();
}

struct ClosingSave {
  explicit ClosingSave(const QString& recordingId) { closingSaves().insert(recordingId, ended); }
  ~ClosingSave() {
    closingSaves().removeIf([this](auto save) { return save->isSame(ended); });
    ended.set();
  }
  SharedResult<> ended;
};

}  // namespace

ProjectSaver::ProjectSaver(EditSession& session, const SyncDependencies& sync)
    : EditController(session),
      sync_(sync),
      generation_(SavedFilesGeneration::capture(session.recordingId())),
      unsaved_(session.unsaved().listen([this] { projectChanged(); })) {}

QSet<QString>& ProjectSaver::ownFiles() {
  static QSet<QString> files;
  return files;
}

// When.

void ProjectSaver::projectChanged() {
  if (isAbandoned_) return;
  ++changes_;
  isUnsaved_.set(true);
  const qint64 now = session_.clock().elapsed();
  if (!unsavedSince_) unsavedSince_ = now;
  saveIn(std::min(kQuiet, Milliseconds(*unsavedSince_ - now) + kLongestWait));
}

void ProjectSaver::saveIn(Milliseconds delay) {
  if (session_.isClosing()) return;
  timer_ = session_.clock().startTimer(std::max(delay, 0ms),
                                       [this] { launch(saveByTimer(), "Auto-save failed"); });
}

Task<> ProjectSaver::saveByTimer() {
  const auto self = alive();
  timer_.reset();
  if (isAbandoned_ || !hasUnsavedChanges() || !session_.isOpen()) co_return;
  const qint64 now = session_.clock().elapsed();
  if (savedAt_ && Milliseconds(now - *savedAt_) < kBetweenSaves) {
    saveIn(kBetweenSaves - Milliseconds(now - *savedAt_));
    co_return;
  }
  try {
    co_await write(Save::IfDirty);
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("Auto-save failed"), error);
    saveFailed(error);
  }
}

void ProjectSaver::tellUnsaved(const QString& text, const std::exception& failure) {
  const QString title = isDiskFull(failure) ? QString::fromUtf8(kOutOfSpaceTitle) : QString();
  OrvoToast::show(text, {.type = OrvoToastType::Error, .title = title});
}

void ProjectSaver::saveFailed(const std::exception& failure) {
  if (session_.isClosing()) return;
  const qint64 now = session_.clock().elapsed();
  if (!toldAt_ || Milliseconds(now - *toldAt_) >= kBetweenNotices) {
    toldAt_ = now;
    tellUnsaved(QStringLiteral("Couldn't save your changes, we'll keep retrying"), failure);
  }
  if (!hasUnsavedChanges()) ++changes_;
  isUnsaved_.set(true);
  unsavedSince_ = now;  // The next edits wait for the next try, not for a save each.
  saveIn(kQuiet);
}

void ProjectSaver::abandonUnsavedChanges() {
  isAbandoned_ = true;
  session_.services().editor.forgetChanges(session_.recordingId());
  if (leftUnsaved() && leftUnsaved()->generation == generation_) leftUnsaved().reset();
  savedChanges_ = changes_;
  isUnsaved_.set(false);
  timer_.reset();
}

// How.

/// A project whose file vanished before it was kept is written anew.
Task<> ProjectSaver::write(Save which, std::function<Task<>()> before) {
  try {
    co_return co_await writeOnce(which, std::move(before));
  } catch (const SavedFileProcessingException& error) {
    if (!error.isProjectGone) throw;
    AppLogger::warning(QStringLiteral("A saved project is gone"), error);
  }
  co_await writeOnce(Save::Always, {});
}

Task<> ProjectSaver::writeOnce(Save which, std::function<Task<>()> before) {
  const quint64 included = changes_;
  const bool hasUnsaved = hasUnsavedChanges();
  const auto files = co_await session_.services().editor.saveProjectForRecording(
      session_.recordingId(), which != Save::Always, std::move(before));
  if (!files && (hasUnsaved || which != Save::IfDirty))
    throw std::runtime_error("The engine no longer holds the recording");
  if ((files && !files->isEmpty()) || co_await EditorSavedFilesWriter::hasPending(session_.recordingId()))
    co_await process(files.value_or(QList<SavedFile>()), generation_, true);
  savedAt_ = session_.clock().elapsed();
  savedChanges_ = std::max(savedChanges_, included);
  unsavedSince_ = hasUnsavedChanges() ? savedAt_ : std::nullopt;
  isUnsaved_.set(hasUnsavedChanges());
  if (files && !files->isEmpty())
    co_await bestEffort(noteText(), QStringLiteral("The search misses new words"));
}

/// Corrected words are found, too.
Task<> ProjectSaver::noteText() {
  const TranscriptSnapshot transcript = session_.state().transcript;
  if (!sync_ || isAbandoned_ || transcript.isSame(notedText_)) co_return;
  const QString text = co_await onWorker([transcript] { return spokenText(transcript); });
  co_await SearchRepository(sync_.database).noteText(session_.recordingId(), text);
  notedText_ = transcript;
}

Task<> ProjectSaver::process(QList<SavedFile> files, SavedFilesGeneration generation, bool areEdits) {
  EditorSavedFilesWriter::ProjectFileSeen seen;
  if (generation.recordingId == session_.recordingId())
    seen = [this](const QString& id) { rememberOwnOrvoprojFileId(id); };
  return EditorSavedFilesWriter::processSavedFiles(files, generation, savedFilesAccount(sync_.queue), seen,
                                                   areEdits);
}

/// What is there already is kept also when the rest never comes. Both saves are asked for before the first
/// wait: nobody opens another recording in between.
Task<> ProjectSaver::writeAll(std::function<Task<>()> rest) {
  std::optional<Task<>> saved;
  if (rest) saved = launch(write(Save::IfDirty), "The save before the last one failed");
  auto all = write(Save::IfDirty, std::move(rest));
  if (saved) co_await *saved;
  try {
    co_await all;
  } catch (const SavedFileProcessingException& error) {  // Nothing is lost: the files wait in the journal.
    AppLogger::error(QStringLiteral("Saved files wait to be kept"), error);
  }
}

Task<> ProjectSaver::save(std::function<Task<>()> rest) {
  const auto self = alive();
  if (lastSave_) co_await *lastSave_;
  if (!isAbandoned_ && session_.isOpen()) co_await writeAll(std::move(rest));
}

Task<> ProjectSaver::saveDraftsForExport() {
  const auto self = alive();
  if (!session_.isOpen() || !sync_) throw std::runtime_error("Project is not ready to save");
  timer_.reset();
  try {
    // A file without an edit would make other devices drop theirs for it.
    co_await write(Save::ForExport);
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("Auto-save failed"), error);
    saveFailed(error);
    throw std::runtime_error(std::string("Could not save project drafts for export: ") + error.what());
  }
}

Task<> ProjectSaver::keep(QList<SavedFile> files) {
  const auto self = alive();
  try {
    co_await process(files, generation_, false);
  } catch (const SavedFileProcessingException& error) {
    AppLogger::error(QStringLiteral("Import saved-files processing deferred"), error);
    saveFailed(error);
  }
}

Task<> ProjectSaver::keepDetectorResult(DetectorRunResult result,
                                        std::optional<SavedFilesGeneration> generation) {
  const auto self = alive();
  if (!result.savedFile || !result.recordingId || !sync_) co_return;
  const SavedFilesGeneration owner = generation.value_or(generation_);
  if (owner.recordingId != *result.recordingId) co_return;
  // Each opening of a recording hears of it. By now another computer's may have taken its place.
  if (!QFile::exists(result.savedFile->path)) co_return;
  try {
    const auto recording = co_await RecordingRepository(sync_.database).getById(*result.recordingId);
    const auto earlier = recording ? recording->detectorStateFileId : std::nullopt;
    if (earlier == result.savedFile->uuid) co_return;
    // An earlier one that said enough would have been read: the back end takes the new one as an edit only.
    co_await process({*result.savedFile}, owner, earlier.has_value());
  } catch (const SavedFileProcessingException& error) {
    AppLogger::error(QStringLiteral("Detector-state persist deferred"), error);
    saveFailed(error);
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("Failed to persist detector state for recording ") + *result.recordingId,
                     error);
  }
}

Task<> ProjectSaver::saveAndClose(std::function<Task<>()> rest) {
  const auto self = alive();
  timer_.reset();
  if (isAbandoned_) {
    co_await rest();
    co_return;
  }
  const ClosingSave closing(session_.recordingId());
  const SharedResult<> lastSave = lastSave_.emplace();
  std::exception_ptr failure;
  try {
    co_await writeAll(std::move(rest));
  } catch (...) {
    failure = std::current_exception();
  }
  if (!failure) co_return lastSave.set();
  leftUnsaved() = {generation_, sync_.queue};
  session_.services().quitSaves.registerFlush(
      &leftUnsaved(), [&editor = session_.services().editor] { return saveLeft(editor); },
      [title = title_] { return title; });
  lastSave.fail(failure);
  std::rethrow_exception(failure);
}

Task<> ProjectSaver::saveLeft(OrvoEditorService& editor) {
  const auto left = leftUnsaved();
  const auto queue = left ? left->queue.lock() : nullptr;
  if (!queue || !left->generation.isCurrentFor(left->generation.recordingId)) co_return;
  const auto files = co_await editor.saveProjectForRecording(left->generation.recordingId, true);
  try {
    co_await EditorSavedFilesWriter::processSavedFiles(files.value_or(QList<SavedFile>()), left->generation,
                                                       savedFilesAccount(queue),
                                                       [](const QString& id) { ownFiles().insert(id); });
  } catch (const SavedFileProcessingException& error) {  // Nothing is lost: the files wait in the journal.
    AppLogger::error(QStringLiteral("Saved files wait to be kept"), error);
  }
}

Task<> ProjectSaver::saveOthers() {
  const auto self = alive();
  for (const SharedResult<>& save : closingSaves().values()) co_await save;
  const bool takesOver = leftUnsaved() && leftUnsaved()->generation.recordingId == session_.recordingId();
  try {
    if (!takesOver) co_await saveLeft(session_.services().editor);
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("The last save of another recording failed again"), error);
    if (isDiskFull(error) || isFailure(error, kUnwritable)) {
      tellUnsaved(QStringLiteral("Couldn't save your changes"), error);
      throw;
    }
  }
  leftUnsaved().reset();
}

Task<> ProjectSaver::settled(QString recordingId) {
  for (const SharedResult<>& save : closingSaves().values(recordingId)) co_await save;
}
