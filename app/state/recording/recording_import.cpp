#include "app/state/recording/recording_import.h"

#include <algorithm>

#include "app/services/telemetry/performance_service.h"
#include "core/waiting/best_effort.h"
#include "core/waiting/failure.h"
#include "core/waiting/wait.h"

namespace {

constexpr qint64 kBetweenWrites = 250;
/// Of a file that was handed over. Only the service can say that it has arrived.
constexpr double kMostSent = 99;

Task<> writeProgress(RecordingRepository recordings, QString recordingId, int percent,
                     std::optional<double> seconds) {
  try {
    co_await recordings.updateUploadProgress(recordingId, percent, seconds);
  } catch (const std::exception& error) {
    AppLogger::warning("Failed to persist upload progress for " + recordingId, error);
  }
}

}  // namespace

Task<> RecordingImport::run(QString path) {
  const auto self = shared_from_this();
  source_ = co_await ImportSource::open(path, cancellation_.token());
  cancellation_.token().throwIfCancelled();  // By now another account may be signed in.
  if (const auto files = setup_.files()) passOn(stageCopy(files), staged_.emplace());
  co_await send();
}

Task<> RecordingImport::resume(QString copy) {
  copy_ = copy;
  return send();
}

Task<> RecordingImport::goOnAfter(std::chrono::milliseconds pause) {
  const auto self = shared_from_this();
  if (stage_ == Stage::Transfer) {  // What was sent was refused, and may have to be sent again.
    writtenPercent_ = -1;
    write(0);
  }
  co_await setup_.clock.wait(pause, cancellation_.token());
  co_await send();
}

Task<> RecordingImport::send() {
  const auto self = shared_from_this();
  cancellation_.token().throwIfCancelled();
  const bool wasCopied = hasCopy();
  auto failure = co_await failureOf(sendFrom(wasCopied || !source_ ? copy_ : source_->file.path));
  // Also after a failure: whoever clears the import away must find the copy.
  if (staged_) co_await *staged_;
  // The card that the file lay on was taken out.
  if (failureAs<UploadFileMissing>(failure) && !wasCopied && hasCopy())
    failure = co_await failureOf(sendFrom(copy_));
  if (!failure) {
    stage_ = Stage::Finalize;
    write(100);
  }
  setup_.progress->finish(recording_.id);
  cancellation_.token().throwIfCancelled();
  if (failure) std::rethrow_exception(failure);
  // The back end has the file. Who heard of a failure now would import it twice; the next run notes it.
  if (const auto files = setup_.files())
    co_await bestEffort(files->importUploaded(recording_.id), "Failed to note that an import was uploaded");
}

Task<> RecordingImport::sendFrom(QString path) {
  const auto self = shared_from_this();
  const Cancellation cancellation = cancellation_.token();
  const QString extension = importExtensionOf(path);
  const auto report = std::bind_front(&RecordingImport::report, self);
  if (stage_ != Stage::Create)
    co_return co_await setup_.uploads.resumeRecording(cancellation, recording_, extension, path, report);
  co_await PerformanceService::trackRecordingUpload(
      [=] {
        return self->setup_.uploads.uploadRecording(
            cancellation, extension, path, report, [self](QString) { return self->created(); },
            self->recording_);
      },
      source_ ? source_->file.bytes : QFileInfo(path).size());
}

Task<> RecordingImport::created() {
  stage_ = Stage::Transfer;
  return created_(recording_.id);
}

Task<> RecordingImport::stageCopy(std::shared_ptr<RecordingFiles> files) {
  const auto self = shared_from_this();
  const QString id = recording_.id;
  try {
    co_await files->stageImport(id, source_->file.path, source_->extension);
    copy_ = files->stagedImportFile(id, source_->extension);
    if (setup_.detectMusic && !isCancelled()) setup_.detectMusic(id, copy_);
  } catch (const std::exception& error) {
    AppLogger::warning("Failed to stage uploaded source file for recording " + id, error);
  }
}

void RecordingImport::report(qint64 sent, qint64 total) {
  if (total <= 0 || isCancelled()) return;
  setup_.progress->report(recording_.id, sent, total);
  const int percent = int(std::clamp(100.0 * double(sent) / double(total), 0.0, kMostSent));
  const qint64 now = setup_.clock.elapsed();
  const bool isEarly = writtenAt_ && now - *writtenAt_ < kBetweenWrites;
  if (percent <= writtenPercent_ || (isEarly && sent < total)) return;
  writtenPercent_ = percent;
  writtenAt_ = now;
  write(percent);
}

void RecordingImport::write(int percent) {
  writeProgress(setup_.recordings, recording_.id, percent, source_ ? source_->seconds : std::nullopt);
}

/// An upload in parts has done so itself, unless it failed before its first part; one in one piece can't.
Task<> RecordingImport::abortJob() {
  OrvoApiService uploads = setup_.uploads;
  const QString id = recording_.id;
  try {
    const auto upload = (co_await uploads.getJobStatus(id)).upload;
    const bool isOver = !upload || upload->status == UploadSessionStatus::completed ||
                        upload->status == UploadSessionStatus::aborted;
    if (!isOver && upload->s3Key)
      co_await uploads.abortUpload(id, *upload->s3Key, upload->uploadId.value_or(QString()));
  } catch (const std::exception& error) {
    AppLogger::warning("Server-side abort failed for jobId=" + id, error);
  }
}
