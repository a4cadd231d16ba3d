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

Task<> RecordingImport::run(QString path, Created created, QString title) {
  const auto self = shared_from_this();
  source_ = co_await ImportSource::open(path, cancellation_.token());
  cancellation_.token().throwIfCancelled();  // By now another account may be signed in.
  created_ = std::move(created);
  title_ =
      title.isEmpty() ? QFileInfo(source_->videoPath.value_or(source_->file.path)).completeBaseName() : title;
  co_await finish(send());
}

Task<> RecordingImport::resume(QString copy, std::optional<ImportSource> source) {
  const auto self = shared_from_this();
  cancellation_.token().throwIfCancelled();
  stage_ = Stage::Transfer;
  if (copy.isEmpty() && source) {
    source_ = source;
    startStaging();
  }
  co_await finish(sendRest(source_ ? source_->file.path : copy));
}

Task<> RecordingImport::goOnAfter(std::chrono::milliseconds pause) {
  const auto self = shared_from_this();
  if (recordingId_.isEmpty()) {
    co_await setup_.clock.wait(pause, cancellation_.token());
    co_return co_await finish(send());
  }
  // What was sent was refused, and may have to be sent again.
  writtenPercent_ = -1;
  write(0);
  co_await setup_.clock.wait(pause, cancellation_.token());
  QString path = source_->file.path;
  if (const auto files = setup_.files(); files && co_await FileState::of(path) != source_->file)
    path = files->stagedImportFile(recordingId_, source_->extension);
  co_await finish(sendRest(path));
}

Task<> RecordingImport::sendRest(QString path) {
  return setup_.uploads.resumeRecording(cancellation_.token(), recordingId_, importExtensionOf(path), path,
                                        std::bind_front(&RecordingImport::report, shared_from_this()));
}

Task<> RecordingImport::send() {
  const auto self = shared_from_this();
  co_await PerformanceService::trackRecordingUpload(
      [self] {
        return self->setup_.uploads.uploadRecording(
            self->cancellation_.token(), self->source_->extension, self->source_->file.path,
            std::bind_front(&RecordingImport::report, self),
            [self](QString id) { return self->created(id, self->created_); }, self->title_);
      },
      source_->file.bytes);
}

Task<> RecordingImport::finish(Task<> upload) {
  const auto failure = co_await failureOf(std::move(upload));
  if (!failure) {
    stage_ = Stage::Finalize;
    write(100);
  }
  // Also after a failure: whoever clears the import away must find the copy.
  if (staged_) co_await *staged_;
  if (!recordingId_.isEmpty()) setup_.progress->finish(recordingId_);
  cancellation_.token().throwIfCancelled();
  if (failure) std::rethrow_exception(failure);
  // The back end has the file. Who heard of a failure now would import it twice; the next run notes it.
  if (const auto files = setup_.files())
    co_await bestEffort(files->importUploaded(recordingId_), "Failed to note that an import was uploaded");
}

Task<> RecordingImport::created(QString recordingId, Created created) {
  recordingId_ = recordingId;
  stage_ = Stage::Transfer;
  if (!isCancelled()) startStaging();
  co_await created(recordingId);
}

void RecordingImport::startStaging() {
  if (const auto files = setup_.files()) passOn(stageCopy(files), staged_.emplace());
}

Task<> RecordingImport::stageCopy(std::shared_ptr<RecordingFiles> files) {
  const auto self = shared_from_this();
  try {
    co_await files->stageImport(recordingId_, source_->file.path, source_->extension);
    if (setup_.detectMusic && !isCancelled())
      setup_.detectMusic(recordingId_, files->stagedImportFile(recordingId_, source_->extension));
  } catch (const std::exception& error) {
    AppLogger::warning("Failed to stage uploaded source file for recording " + recordingId_, error);
  }
}

void RecordingImport::report(qint64 sent, qint64 total) {
  if (recordingId_.isEmpty() || total <= 0 || isCancelled()) return;
  setup_.progress->report(recordingId_, sent, total);
  const int percent = int(std::clamp(100.0 * double(sent) / double(total), 0.0, kMostSent));
  const qint64 now = setup_.clock.elapsed();
  const bool isEarly = writtenAt_ && now - *writtenAt_ < kBetweenWrites;
  if (percent <= writtenPercent_ || (isEarly && sent < total)) return;
  writtenPercent_ = percent;
  writtenAt_ = now;
  write(percent);
}

void RecordingImport::write(int percent) {
  writeProgress(setup_.recordings, recordingId_, percent, source_ ? source_->seconds : std::nullopt);
}

/// An upload in parts has done so itself, unless it failed before its first part; one in one piece can't.
Task<> RecordingImport::abortJob() {
  OrvoApiService uploads = setup_.uploads;
  const QString id = recordingId_;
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
