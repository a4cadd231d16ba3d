/*
 * Makes the audio of recordings ready for the editor, one run per recording at a time. `start`
 * decides whether a run is due; the run scans all files, transcodes those that need a copy, and
 * publishes its progress. Each engine call goes through `guarded`, where a timer calls `look` to
 * notice a stall. Nothing stops a run directly: overtaking raises the recording's generation, and
 * the run ends at its next check. `changed_` tells the watchers, whose next look calls `start`
 * again, also for retries.
 */
#include "app/attachments/normalization/recording_normalizations.h"

#include <QFileInfo>

#include "core/files/disk_full.h"
#include "core/reports/crash_reporter.h"
#include "core/reports/logger.h"
#include "core/values/new_id.h"
#include "core/values/type_name.h"
#include "core/waiting/failure.h"
#include "core/waiting/wait.h"
#include "core/waiting/worker.h"

using namespace std::chrono_literals;

namespace {

constexpr auto kLookInterval = 250ms;
// Looks come twice as often as signals, so a stall is noticed in time without a snapshot for each
// look.
constexpr qint64 kPublishInterval = 500;
constexpr int kMostAttempts = 3;
// One pause after each failure that isn't final, picked by attempts - 1. Whoever raises
// `kMostAttempts` has to add a pause here.
constexpr std::chrono::milliseconds kRetryDelays[] = {2s, 8s};

/// Ends a run whose outcome nobody wants any more.
struct RunSuperseded {};

QString nameOf(NormalizationPhase phase) {
  return phase == NormalizationPhase::scanning ? QStringLiteral("scanning") : QStringLiteral("transcoding");
}

/// The file itself when it is in the right form, else nothing.
Task<QString> ownWorkingCopy(std::shared_ptr<LocalAudioNormalizer> normalizer, QString path, QString job) {
  co_return co_await normalizer->needsWorkingCopy(path, job) ? QString() : path;
}

std::map<QString, QString> details(const QString& recordingId, int attempts) {
  return {{"recordingId", recordingId}, {"attempts", QString::number(attempts)}};
}

}  // namespace

// The base is initialised first, so the message is built from the parameters before the members
// take them over.
NormalizationStalledException::NormalizationStalledException(QString recording, QString file, QString inPhase,
                                                             QString why, qint64 seconds)
    : std::runtime_error(QStringLiteral("NormalizationStalledException(%1:%2, %3, %4, after %5s)")
                             .arg(recording, file, inPhase, why)
                             .arg(seconds)
                             .toStdString()),
      recordingId(std::move(recording)),
      fileId(std::move(file)),
      phase(std::move(inPhase)),
      reason(std::move(why)),
      elapsedSeconds(seconds) {}

/// What is watched while the engine works on one file.
struct RecordingNormalizations::Job {
  QString id;
  QString recordingId;
  QString fileId;
  // A copy of the run's progress as the job began. `look` fills in the frames and puts it into the
  // recording, so the file counts stay right.
  NormalizationProgress progress;
  StallWatch watch;
  // Empty until the first signal, which therefore goes out without delay.
  std::optional<qint64> publishedAt = {};
  // Ends the wait for the engine, not the engine's work.
  CancellationSource stalled = {};
};

// ---- Runs

void RecordingNormalizations::start(const QString& recordingId, QList<NormalizationSource> audio) {
  const auto skip = [&](const char* reason) { trace_.record(recordingId, "run.skip", {{"reason", reason}}); };
  // The order of the checks matters: a wipe or a reset refuses before the audio is noted, and a
  // changed set is dealt with before the check for a run in flight.
  if (isWiped_) return skip("media-wiped");
  Recording& recording = recordings_[recordingId];
  if (recording.parked > 0) return skip("resetting");
  QSet<QString> fileIds;
  for (const NormalizationSource& source : audio) fileIds.insert(source.fileId);
  // The first call has nothing to compare with, so `value_or` makes it count as unchanged. Only
  // the ids are compared: neither another order nor another path overtakes a run.
  if (recording.audio.value_or(fileIds) != fileIds) {
    supersede(recordingId);
    forgetOutcome(recordingId);
  }
  recording.audio = fileIds;
  if (recording.isInFlight) return skip("in-flight");
  // Returns without a trace, as this is the usual case at each look.
  if (recording.progress && recording.progress->isComplete) return;
  if (hasFailedForGood(recordingId)) return skip("terminal");
  if (recording.retry) return skip("backoff");
  recording.isInFlight = true;
  // The new run gets the former one's end to wait for, and a fresh end of its own.
  const SharedResult<> before = std::exchange(recording.ended, {});
  launch(run(std::make_shared<const Run>(
                 Run{recordingId, std::move(audio), generation(recordingId), clock_.elapsed()}),
             before, recording.ended),
         "Normalization");
}

// Settles one run whatever its outcome. The handlers sort out success, being overtaken and
// failure; errors don't leave this method, they become the recording's state.
Task<> RecordingNormalizations::run(std::shared_ptr<const Run> run, SharedResult<> before,
                                    SharedResult<> ended) {
  const auto self = shared_from_this();
  const QString& id = run->recordingId;
  trace_.record(id, "run.start", {{"gen", run->generation}});
  std::exception_ptr failure;
  try {
    const qint64 files = co_await normalize(run);
    recordings_[id].attempts = 0;
    trace_.record(id, "run.done", {{"files", files}, {"ms", clock_.elapsed() - run->startedAt}});
  } catch (const RunSuperseded&) {
    trace_.record(id, "run.superseded");
  } catch (...) {
    failure = std::current_exception();
  }
  // A run that was overtaken must not touch the flag, which may belong to its successor by now,
  // nor count its error as a failed attempt.
  if (!isStale(*run)) {
    recordings_[id].isInFlight = false;
    if (failure) settleFailure(*run, failure);
  }
  trace_.record(id, "run.exit", {{"inFlight", recordings_[id].isInFlight}});
  // Ends are chained: this one is set only after the former run's. Waiting for the newest run thus
  // waits for the overtaken ones too.
  co_await before;
  ended.set();
}

Task<qint64> RecordingNormalizations::normalize(std::shared_ptr<const Run> run) {
  const qint64 count = run->audio.size();
  // There are no frames yet, so `isChecking` holds until a job reports some.
  publish(run->recordingId,
          {.isActive = count > 0, .fileCount = count, .phase = NormalizationPhase::scanning});
  const QList<NormalizationSource> needing = co_await scan(run);
  // Nothing has to be written. This state has no file count, so its `fraction` is empty although
  // it is complete.
  if (needing.isEmpty())
    publish(run->recordingId, {.isComplete = true});
  else
    co_await transcode(run, needing);
  co_return needing.size();
}

// Notes the files that can be used as they are under their own path and returns the others. All
// files are scanned before the first is transcoded, so the number of copies is known from the
// start.
Task<QList<NormalizationSource>> RecordingNormalizations::scan(std::shared_ptr<const Run> run) {
  const auto normalizer = normalizer_;
  QList<NormalizationSource> needing;
  NormalizationProgress progress{
      .isActive = true, .fileCount = run->audio.size(), .phase = NormalizationPhase::scanning};
  for (const NormalizationSource& source : run->audio) {
    const QString path = source.path;
    const bool isHere = co_await onWorker([path] { return QFileInfo::exists(path); });
    // Checked after each wait, before anything is written to the recording: a newer run may own
    // its state by now.
    throwIfStale(*run);
    if (!isHere) {  // It went after the run was decided on. Whoever watches looks again.
      // Raising the generation makes this run stale, so `run` doesn't settle it as a failure. With
      // the outcome forgotten, the signal leads to a fresh comparison of the files.
      supersede(run->recordingId);
      forgetOutcome(run->recordingId);
      changed_.emit();
      throw RunSuperseded();
    }
    const QString own = co_await guarded(run, progress, source.fileId, [normalizer, path](QString job) {
      return ownWorkingCopy(normalizer, path, job);
    });
    throwIfStale(*run);
    if (own.isEmpty())
      needing.append(source);
    else
      recordings_[run->recordingId].workingCopies[source.fileId] = own;
    // `guarded` takes the progress by value, so the new index reaches the watchers with the next
    // job's frames.
    progress.fileIndex++;
  }
  co_return needing;
}

Task<> RecordingNormalizations::transcode(std::shared_ptr<const Run> run,
                                          QList<NormalizationSource> sources) {
  const auto normalizer = normalizer_;
  const QString& id = run->recordingId;
  // Files that need no copy count as done. With three files and one to transcode the index starts
  // at 2, which is 0.2 + 2/3 * 0.8, about 0.73.
  NormalizationProgress progress{.isActive = true,
                                 .fileIndex = run->audio.size() - sources.size(),
                                 .fileCount = run->audio.size(),
                                 .toNormalizeCount = sources.size()};
  publish(id, progress);
  for (const NormalizationSource& source : sources) {
    // The recording's id is part of the key, so the same file id in two recordings gives two keys.
    const QString key = id + u'_' + source.fileId;
    QString copy;
    try {
      copy = co_await guarded(run, progress, source.fileId, [normalizer, source, key](QString job) {
        return normalizer->normalizeToWorkingCopy(source.path, key, job);
      });
    } catch (const std::exception& error) {
      // When the run was overtaken, its job was cancelled, and the error is merely the echo of
      // that. `RunSuperseded` isn't a `std::exception` and passes by this handler.
      if (!isStale(*run))
        AppLogger::error("Audio normalization failed for " + id + u':' + source.fileId, error);
      throw;
    }
    throwIfStale(*run);
    // The path is noted before the progress is published, so whoever sees the recording complete
    // finds every copy.
    recordings_[id].workingCopies[source.fileId] = copy;
    progress.fileIndex++;
    progress.normalizedCount++;
    // With the last copy both flags change in the same publication; there is no moment in which
    // the recording is neither active nor complete.
    progress.isComplete = progress.normalizedCount == sources.size();
    progress.isActive = !progress.isComplete;
    publish(id, progress);
  }
}

// Counts the attempt, reports it, and either sets a timer for the next try or leaves the failure
// final.
void RecordingNormalizations::settleFailure(const Run& run, std::exception_ptr failure) {
  const QString& id = run.recordingId;
  Recording& recording = recordings_[id];
  recording.attempts++;
  CrashEvent report{.fingerprint = {"audio-normalization", "failed"},
                    .tags = {{"subsystem", "audio-normalization"}, {"normalization.outcome", "failed"}}};
  bool isStalled = false;
  // Thrown twice: here to tell a stall from other errors, below to report both kinds in the same
  // way.
  try {
    std::rethrow_exception(failure);
  } catch (const NormalizationStalledException& stall) {
    isStalled = true;
    // A stall uses up all attempts at once, as another try could hang just as long.
    recording.attempts = kMostAttempts;
    report.fingerprint = {"audio-normalization", "stalled", stall.phase};
    report.tags["normalization.outcome"] = "stalled";
    report.contexts["normalization"] = {{"fileId", stall.fileId},
                                        {"phase", stall.phase},
                                        {"reason", stall.reason},
                                        {"elapsedSeconds", QString::number(stall.elapsedSeconds)}};
  } catch (const std::exception&) {
  }
  try {
    std::rethrow_exception(failure);
  } catch (const std::exception& error) {
    AppLogger::error("Normalization failed for recording " + id, error);
    trace_.record(
        id, "run.fail",
        {{"stalled", isStalled}, {"error", typeNameOf(error)}, {"ms", clock_.elapsed() - run.startedAt}});
    // `merge` adds the recording and the attempts and leaves the stall's entries as they are.
    report.contexts["normalization"].merge(details(id, recording.attempts));
    report.contexts["normalization_trace"] = {{"events", QString::fromUtf8(toJsonText(trace_.tail()))}};
    CrashReporter::instance().captureException(error, report);
  }
  // The first failure waits 2 s, the second 8 s, the third sets no timer. The timer doesn't start
  // the run itself: it clears `retry`, which would refuse one, and has the watchers look.
  if (recording.attempts < kMostAttempts)
    recording.retry = clock_.startTimer(kRetryDelays[recording.attempts - 1], [this, id] {
      recordings_[id].retry.reset();
      changed_.emit();
    });
  // Published last. Whoever looks at once finds the attempts counted and the timer set, so `start`
  // answers "backoff" or "terminal" instead of beginning again.
  publish(id, {.hasFailed = true, .hasStalled = isStalled, .lacksRoom = isDiskFull(failure)});
}

// ---- Jobs

Task<QString> RecordingNormalizations::guarded(std::shared_ptr<const Run> run, NormalizationProgress progress,
                                               QString fileId, Work work) {
  // Runs one engine call under a new job id and waits until it answers or `look` finds it stalled.
  // An overtaken run is turned away here, before the engine is asked for anything.
  throwIfStale(*run);
  const QString& id = run->recordingId;
  const qint64 start = clock_.elapsed();
  const auto job = std::make_shared<Job>(Job{newId(), id, fileId, progress, StallWatch(start)});
  const QString phase = nameOf(progress.phase);
  // Lets `cancelJob` find the job, and `look` tell whether it is still the current one.
  recordings_[id].job = job->id;
  trace_.record(id, "job.start",
                {{"job", job->id},
                 {"phase", phase},
                 {"file", fileId},
                 {"index", progress.fileIndex},
                 {"of", progress.fileCount}});
  auto looking = clock_.every(kLookInterval, [this, job] { look(*job); });
  QString result;
  std::exception_ptr failure;
  try {
    // The token ends the wait even if the engine never answers. The error from that is kept, as
    // the clean-up below has to happen either way.
    result = co_await waitUnlessCancelled(work(job->id), job->stalled.token());
  } catch (...) {
    failure = std::current_exception();
  }
  // No look may come any more once the reason is read.
  looking.reset();
  const QString reason = job->watch.reason();
  const qint64 elapsed = clock_.elapsed() - start;
  trace_.record(id, "job.end",
                {{"job", job->id}, {"phase", phase}, {"ms", elapsed}, {"stalled", !reason.isEmpty()}});
  // After an overtaking, the entry may already name the successor's job, which has to stay.
  if (recordings_[id].job == job->id) recordings_[id].job.clear();
  normalizer_->forgetJob(job->id);
  // Comes before the caught error, which for a stall says merely that the wait was cancelled.
  if (!reason.isEmpty()) throw NormalizationStalledException(id, fileId, phase, reason, elapsed / 1000);
  if (failure) std::rethrow_exception(failure);
  co_return result;
}

void RecordingNormalizations::look(Job& job) {
  const QString& id = job.recordingId;
  // A job that was replaced or cancelled isn't watched any further, and a stall is dealt with
  // once.
  if (recordings_[id].job != job.id || !job.watch.reason().isEmpty()) return;
  const qint64 now = clock_.elapsed();
  const auto frames = normalizer_->jobProgress(job.id);
  // Also told when there are no frames yet, so that a job that never starts runs into its limit.
  // True means that the count moved, and then `frames` is set.
  if (job.watch.look(now, frames ? std::optional(frames->framesDone) : std::nullopt)) {
    job.progress.framesDone = frames->framesDone;
    job.progress.framesTotal = frames->framesTotal;
    trace_.record(id, "job.progress",
                  {{"job", job.id}, {"frames", frames->framesDone}, {"of", frames->framesTotal}});
    // The state is updated with each advance, the signal held back to one in 500 ms. A look made
    // for another reason still gets the newest frames.
    recordings_[id].progress = job.progress;
    if (!job.publishedAt || now - *job.publishedAt >= kPublishInterval) {
      job.publishedAt = now;
      changed_.emit();
    }
  }
  const QString& reason = job.watch.reason();
  if (reason.isEmpty()) return;
  const QString phase = nameOf(job.progress.phase);
  trace_.record(id, "job.stall",
                {{"job", job.id},
                 {"phase", phase},
                 {"file", job.fileId},
                 {"reason", reason},
                 {"frames", job.watch.frames()}});
  AppLogger::error(
      QStringLiteral("Cancelling stalled audio job for %1:%2 (%3): %4").arg(id, job.fileId, phase, reason));
  // The engine is told first; ending the wait lets `guarded` go on and forget the job.
  normalizer_->cancelJob(job.id);
  job.stalled.cancel(reason);  // The engine may never answer.
}

// ---- What is known

std::optional<NormalizationProgress> RecordingNormalizations::progress(const QString& recordingId) const {
  const auto recording = recordings_.find(recordingId);
  return recording == recordings_.end() ? std::nullopt : recording->second.progress;
}

bool RecordingNormalizations::hasFailedForGood(const QString& recordingId) const {
  // Looks the recording up without `[]`, which would add an entry for one that is merely asked
  // about.
  const auto recording = recordings_.find(recordingId);
  // The published failure is needed too: attempts alone say nothing about what the watchers were
  // last told.
  return recording != recordings_.end() && recording->second.attempts >= kMostAttempts &&
         recording->second.progress && recording->second.progress->hasFailed;
}

Task<> RecordingNormalizations::settled(QString recordingId) const {
  const auto recording = recordings_.find(recordingId);
  if (recording == recordings_.end()) co_return;
  // Copied before the wait, since a later `start` replaces the field. The caller waits for the run
  // that is the newest now.
  const SharedResult<> ended = recording->second.ended;
  co_await ended;
}

qint64 RecordingNormalizations::generation(const QString& recordingId) const {
  const auto recording = recordings_.find(recordingId);
  // Both parts only grow, so their sum never returns to an earlier value. A wipe raises it for
  // every recording, also for those without an entry.
  return wipes_ + (recording == recordings_.end() ? 0 : recording->second.generation);
}

QString RecordingNormalizations::workingCopy(const QString& recordingId, const QString& fileId) const {
  const auto recording = recordings_.find(recordingId);
  return recording == recordings_.end() ? QString() : recording->second.workingCopies.value(fileId);
}

void RecordingNormalizations::forgetWorkingCopy(const QString& recordingId, const QString& fileId) {
  recordings_[recordingId].workingCopies.remove(fileId);
  // A run in flight may have passed this file already, and a complete outcome would make `start`
  // return at once. Both have to go before the signal.
  supersede(recordingId);
  forgetOutcome(recordingId);
  changed_.emit();
}

void RecordingNormalizations::publish(const QString& recordingId, NormalizationProgress progress) {
  recordings_[recordingId].progress = progress;
  changed_.emit();
}

// ---- Overtaking

void RecordingNormalizations::throwIfStale(const Run& run) {
  // Called after waits, as other code may have overtaken the run meanwhile.
  if (!isStale(run)) return;
  trace_.record(run.recordingId, "run.stale");
  throw RunSuperseded();
}

// Overtakes the current run without waiting for it. The generation is raised before the job is
// cancelled, so an error that the cancelling causes already finds the run stale. With the flag
// cleared, a new run may begin at once.
void RecordingNormalizations::supersede(const QString& recordingId) {
  Recording& recording = recordings_[recordingId];
  recording.generation++;
  recording.isInFlight = false;
  trace_.record(recordingId, "run.supersede", {{"gen", generation(recordingId)}});
  cancelJob(recordingId);
}

void RecordingNormalizations::cancelJob(const QString& recordingId) {
  // The id is taken out first, so the job is cancelled once and `look` ignores it from here on.
  const QString job = std::exchange(recordings_[recordingId].job, {});
  if (job.isEmpty()) return;
  trace_.record(recordingId, "job.cancel", {{"job", job}});
  normalizer_->cancelJob(job);
}

// Clears what keeps `start` from running again, including a timer that is still pending. The
// working copies stay known.
void RecordingNormalizations::forgetOutcome(const QString& recordingId) {
  Recording& recording = recordings_[recordingId];
  recording.progress.reset();
  recording.attempts = 0;
  recording.retry.reset();
}

void RecordingNormalizations::retry(const QString& recordingId) {
  // Done even when nothing has failed yet: a run in flight gets the full number of attempts. A
  // recording that is complete is left as it is.
  recordings_[recordingId].attempts = 0;
  const auto before = progress(recordingId);
  if (!before || !before->hasFailed) return;
  forgetOutcome(recordingId);
  changed_.emit();
}

// Stops the run, waits for its end, then forgets and deletes what it made.
Task<> RecordingNormalizations::reset(QString recordingId) {
  const auto self = shared_from_this();
  trace_.record(recordingId, "state.reset");
  Recording& recording = recordings_[recordingId];
  // A count and not a flag, since resets can overlap and `parkFor` holds the recording around one.
  recording.parked++;
  const auto failure = co_await failureOf([&]() -> Task<> {
    const SharedResult<> ended = recording.ended;
    supersede(recordingId);
    // The deletion has to wait for the end of the run, which could write another copy after it
    // otherwise.
    co_await ended;
    forgetOutcome(recordingId);
    recording.audio.reset();
    recording.workingCopies.clear();
    co_await normalizer_->deleteWorkingCopiesForRecording(recordingId);
  });
  // `failureOf` hands the error over as a value, so the count goes down also when the deletion
  // failed.
  recording.parked--;
  trace_.record(recordingId, "state.resetDone", {{"stillResetting", recording.parked > 0}});
  if (failure) std::rethrow_exception(failure);
  changed_.emit();
}

// Parks once for the whole step, and `reset` parks once more within it. The count goes 1, 2, 1,
// then 0 after the step, so no run slips in between the reset and the step.
Task<> RecordingNormalizations::parkFor(QString recordingId, std::function<Task<>()> step) {
  const auto self = shared_from_this();
  Recording& recording = recordings_[recordingId];
  recording.parked++;
  const auto failure = co_await failureOf([&]() -> Task<> {
    co_await reset(recordingId);
    co_await step();
  });
  recording.parked--;
  // Signalled before the error is passed on: the recording is made ready again even if the step
  // failed.
  changed_.emit();
  if (failure) std::rethrow_exception(failure);
}

void RecordingNormalizations::forgetAll() {
  qint64 active = 0;
  for (const auto& [id, recording] : recordings_) active += !recording.job.isEmpty();
  trace_.record("*", "state.wipe", {{"active", active}});
  isWiped_ = true;
  // Makes the runs of all recordings stale at once, before their jobs are cancelled below.
  wipes_++;
  for (auto& [id, recording] : recordings_) {
    // Works on an entry that exists, so the map doesn't grow while it is walked through.
    cancelJob(id);
    forgetOutcome(id);
    recording.isInFlight = false;
    recording.audio.reset();
    recording.workingCopies.clear();
  }
}
