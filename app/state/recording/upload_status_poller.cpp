/*
 * Follows one recording's upload with a chain of single requests: a timer calls ask(), and the
 * answer either sets the next timer or ends the following. heard() deals with answers that
 * describe an upload, missed() with those that know of none. stop() resets all state of the chain
 * and makes an answer still on its way count for nothing. The `failed_` callback is called for an
 * upload that was aborted or abandoned, but not when the poller merely gives up.
 */
#include "app/state/recording/upload_status_poller.h"

#include "app/attachments/transfers/upload_failure_report.h"

using namespace std::chrono_literals;

namespace {
// The third miss in a row ends it; after the first two it asks again.
constexpr int kMostMisses = 3;
/// Nobody sends a file for longer. Whoever did has gone.
constexpr std::chrono::hours kLongestUpload{12};

// Takes copies, because abandon() doesn't wait for it and `followed_` is cleared right after. If
// it fails, that is only logged: the recording is marked as failed anyway.
Task<> abortStalledOrphan(OrvoApiService uploads, QString jobId, UploadSessionInfo session) {
  try {
    if (session.uploadId && session.s3Key)
      co_await uploads.abortUpload(jobId, *session.s3Key, *session.uploadId);
  } catch (const std::exception& error) {
    AppLogger::warning("Server-side abort failed for stalled jobId=" + jobId, error);
  }
}
}  // namespace

UploadStatusPoller::UploadStatusPoller(OrvoApiService uploads, BackendMaintenance& maintenance, Clock& clock,
                                       std::function<bool(const QString&)> isUploadingHere,
                                       std::function<void(QString)> failed)
    : uploads_(std::move(uploads)),
      maintenance_(maintenance),
      clock_(clock),
      isUploadingHere_(std::move(isUploadingHere)),
      failed_(std::move(failed)),
      waits_(2s, 10s) {}

void UploadStatusPoller::follow(const QString& recordingId) {
  // Following the same recording again keeps its misses and its current wait.
  if (recordingId == followed_) return;
  stop();
  followed_ = recordingId;
  askLater();
}

void UploadStatusPoller::stop() {
  turns_.invalidate();
  timer_.reset();
  followed_.clear();
  last_.reset();
  misses_ = 0;
  waits_.reset();
}

void UploadStatusPoller::askLater() {
  timer_ = clock_.startTimer(waits_.next(), [this] { launch(ask(), "Following an upload"); });
}

Task<> UploadStatusPoller::ask() {
  // Maintenance ends the following altogether; it takes a new follow() to go on.
  if (maintenance_.isActive()) co_return stop();
  // Both are taken before the wait, during which `followed_` may change.
  const auto turn = turns_.current();
  const QString id = followed_;
  std::optional<JobStatusResponse> job;
  bool isUnknown = false;
  try {
    job = co_await uploads_.getJobStatus(id);
  } catch (const JobNotFoundException&) {
    isUnknown = true;
  } catch (const std::exception& error) {
    AppLogger::warning("Upload status poll failed for " + id, error);
  }
  if (!turn.isCurrent()) co_return;
  // Any other error, such as a 500, is no miss: it asks again without limit, though at growing
  // intervals.
  if (job && job->upload)
    heard(*job->upload, job->createdAt);
  else if (job || isUnknown)
    missed(isUnknown);
  else
    askLater();
}

void UploadStatusPoller::missed(bool isUnknown) {
  if (++misses_ < kMostMisses) return askLater();
  if (isUnknown) AppLogger::warning("Upload status poller giving up after 3 404s for " + followed_);
  stop();
}

void UploadStatusPoller::heard(const UploadSessionInfo& session, std::optional<QDateTime> createdAt) {
  misses_ = 0;
  // The first answer or any progress brings the wait back to 2 seconds. Without a change it grows
  // up to 10.
  if (!last_ || session.status != last_->status || session.partsCompleted != last_->partsCompleted ||
      session.progress != last_->progress)
    waits_.reset();
  last_ = session;
  if (session.status == UploadSessionStatus::completed) return stop();
  if (session.status == UploadSessionStatus::aborted) {
    AppLogger::warning("Upload status for " + followed_ +
                       " is ABORTED (server-authoritative); flipping local Recording.status to uploadFailed");
    return fail();
  }
  if (!isAbandoned(session, createdAt)) return askLater();
  // isAbandoned() is true only with a creation time, so it can be read here. This must precede
  // fail(), which clears `followed_`.
  abandon(session, *createdAt);
  fail();
}

// At 13 hours, 46,800,000 ms are past the limit of 43,200,000; at 11 they aren't. Without a
// creation time, or while this program sends the file, an upload doesn't count as abandoned.
bool UploadStatusPoller::isAbandoned(const UploadSessionInfo& session,
                                     std::optional<QDateTime> createdAt) const {
  return session.status == UploadSessionStatus::inProgress && !isUploadingHere_(followed_) && createdAt &&
         createdAt->msecsTo(clock_.now()) >= std::chrono::milliseconds(kLongestUpload).count();
}

void UploadStatusPoller::abandon(const UploadSessionInfo& session, const QDateTime& createdAt) {
  AppLogger::warning(
      QStringLiteral(
          "Upload session for %1 still IN_PROGRESS %2h after creation with no active uploader in this "
          "process; treating as orphan and marking uploadFailed")
          .arg(followed_)
          .arg(createdAt.secsTo(clock_.now()) / 3600));
  abortStalledOrphan(uploads_, followed_, session);
  reportUploadFailure(QStringLiteral("orphaned"), {.recordingId = followed_});
}

void UploadStatusPoller::fail() {
  // Copied before stop() clears it. As the following has ended by the time of the callback, that
  // may call follow() itself.
  const QString id = followed_;
  stop();
  failed_(id);
}
