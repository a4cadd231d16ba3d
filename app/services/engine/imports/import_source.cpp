/*
 * Examines a chosen file and gives back what to upload, or throws a refusal with words for the
 * user. The head of the file is read first to catch files that are cut off or still being written.
 * A video then has its sound extracted into a working copy and checked for audibility, while audio
 * must show at least one decodable sample. If the engine fails on an audio file the import goes
 * on, but a cancelled or failed extraction ends it. Engine errors are stripped of names before
 * they are logged or passed on.
 */
#include "app/services/engine/imports/import_source.h"

#include <QDir>
#include <QFileInfo>
#include <QStringList>

#include "app/l10n/import_formats.h"
#include "app/services/engine/audio_job.h"
#include "app/services/engine/engine_reports.h"
#include "app/services/engine/imports/media_head.h"
#include "app/services/engine/orvo_editor_runtime.h"
#include "app/services/storage/app_paths.h"
#include "app/services/storage/stale_temporaries.h"
#include "bridge/handles/orvo_editor_handle.h"
#include "core/files/disk_full.h"
#include "core/reports/logger.h"
#include "core/values/in_quotes.h"
#include "core/values/new_id.h"
#include "core/waiting/clock.h"
#include "core/waiting/worker.h"
#include "ui_kit/views/toasts/orvo_toast.h"

namespace {
// A WAV of this size may hold nothing but its header and notes of the program that wrote it.
constexpr qint64 kMostWithoutSamples = 8'192;
// The time between two looks at the decoder's progress in hasSamples. Decoding may run on this
// long after the first samples.
constexpr std::chrono::milliseconds kBetweenLooks{10};
/// Whoever writes a sound file writes to it more often.
constexpr int kLongestPauseOfAWriter = 3'000;
// Both the naming of new sounds and the sweep of left ones use these, so the sweep finds exactly
// the names that newImportedSound gives.
constexpr char kSoundBegins[] = "import_", kSoundEnds[] = ".wav";

QString quoted(const QString& path) { return inStraightQuotes(QFileInfo(path).fileName()); }

// A cause is given only when the extraction failed, not when the engine found the video to be
// silent.
ImportRefused silentVideo(const QString& reason, std::exception_ptr cause = {}) {
  return {reason, QStringLiteral("That video has no audio"),
          QStringLiteral("Choose a video with an audible audio track, or import the audio file directly."),
          std::move(cause)};
}

ImportRefused emptyAudio(const QString& path) {
  AppLogger::error("Audio import has no samples");
  return {"refused-empty-audio", QStringLiteral("That file has no audio"),
          emptyAudioImportDetail(QFileInfo(path).fileName())};
}

ImportRefused unreadable(const QString& path) {
  return {"refused-unreadable", QStringLiteral("That file can't be read"),
          quoted(path) + " holds no sound in a format that can be imported."};
}

ImportRefused incomplete(const QString& path) {
  return {"refused-incomplete", QStringLiteral("This file isn't complete yet"),
          quoted(path) + " can't be read to its end. Wait until it is written, or copy it again."};
}

/// For logs and reports, which know no names of files.
std::runtime_error redacted(const std::exception& engineFailure) {
  return std::runtime_error(redactedEngineText(engineFailure).toStdString());
}

// No measurement counts as silence here: a video's sound must be shown to be audible before it is
// uploaded.
bool strippedAudioIsEmpty(const std::optional<ChannelActivityInfo>& activity) {
  return !activity || activity->totalFrames == 0 || activity->layout == QLatin1String("all_dead");
}

Task<std::optional<AudioMetadata>> engineAudioMetadataProbe(QString path) {
  co_await OrvoEditorRuntime::instance().ensureInitialized();
  co_return co_await OrvoEditorHandle::probeAudioMetadata(path);
}

// The engine may answer and still not know the codec. Such a file counts as not understood, just
// like one without an answer.
bool isKnown(const std::optional<AudioMetadata>& metadata) {
  return metadata && metadata->codec != QLatin1String("unknown");
}

Task<bool> isGrowing(QString path) {
  constexpr std::chrono::milliseconds pause{100};
  const auto before = co_await FileState::of(path);
  if (!before) co_return false;
  const qint64 quietFor = QDateTime::currentMSecsSinceEpoch() - before->modifiedAt;
  // Waits only for what is left of the longest pause. A file last written 1200 ms ago is watched
  // for another 1800 ms, in up to 18 looks; one that has been quiet for 3000 ms or more isn't
  // waited for at all.
  for (qint64 left = kLongestPauseOfAWriter - quietFor; left > 0; left -= pause.count()) {
    co_await SystemClock::instance().wait(pause);
    // Size and time of change are both compared. A file that disappears also differs from before
    // and so counts as unfinished.
    if (co_await FileState::of(path) != before) co_return true;
  }
  co_return false;
}

/// Decodes no further than to the first samples. Nothing when the engine can't decode the file.
Task<std::optional<bool>> hasSamples(QString path) {
  const AudioJob job;
  bool heard = false;
  // While the probe below decodes, this looks at its progress and cancels the job once a frame has
  // been decoded. That spares reading a long recording to its end.
  const auto looking = SystemClock::instance().every(kBetweenLooks, [&] {
    const auto progress = AudioJob::progress(job.id());
    // Once set, this stays set, even if a later look finds no progress to report.
    heard |= progress && progress->framesDone > 0;
    if (heard) AudioJob::cancel(job.id());
  });
  std::optional<ChannelActivityInfo> activity;
  try {
    activity = co_await OrvoEditorHandle::probeChannelActivity(path, job.id());
  } catch (const std::exception&) {
    // Cancelling may make the probe throw. That is expected when samples were heard; any other
    // failure is the caller's to judge.
    if (!heard) throw;
  }
  if (heard) co_return true;
  // A short file can be decoded before the first look. Then the total decides: more than 0 frames
  // is sound, 0 is none, and without an answer the question stays open.
  co_return activity ? std::optional(activity->totalFrames > 0) : std::nullopt;
}

/// A header alone promises nothing. Without an engine to ask, the back end will tell. Answers how many
/// seconds it says that there are.
Task<std::optional<double>> requireSound(QString path) {
  std::optional<bool> samples;
  std::optional<AudioMetadata> metadata;
  try {
    metadata = co_await engineAudioMetadataProbe(path);
    // For an unknown codec samples stays without a value, which below means unreadable, not empty.
    if (isKnown(metadata)) samples = co_await hasSamples(path);
  } catch (const std::exception& error) {
    AppLogger::warning("Import: the file could not be examined", redacted(error));
    // The engine failed, not the file, so the import goes on without a length.
    co_return std::nullopt;
  }
  // The refusals are thrown outside the try block. Inside it they would be caught as failures of
  // the engine, and the file would pass.
  if (!samples) throw unreadable(path);
  if (!*samples) throw emptyAudio(path);
  co_return metadata->durationSeconds;
}

Task<> stripAudio(QString video, QString sound, Cancellation cancellation) {
  try {
    const AudioJob job(cancellation);
    co_await OrvoEditorHandle::normalizeAudioToWorkingWav(video, sound, job.id());
  } catch (const std::exception& error) {
    // Asked first, because a cancelled job can end in an exception too, and the user would be told
    // that the video has no audio.
    cancellation.throwIfCancelled();
    AppLogger::error("Failed to strip audio from video", redacted(error));
    // A full disk says nothing about the video, so it is passed on instead of being turned into a
    // refusal.
    if (isDiskFull(error)) throw;
    throw silentVideo("extract-audio", std::make_exception_ptr(redacted(error)));
  }
}

Task<> requireAudible(QString sound, Cancellation cancellation) {
  const AudioJob job(cancellation);
  const auto activity = co_await OrvoEditorHandle::probeChannelActivity(sound, job.id());
  // Comes before the result is judged: a probe that was cancelled has measured nothing reliable
  // and must not lead to a refusal for silence.
  cancellation.throwIfCancelled();
  if (!strippedAudioIsEmpty(activity)) co_return;
  AppLogger::error("Video import carries no audible audio: " +
                   (activity ? activity->summary : QStringLiteral("channel activity probe failed")));
  throw silentVideo("refused-silent-video");
}

Task<ImportSource> soundOf(QString video, Cancellation cancellation) {
  const QString sound = newImportedSound();
  // Made before the sound is written, so whatever is thrown below, the file is deleted when this
  // goes out of scope.
  const auto temporary = temporaryFile(sound);
  std::optional<AudioMetadata> metadata;
  try {
    metadata = co_await engineAudioMetadataProbe(video);
    if (!metadata) throw silentVideo("refused-no-audio-track");
    const OrvoLoadingToast notice(QStringLiteral("Extracting audio from video…"), {.showCloseButton = false});
    co_await stripAudio(video, sound, cancellation);
    co_await requireAudible(sound, cancellation);
  } catch (const ImportRefused&) {
    // ImportRefused is itself a runtime_error. Without this branch the next one would turn it into
    // a plain error and lose its title and detail.
    throw;
  } catch (const std::exception& error) {
    cancellation.throwIfCancelled();
    throw redacted(error);
  }
  // Taken after the extraction is finished, so size and time are those of the complete WAV.
  const auto file = co_await FileState::of(sound);
  if (!file) throw std::runtime_error("The sound of the video is gone");
  // The length is the one stated by the video's metadata. The temporary goes along and keeps the
  // WAV alive for as long as the source is held.
  co_return {*file, QStringLiteral("wav"), video, metadata->durationSeconds, temporary};
}
}  // namespace

QString newImportedSound() {
  return AppPaths::workingCopies(true) + '/' + kSoundBegins + newId() + kSoundEnds;
}
void removeLeftImportedSounds(const QString& workingCopies) {
  removeLeftFiles(workingCopies, kSoundBegins, kSoundEnds);
}

Task<> examineImport(QString path) {
  const MediaHead head = co_await onWorker([path] { return MediaHead::read(path); });
  // A file that is cut off is refused at once. One whose length was never written is refused only
  // if it still changes; otherwise it may be a finished recording whose writer left the length
  // out. Only this second case costs a wait.
  if (head.length == MediaHead::Length::CutOff ||
      (head.length == MediaHead::Length::Unwritten && co_await isGrowing(path)))
    throw incomplete(path);
  // Several tracks are no reason to refuse. The user is told, and the import goes on.
  if (head.audioTracks > 1)
    OrvoToast::show(quoted(path) + QStringLiteral(" has %1 audio tracks. Only the first one with sound is "
                                                  "imported.")
                                       .arg(head.audioTracks));
}

ImportRefused ImportRefused::missing(const QString& path) {
  return {"refused-missing", QStringLiteral("That file is gone"),
          quoted(path) + " is no longer where it was. Choose it again."};
}

Task<ImportSource> ImportSource::open(QString chosenPath, Cancellation cancellation) {
  const QString extension = importExtensionOf(chosenPath);
  const auto file = co_await FileState::of(chosenPath);
  if (!file) throw ImportRefused::missing(chosenPath);
  // Comes before the engine is asked: a half-written file could otherwise be reported as empty or
  // unreadable.
  co_await examineImport(chosenPath);
  if (isVideo(chosenPath)) co_return co_await soundOf(chosenPath, cancellation);
  // Settles the plain cases, such as a file of 0 bytes, without decoding. requireSound then
  // applies the stricter test, and can still find a larger file empty.
  if (co_await importedAudioIsEmpty(chosenPath, extension)) throw emptyAudio(chosenPath);
  const auto seconds = co_await requireSound(chosenPath);
  co_return {.file = *file, .extension = extension, .seconds = seconds};
}

std::shared_ptr<void> temporaryFile(const QString& path) {
  struct Owner {
    QString path;
    ~Owner() {
      // The path is copied into the job because the Owner is already gone when the worker gets to
      // it.
      workerPool()->start([path = path] {  // Deleting gigabytes takes longer than a frame.
        // Removal is tried first, and a failure is logged only if the file still exists. An
        // extraction that never wrote anything leaves no warning.
        if (!QFile::remove(path) && QFile::exists(path))
          AppLogger::warning("Failed to delete temporary stripped audio");
      });
    }
  };
  return std::shared_ptr<Owner>(new Owner{path});
}

bool isVideo(const QString& path) {
  return ImportFormats::videoExtensions().contains(importExtensionOf(path));
}
QString importExtensionOf(const QString& path) { return QFileInfo(path).suffix().toLower(); }

Task<bool> importedAudioIsEmpty(QString path, QString extension) {
  const auto file = co_await FileState::of(path);
  // A file that is gone isn't called empty, since nothing is known of its samples.
  if (!file) co_return false;
  if (file->bytes == 0) co_return true;
  // Only a WAV of up to 8192 bytes is looked into. Anything larger or of another type is taken to
  // hold samples, which requireSound checks in any case.
  if (extension.compare(QLatin1String("wav"), Qt::CaseInsensitive) != 0 || file->bytes > kMostWithoutSamples)
    co_return false;
  try {
    const auto metadata = co_await engineAudioMetadataProbe(path);
    if (!isKnown(metadata)) co_return false;
    if (metadata->durationSeconds) co_return metadata->durationSeconds == 0.0;
    // Only a definite "no samples" compares equal to false. An answer without a value doesn't, so
    // a file that can't be decoded isn't called empty.
    co_return co_await hasSamples(path) == false;  // The header doesn't say how long it is.
  } catch (const std::exception& error) {
    AppLogger::warning("Empty-audio check skipped", redacted(error));
  }
  co_return false;
}

QString emptyAudioImportDetail(const QString& fileName) {
  return inStraightQuotes(fileName) +
         " contains no audio samples. Check the export on the device or app it came from, then import it "
         "again.";
}
