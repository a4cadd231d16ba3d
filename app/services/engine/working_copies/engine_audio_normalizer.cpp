/*
 * Finds out whether an audio file needs a working copy, and has the engine make that copy unless a
 * good one is there. A caller's job id leads to a Request, which carries the cancellation, the
 * wanted path and, while an EngineWork lives, the engine's own job id. `normalizeToWorkingCopy`
 * derives the path from the source's state; under the lock of that path the present copy is
 * checked, older ones are deleted and the new one is made. Channel verdicts are stored for each
 * state of a file, so that later calls needn't probe again. Requests and locks are shared by all
 * instances.
 */
#include "app/services/engine/working_copies/engine_audio_normalizer.h"

#include <QDir>
#include <algorithm>

#include "app/services/engine/audio_job.h"
#include "app/services/engine/engine_reports.h"
#include "app/services/engine/file_state.h"
#include "app/services/engine/imports/media_head.h"
#include "app/services/engine/orvo_editor_runtime.h"
#include "app/services/lifecycle/editor_handle_invalidator.h"
#include "app/services/storage/app_paths.h"
#include "app/services/storage/working_copies.h"
#include "bridge/handles/orvo_editor_handle.h"
#include "core/files/files.h"
#include "core/reports/logger.h"
#include "core/values/new_id.h"
#include "core/waiting/keyed_mutex.h"

namespace {

// A shorter one holds less than a quarter of a second: it was cut off.
constexpr qint64 kShortestWorkingCopy = 65'536;

void warn(const QString& what, const std::exception& error) {
  AppLogger::warning("EngineAudioNormalizer: " + what, redactedEngineText(error));
}

// ---- Jobs

/// What a caller has asked for under a job id of his. The engine knows a job only while it works on it; a
/// request can be followed and cancelled from the call to its end.
struct Request {
  CancellationSource cancellation;
  QString engineJob;  ///< While the engine works for it.
  QString target;     ///< The working copy that it wants, if any.
};
// Weak, because the running calls own their requests: an entry expires when the last call that
// holds it ends.
QHash<QString, std::weak_ptr<Request>> requests;  // by the caller's job id
KeyedMutex copies;                                // by their path: one copy is made by one job

std::shared_ptr<Request> requestOf(const QString& jobId) {
  requests.removeIf([](const auto& entry) { return entry.value().expired(); });
  auto request = requests.value(jobId).lock();
  // Calls without a job id get a new one each, so that they don't share a request and its
  // cancellation. They can't be cancelled by id, but others who want the same copy can still see
  // their progress.
  if (!request) requests[jobId.isEmpty() ? newId() : jobId] = request = std::make_shared<Request>();
  return request;
}

/// The engine's work for a request.
struct EngineWork {
  explicit EngineWork(Request& request) : request(request), job(request.cancellation.token()) {
    request.engineJob = job.id();
  }
  // Runs also when the engine's call throws, so that `jobProgress` doesn't ask for a job that has
  // ended.
  ~EngineWork() { request.engineJob.clear(); }

  Request& request;
  AudioJob job;
};

// ---- Names

/// Changes with the file.
QString workingCopyName(const QString& key, const FileState& file) {
  // The key "rec_a" and a source of 5 bytes changed at 1700 give "rec_a_5_1700.wav".
  return QStringLiteral("%1_%2_%3.wav").arg(key).arg(file.bytes).arg(file.modifiedAt);
}

// ---- Verdicts

/// Of the source in its present state. Empty when there can be none.
Task<QString> channelVerdictCacheFile(QString path) {
  // A failure here costs no more than the cache: with an empty path nothing is read or stored, and
  // the channels are probed each time.
  try {
    const QString folder = AppPaths::channelProbes();
    const auto file = co_await FileState::of(path);
    if (!file) throw FileError("the file is gone");
    co_return folder + u'/' + channelProbeName(path, file->bytes, file->modifiedAt);
  } catch (const std::exception& error) {
    warn(QStringLiteral("Cannot derive channel verdict cache path"), error);
  }
  co_return QString();
}

std::optional<ChannelLayoutVerdict> readVerdict(const QString& cache) {
  if (cache.isEmpty() || !QFile::exists(cache)) return std::nullopt;
  try {
    const Json json = parseJson(readFile(cache));
    // A verdict of another version counts as none; the next successful probe writes over it.
    if (optionalInt(json, "version") == 1) return ChannelLayoutVerdict::fromJson(json);
  } catch (const std::exception& error) {
    warn(QStringLiteral("Ignoring unreadable channel verdict cache"), error);
  }
  return std::nullopt;
}

void writeVerdict(const QString& cache, const ChannelLayoutVerdict& verdict) {
  try {
    if (!cache.isEmpty()) writeFileAtomically(cache, toJsonText(verdict.toJson()));
  } catch (const std::exception& error) {
    warn(QStringLiteral("Failed to cache channel verdict"), error);
  }
}

// Takes the stored verdict, else asks the engine and stores its answer. A failed probe gives
// nothing and isn't stored, so the next call tries again.
Task<std::optional<ChannelLayoutVerdict>> channelVerdict(QString file, std::shared_ptr<Request> request) {
  const QString cache = co_await channelVerdictCacheFile(file);
  if (const auto known = co_await onWorker([cache] { return readVerdict(cache); })) co_return known;

  std::optional<ChannelActivityInfo> activity;
  try {
    co_await OrvoEditorRuntime::instance().ensureInitialized();
    const EngineWork work(*request);
    activity = co_await OrvoEditorHandle::probeChannelActivity(file, work.job.id());
  } catch (const std::exception& error) {
    warn(QStringLiteral("Channel activity probe failed"), error);
  }
  if (!activity) co_return std::nullopt;
  const ChannelLayoutVerdict verdict{activity->layout, activity->liveChannel, activity->summary};
  co_await onWorker([cache, verdict] { writeVerdict(cache, verdict); });
  co_return verdict;
}

// Without a verdict the answer is no: a probe that fails doesn't cause a copy to be made or thrown
// away.
Task<bool> hasDeadChannel(QString file, std::shared_ptr<Request> request) {
  const auto verdict = co_await channelVerdict(file, request);
  co_return verdict.has_value() && verdict->needsCollapse();
}

// ---- Working copies

bool remove(const QString& path, const QString& label) {
  // A file that was already gone counts as deleted; false means that it is still there.
  if (QFile::remove(path) || !QFile::exists(path)) return true;
  AppLogger::warning("EngineAudioNormalizer: Failed to delete " + label);
  return false;
}

Task<> deleteSupersededGenerations(QString folder, QString key) {
  // The part before the first underscore: "rec_1_a" gives "rec".
  const QString recordingId = key.section(u'_', 0, 0);
  if (recordingId.isEmpty()) co_return;
  try {
    // Its files may be open in the engine; the sweep at the next start removes them.
    if (co_await EditorHandleInvalidator::currentlyLoadedRecordingId() == recordingId) co_return;
  } catch (const std::exception& error) {
    warn(QStringLiteral("Could not resolve loaded recording id, skipping superseded working-copy sweep"),
         error);
    // As long as it is unknown what the editor has open, the older copies must stay.
    co_return;
  }
  co_await deleteWorkingCopies(folder, key, QStringLiteral("superseded working copy"));
}

/// Whether the wanted copy is there. One that is cut off, or has a silent side, is deleted.
Task<bool> keepsExistingCopy(std::shared_ptr<Request> request) {
  const QString target = request->target;
  const auto copy = co_await FileState::of(target);
  if (!copy) co_return false;
  // The size comes first, as it needs no reading. At 48,000 samples of 2 channels and 3 bytes, a
  // second takes 288,000 bytes, so the limit of 65,536 is about 0.23 seconds. A longer file can
  // still be cut off, which its head tells.
  const bool isWhole = copy->bytes >= kShortestWorkingCopy && co_await onWorker([target] {
                         return MediaHead::read(target).length != MediaHead::Length::CutOff;
                       });
  if (isWhole && !co_await hasDeadChannel(target, request)) co_return true;
  const QString label = isWhole ? "uncollapsed working copy" : "corrupt working copy";
  const bool isDeleted = co_await onWorker([target, label] { return remove(target, label); });
  // A whole copy with a silent side is used after all if it can't be deleted. One that is cut off
  // is never used: the answer is no, even if it is still there.
  co_return isWhole && !isDeleted;
}

Task<> makeWorkingCopy(QString file, QString key, std::shared_ptr<Request> request) {
  // A request may have been cancelled while it waited for the lock; then it must end before it
  // touches a file.
  request->cancellation.token().throwIfCancelled();
  // Looked for under the lock, so that a call that waited for another job finds that job's copy
  // here and makes none.
  if (co_await keepsExistingCopy(request)) co_return;
  // Must come before the conversion: the new copy's name begins with the same key, so it would be
  // deleted too.
  co_await deleteSupersededGenerations(QFileInfo(request->target).path(), key);
  // The engine puts it in its place when it is whole, or leaves nothing behind.
  const EngineWork work(*request);
  co_await OrvoEditorHandle::normalizeAudioToWorkingWav(file, request->target, work.job.id());
}

}  // namespace

Task<bool> EngineAudioNormalizer::needsNormalization(QString file) {
  co_await OrvoEditorRuntime::instance().ensureInitialized();
  std::optional<AudioMetadata> metadata;
  try {
    metadata = co_await OrvoEditorHandle::probeAudioMetadata(file);
  } catch (const std::exception& error) {
    warn(QStringLiteral("Audio probe failed"), error);
  }
  // A file that couldn't be probed counts as having another form. So does 48 kHz stereo of 16
  // bits, as both codec and depth must fit.
  co_return !metadata || metadata->sampleRate != 48'000 || metadata->channels != 2 ||
      metadata->codec != QLatin1String("pcm_s24le") || metadata->bitsPerSample != 24;
}

Task<bool> EngineAudioNormalizer::needsWorkingCopy(QString file, QString jobId) {
  const auto request = requestOf(jobId);
  // The form is checked first: if it already calls for a copy, the channels needn't be probed.
  if (co_await needsNormalization(file)) co_return true;
  co_return co_await hasDeadChannel(file, request);
}

Task<QString> EngineAudioNormalizer::normalizeToWorkingCopy(QString file, QString key, QString jobId) {
  // Made before the first wait, so that `cancelJob` finds the request straight after the call.
  const auto request = requestOf(jobId);
  try {
    const QString folder = AppPaths::workingCopies(true), name = sanitiseIdForFilename(key);
    co_await OrvoEditorRuntime::instance().ensureInitialized();
    const auto source = co_await FileState::of(file);
    // Thrown before any copy is touched, so one made earlier outlives its source.
    if (!source) throw FileError("the file is gone");
    request->target = folder + u'/' + workingCopyName(name, *source);
    co_await copies.run(request->target, [&] { return makeWorkingCopy(file, name, request); });
  } catch (const std::exception& error) {
    // The message names the file without its folder.
    throw std::runtime_error(QStringLiteral("Failed to normalize %1: %2")
                                 .arg(QFileInfo(file).fileName(), redactedEngineText(error))
                                 .toStdString());
  }
  co_return std::as_const(request->target);
}

Task<> EngineAudioNormalizer::deleteWorkingCopiesForRecording(QString recordingId) {
  co_await deleteWorkingCopies(AppPaths::workingCopies(true), recordingId);
}

std::optional<LocalAudioNormalizer::Progress> EngineAudioNormalizer::jobProgress(const QString& jobId) {
  const auto asked = requests.value(jobId).lock();
  if (!asked) return std::nullopt;
  for (const auto& entry : std::as_const(requests)) {
    const auto request = entry.lock();
    if (!request || request->engineJob.isEmpty()) continue;
    // A request that waits for the lock has no engine job of its own, so it gets the progress of
    // the one that makes the same path. Empty targets must not match: requests that merely probe
    // have none, and would see each other's progress.
    if (request == asked || (!asked->target.isEmpty() && request->target == asked->target))
      return AudioJob::progress(request->engineJob);
  }
  return std::nullopt;
}

void EngineAudioNormalizer::cancelJob(const QString& jobId) {
  // Cancels this request alone. If it waits for a copy that another request makes, that work goes
  // on, and this one throws when its turn comes.
  if (const auto request = requests.value(jobId).lock()) request->cancellation.cancel();
}

// Drops the name, not the work: a running call holds its request and goes on, but can no longer be
// followed or cancelled by this id.
void EngineAudioNormalizer::forgetJob(const QString& jobId) { requests.remove(jobId); }
