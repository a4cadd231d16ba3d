#include "app/state/recording/upload_status_poller.h"

#include "app/attachments/transfers/upload_failure_report.h"

using namespace std::chrono_literals;

namespace {
constexpr int kMostMisses = 3;
/// Nobody sends a file for longer. Whoever did has gone.
constexpr std::chrono::hours kLongestUpload{12};
}  // namespace

UploadStatusPoller::UploadStatusPoller(OrvoApiService uploads, BackendMaintenance& maintenance, Clock& clock,
                                       std::function<bool(const QString&)> isUploadingHere,
                                       Reactions reactions)
    : uploads_(std::move(uploads)),
      maintenance_(maintenance),
      clock_(clock),
      isUploadingHere_(std::move(isUploadingHere)),
      reactions_(std::move(reactions)),
      waits_(2s, 10s) {}

void UploadStatusPoller::follow(const QString& recordingId) {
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
  if (maintenance_.isActive()) co_return stop();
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
  if (job && job->upload)
    heard(*job->upload, job->createdAt);
  else if (job || isUnknown)
    missed();
  else
    askLater();
}

void UploadStatusPoller::missed() {
  if (++misses_ < kMostMisses) return askLater();
  AppLogger::warning("The upload service knows of no upload for " + followed_);
  stop();
}

void UploadStatusPoller::heard(const UploadSessionInfo& session, std::optional<QDateTime> createdAt) {
  misses_ = 0;
  if (session != last_) {
    last_ = session;
    waits_.reset();
  }
  reactions_.heard({followed_, session});
  if (session.status == UploadSessionStatus::completed) return stop();
  if (session.status == UploadSessionStatus::aborted) {
    AppLogger::warning("The upload of " + followed_ + " was broken off");
    return fail();
  }
  if (!isAbandoned(session, createdAt)) return askLater();
  abandon(session);
  fail();
}

bool UploadStatusPoller::isAbandoned(const UploadSessionInfo& session,
                                     std::optional<QDateTime> createdAt) const {
  return session.status == UploadSessionStatus::inProgress && !isUploadingHere_(followed_) && createdAt &&
         createdAt->msecsTo(clock_.now()) >= std::chrono::milliseconds(kLongestUpload).count();
}

void UploadStatusPoller::abandon(const UploadSessionInfo& session) {
  AppLogger::warning("Nobody has sent the file of " + followed_ + " for hours: its upload is given up");
  if (session.uploadId && session.s3Key)
    launch(uploads_.abortUpload(followed_, *session.s3Key, *session.uploadId),
           "Aborting an abandoned upload");
  reportUploadFailure(QStringLiteral("orphaned"), {.recordingId = followed_});
}

void UploadStatusPoller::fail() {
  const QString id = followed_;
  stop();
  reactions_.failed(id);
}
