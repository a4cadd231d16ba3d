/*
 * Decides whether an audio file can be used as it is and otherwise has the engine convert it into
 * a WAV working copy. Two checks lead to a copy: the format, and a channel verdict that asks for a
 * collapse. Verdicts and copies are cached under names that hold the source's size and
 * modification time, so a changed source misses the cache. Making a copy is serialized by its
 * target path and first clears away older copies of the same key. Failed probes and clean-ups are
 * only logged, but a failed conversion throws.
 */
#include "app/services/engine/engine_audio_normalizer.h"

#include <QCryptographicHash>
#include <QDateTime>
#include <QDir>
#include <QFileInfo>
#include <QRegularExpression>
#include <algorithm>

#include "app/models/record_stamps.h"
#include "app/services/editor_handle_invalidator.h"
#include "app/services/engine/engine_reports.h"
#include "app/services/engine/orvo_editor_runtime.h"
#include "app/services/storage/app_paths.h"
#include "bridge/handles/orvo_editor_handle.h"
#include "core/files.h"
#include "core/keyed_mutex.h"
#include "core/logger.h"
#include "core/worker.h"

namespace {

// A shorter one holds less than a quarter of a second: it was cut off.
constexpr qint64 shortestWorkingCopy = 65'536;

void warn(const QString& what, const std::exception& error) {
  AppLogger::warning(QStringLiteral("EngineAudioNormalizer: ") + what,
                     redactedEngineText(QString::fromUtf8(error.what())));
}

// An id made here is not handed back, so a caller who wants progress or cancellation must pass its
// own.
QString idOr(const QString& jobId) { return jobId.isEmpty() ? newRowId() : jobId; }

/// Changes with the file: "_<size>_<time>".
QString stateOf(const QFileInfo& file) {
  return QStringLiteral("_%1_%2").arg(file.size()).arg(file.lastModified().toMSecsSinceEpoch());
}

QString sanitized(QString key) {
  // Keeps a key to one plain file name: "a/b c" becomes "a_b_c".
  static const QRegularExpression other(QStringLiteral("[^a-zA-Z0-9_-]"));
  return key.replace(other, QStringLiteral("_"));
}

/// Of the source in its present state. Throws without an account.
QString verdictFile(const QString& path) {
  const QFileInfo file(path);
  if (!file.exists()) throw FileError("the file is gone");
  // The path is hashed to get a short name of fixed length, the first 16 hex digits. The size and
  // time are added after it, so an edited file gets a new verdict.
  const QByteArray hash =
      QCryptographicHash::hash(file.absoluteFilePath().toUtf8(), QCryptographicHash::Sha1).toHex().left(16);
  return AppPaths::channelProbes() + u'/' + QString::fromLatin1(hash) + stateOf(file) +
         QStringLiteral(".channels.json");
}

std::optional<ChannelLayoutVerdict> readVerdict(const QString& cache) {
  if (cache.isEmpty() || !QFile::exists(cache)) return std::nullopt;
  try {
    const Json json = parseJson(readFile(cache));
    // Another version counts as no verdict; the caller then probes again and overwrites the file.
    if (optionalInt(json, "version") == 1) return ChannelLayoutVerdict::fromJson(json);
  } catch (const std::exception& error) {
    warn(QStringLiteral("Ignoring unreadable channel verdict cache"), error);
  }
  return std::nullopt;
}

/// Deletes files of the folder, never of those below it. What can't be deleted stays for the next time.
Task<> deleteMatching(QString folder, QString prefix, QString label, QString keepPath = {}) {
  return onWorker([=] {
    QFileInfoList files = QDir(folder).entryInfoList(QDir::Files | QDir::Hidden);
    // keepPath is compared as text, so it must be built as the folder, a slash and the name, the
    // way normalizeToWorkingCopy builds its target.
    erase_if(files, [&](const QFileInfo& file) {
      return !file.fileName().startsWith(prefix) || file.filePath() == keepPath;
    });
    // First what only goes with a copy, so that no copy is left without it.
    std::ranges::partition(files, [](const QFileInfo& file) { return file.suffix() != u"wav"; });
    for (const QFileInfo& file : files)
      if (!QFile::remove(file.filePath()))
        AppLogger::warning(QStringLiteral("EngineAudioNormalizer: Failed to delete %1").arg(label));
  });
}

KeyedMutex copies;  // by their path: one copy is made by one job

}  // namespace

Task<bool> EngineAudioNormalizer::needsNormalization(QString file) {
  co_await OrvoEditorRuntime::instance().ensureInitialized();
  std::optional<AudioMetadata> metadata;
  try {
    metadata = co_await OrvoEditorHandle::probeAudioMetadata(file);
  } catch (const std::exception& error) {
    warn(QStringLiteral("Audio probe failed"), error);
  }
  // A failed probe counts as a need to convert. Otherwise all four must fit: 48 kHz, stereo,
  // pcm_s24le and 24 bits.
  co_return !metadata || metadata->sampleRate != 48'000 || metadata->channels != 2 ||
      metadata->codec != QLatin1String("pcm_s24le") || metadata->bitsPerSample != 24;
}

Task<bool> EngineAudioNormalizer::needsWorkingCopy(QString file, QString jobId) {
  // The channels are probed only when the format already fits, since any other file gets a copy
  // anyway.
  if (co_await needsNormalization(file)) co_return true;
  const auto verdict = co_await cachedChannelVerdict(file, jobId);
  // Without a verdict the file is used as it is: a failed channel probe doesn't force a copy.
  co_return verdict && verdict->needsCollapse();
}

Task<std::optional<ChannelLayoutVerdict>> EngineAudioNormalizer::cachedChannelVerdict(QString file,
                                                                                      QString jobId) {
  QString cache;
  try {
    cache = verdictFile(file);
  } catch (const std::exception& error) {
    // The cache path stays empty here. The probe still runs, but its verdict is neither looked up
    // nor stored.
    warn(QStringLiteral("Cannot derive channel verdict cache path"), error);
  }
  if (const auto known = readVerdict(cache)) co_return known;

  co_await OrvoEditorRuntime::instance().ensureInitialized();
  std::optional<ChannelActivityInfo> activity;
  try {
    activity = co_await OrvoEditorHandle::probeChannelActivity(file, idOr(jobId));
  } catch (const std::exception& error) {
    warn(QStringLiteral("Channel activity probe failed"), error);
  }
  // Nothing is stored after a failed probe, so the next call tries again.
  if (!activity) co_return std::nullopt;
  const ChannelLayoutVerdict verdict{activity->layout, activity->liveChannel, activity->summary};
  try {
    if (!cache.isEmpty()) writeFileAtomically(cache, toJsonText(verdict.toJson()));
  } catch (const std::exception& error) {
    warn(QStringLiteral("Failed to cache channel verdict"), error);
  }
  co_return verdict;
}

Task<QString> EngineAudioNormalizer::normalizeToWorkingCopy(QString file, QString key, QString jobId) {
  co_await OrvoEditorRuntime::instance().ensureInitialized();
  const QString folder = AppPaths::workingCopies(true), name = sanitized(key);
  // With key "r1_f1", a source of 1000 bytes changed at 1700000000000 ms gives
  // "r1_f1_1000_1700000000000.wav".
  const QString target = folder + u'/' + name + stateOf(QFileInfo(file)) + QStringLiteral(".wav");
  // A second caller for the same target waits, then finds the finished file in makeWorkingCopy.
  // Capturing by reference works because this coroutine's frame lives until the awaited run ends.
  co_return co_await copies.run(target, [&] { return makeWorkingCopy(file, folder, name, target, jobId); });
}

Task<QString> EngineAudioNormalizer::makeWorkingCopy(QString file, QString folder, QString key,
                                                     QString target, QString jobId) {
  if (QFile::exists(target)) {
    // The format takes 48,000 × 2 × 3 = 288,000 bytes a second, so 65,536 bytes are about 0.23
    // seconds.
    const bool whole = QFileInfo(target).size() >= shortestWorkingCopy;
    // A copy of full size is still replaced when its own channel verdict asks for a collapse.
    if (whole && !co_await isStaleUncollapsedWorkingCopy(target)) co_return target;
    if (!QFile::remove(target)) {
      AppLogger::warning(QStringLiteral("EngineAudioNormalizer: Failed to delete %1 working copy")
                             .arg(whole ? QStringLiteral("uncollapsed") : QStringLiteral("corrupt")));
      // A whole copy that can't be deleted is still usable, so it is returned. A cut-off one is
      // not, so the conversion is tried over it.
      if (whole) co_return target;
    }
  }
  co_await deleteSupersededGenerations(folder, key, target);

  try {
    // The engine puts it in its place when it is whole, or leaves nothing behind.
    co_await OrvoEditorHandle::normalizeAudioToWorkingWav(file, target, idOr(jobId));
  } catch (const std::exception& error) {
    // The message names the file without its folder, and the engine's text is redacted before it
    // goes in.
    throw std::runtime_error(
        QStringLiteral("Failed to normalize %1: %2")
            .arg(QFileInfo(file).fileName(), redactedEngineText(QString::fromUtf8(error.what())))
            .toStdString());
  }
  co_return target;
}

Task<bool> EngineAudioNormalizer::isStaleUncollapsedWorkingCopy(QString copy) {
  const auto verdict = co_await cachedChannelVerdict(copy);
  co_return verdict && verdict->needsCollapse();
}

Task<> EngineAudioNormalizer::deleteSupersededGenerations(QString folder, QString key, QString keepPath) {
  // The recording's id is the part of the key before the first underscore: "r1" for "r1_f1".
  const QString recordingId = key.section(u'_', 0, 0);
  if (recordingId.isEmpty()) co_return;
  try {
    // Its files may be open in the engine; the sweep at the next start removes them.
    if (co_await EditorHandleInvalidator::currentlyLoadedRecordingId() == recordingId) co_return;
  } catch (const std::exception& error) {
    warn(QStringLiteral("Could not resolve loaded recording id, skipping superseded working-copy sweep"),
         error);
    // When it is unknown which recording is loaded, nothing is deleted, as the files might be in
    // use.
    co_return;
  }
  // The closing underscore keeps other keys out: "r1_f1_" matches older copies of "r1_f1" but none
  // of "r1_f10".
  co_await deleteMatching(folder, key + u'_', QStringLiteral("superseded working copy"), keepPath);
}

Task<> EngineAudioNormalizer::deleteWorkingCopiesForRecording(QString recordingId) {
  // Matches by the recording's id alone, so the copies of all its files go, whatever their state.
  return deleteMatching(AppPaths::workingCopies(true), sanitized(recordingId) + u'_',
                        QStringLiteral("working copy artifact"));
}

std::optional<LocalAudioNormalizer::Progress> EngineAudioNormalizer::jobProgress(const QString& jobId) {
  try {
    // No value means that the engine reported no progress or that reading it failed; callers can't
    // tell the two apart.
    if (const auto progress = OrvoEditorHandle::audioJobProgress(jobId))
      return Progress{qint64(progress->framesDone), qint64(progress->framesTotal)};
  } catch (const std::exception& error) {
    warn(QStringLiteral("Failed to read audio job progress"), error);
  }
  return std::nullopt;
}

// Only asks the engine to cancel. A failure is logged and the caller goes on, as with forgetJob.
void EngineAudioNormalizer::cancelJob(const QString& jobId) {
  try {
    OrvoEditorHandle::cancelAudioJob(jobId);
  } catch (const std::exception& error) {
    warn(QStringLiteral("Failed to cancel audio job"), error);
  }
}

void EngineAudioNormalizer::forgetJob(const QString& jobId) {
  try {
    OrvoEditorHandle::forgetAudioJob(jobId);
  } catch (const std::exception& error) {
    warn(QStringLiteral("Failed to forget audio job"), error);
  }
}
