/*
 * Turns a chosen file into something that can be uploaded, or refuses it with a text for the user.
 * A video has its sound extracted to a temporary WAV, which must prove audible; an audio file
 * passes a check for emptiness and then one for readability. Engine failures while examining an
 * audio file let it through, whereas a video whose sound can't be extracted is refused. The
 * temporary WAV lives as long as some copy of the returned source.
 */
#include "app/services/engine/import_source.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QStringList>

#include "app/models/record_stamps.h"
#include "app/services/engine/engine_reports.h"
#include "app/services/engine/orvo_editor_runtime.h"
#include "bridge/handles/orvo_editor_handle.h"
#include "core/logger.h"
#include "ui_kit/views/toasts/orvo_toast.h"

namespace {
// A WAV of this size may hold nothing but its header and notes of the program that wrote it.
constexpr qint64 kMostWithoutSamples = 8'192;

QString quoted(const QString& path) { return u'"' + QFileInfo(path).fileName() + u'"'; }

// The cause stays empty when the engine worked and merely found no sound. It is set when the
// extraction itself failed.
ImportRefused silentVideo(const QString& reason, std::exception_ptr cause = {}) {
  return {reason, QStringLiteral("That video has no audio"),
          QStringLiteral("Choose a video with an audible audio track, or import the audio file directly."),
          std::move(cause)};
}

// A missing measurement counts as empty here, unlike in importedAudioIsEmpty, where doubt speaks
// for the file.
bool strippedAudioIsEmpty(const std::optional<ChannelActivityInfo>& activity) {
  return !activity || activity->totalFrames == 0 || activity->layout == QLatin1String("all_dead");
}

// The engine must be initialized before it can be asked, so both steps are kept together for all
// callers.
Task<std::optional<AudioMetadata>> probe(QString path) {
  co_await OrvoEditorRuntime::instance().ensureInitialized();
  co_return co_await OrvoEditorHandle::probeAudioMetadata(path);
}

/// False only when the engine has looked at the file and found no sound that it can read.
Task<bool> isReadable(QString path) {
  try {
    const auto metadata = co_await probe(path);
    co_return metadata && metadata->codec != QLatin1String("unknown");
  } catch (const std::exception& error) {
    AppLogger::warning("Import: the file could not be examined", redactedEngineText(error.what()));
  }
  // Reached after a failure of the engine, which says nothing about the file. The import goes on.
  co_return true;
}

Task<ImportSource> soundOf(ImportSource source) {
  // Asked before the notice appears and before a temporary file is named: without metadata there
  // is nothing to extract.
  if (!co_await probe(source.path)) throw silentVideo("refused-no-audio-track");
  const OrvoLoadingToast notice(QStringLiteral("Extracting audio from video…"), {.showCloseButton = false});
  // The video's path must be saved before the next line overwrites it, since the extraction below
  // still reads from it.
  source.videoPath = source.path;
  source.path = QDir::tempPath() + "/import_" + newRowId() + ".wav";
  source.extension = QStringLiteral("wav");
  // A shared_ptr made from nullptr with a deleter still calls the deleter when its last copy goes.
  // It is set up before the extraction, so a throw further down also removes a half-written file.
  // The check for existence covers an extraction that never wrote one.
  source.temporary = std::shared_ptr<void>(nullptr, [path = source.path](void*) {
    if (QFile::exists(path) && !QFile::remove(path))
      AppLogger::warning("Failed to delete temporary stripped audio");
  });
  std::exception_ptr failure;
  try {
    co_await OrvoEditorHandle::normalizeAudioToWorkingWav(*source.videoPath, source.path, newRowId());
  } catch (const std::exception& error) {
    AppLogger::error("Failed to strip audio from video", redactedEngineText(error.what()));
    failure = std::current_exception();
  }
  // The refusal carries the engine's failure as its cause, while the user reads only that the
  // video has no audio.
  if (failure) throw silentVideo("extract-audio", failure);
  const auto activity = co_await OrvoEditorHandle::probeChannelActivity(source.path, newRowId());
  // Extraction can succeed and still give silence: no frames, or channels that are all dead. Both
  // are refused, as is a probe without an answer.
  if (strippedAudioIsEmpty(activity)) {
    AppLogger::error("Video import carries no audible audio: " +
                     (activity ? activity->summary : QStringLiteral("channel activity probe failed")));
    throw silentVideo("refused-silent-video");
  }
  co_return source;
}
}  // namespace

ImportRefused ImportRefused::missing(const QString& path) {
  return {"refused-missing", QStringLiteral("That file is gone"),
          quoted(path) + " is no longer where it was. Choose it again."};
}

QString importExtensionOf(const QString& path) { return QFileInfo(path).suffix().toLower(); }

Task<ImportSource> ImportSource::open(QString chosenPath) {
  const QString extension = importExtensionOf(chosenPath);
  // Both extensions start out equal. For a video, soundOf later changes only the first to "wav".
  ImportSource source{.path = chosenPath, .extension = extension, .chosenExtension = extension};
  // This check comes first because QFileInfo gives size 0 for a missing file, which would
  // otherwise be refused as an empty one.
  if (!QFileInfo(chosenPath).isFile()) throw ImportRefused::missing(chosenPath);
  static const QStringList videos = {"mp4", "mov", "m4v"};
  if (videos.contains(extension)) {
    // A video skips the two audio checks below, as soundOf has its own. For audio, emptiness is
    // asked before readability so that an empty export gets the more exact message.
    source = co_await soundOf(source);
  } else if (co_await importedAudioIsEmpty(chosenPath, extension)) {
    throw ImportRefused("refused-empty-audio", QStringLiteral("That file has no audio"),
                        emptyAudioImportDetail(QFileInfo(chosenPath).fileName()));
  } else if (!co_await isReadable(chosenPath)) {
    throw ImportRefused("refused-unreadable", QStringLiteral("That file can't be read"),
                        quoted(chosenPath) + " holds no sound in a format that can be imported.");
  }
  // Measured at the end, when path may point to the extracted WAV: the bytes are those of the file
  // to upload, not of the video.
  source.bytes = QFileInfo(source.path).size();
  co_return source;
}

Task<bool> importedAudioIsEmpty(QString path, QString extension) {
  const qint64 bytes = QFileInfo(path).size();
  if (bytes == 0) co_return true;
  // Only a small WAV is worth asking the engine about. One of 8192 bytes is still examined; one of
  // 8193 bytes, or an MP3 of any size above zero, counts as holding sound.
  if (extension.compare(QLatin1String("wav"), Qt::CaseInsensitive) != 0 || bytes > kMostWithoutSamples)
    co_return false;
  try {
    const auto metadata = co_await probe(path);
    if (!metadata || metadata->codec == QLatin1String("unknown")) co_return false;
    // A stated length decides alone: 0.0 means empty, 0.5 does not.
    if (metadata->durationSeconds) co_return metadata->durationSeconds == 0.0;
    // The header doesn't say how long it is: count.
    const auto activity = co_await OrvoEditorHandle::probeChannelActivity(path, newRowId());
    // Without an answer from the probe this is false, so an unmeasured file isn't called empty.
    co_return activity && activity->totalFrames == 0;
  } catch (const std::exception& error) {
    AppLogger::warning("Empty-audio check skipped", redactedEngineText(error.what()));
  }
  co_return false;
}

QString emptyAudioImportDetail(const QString& fileName) {
  return u'"' + fileName +
         "\" contains no audio samples. Check the export on the device or app it came from, then import it "
         "again.";
}
