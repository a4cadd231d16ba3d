#include "app/state/recording/recording_import.h"

#include <algorithm>

#include "app/services/performance_service.h"
#include "core/wait.h"

namespace {
constexpr qint64 kBetweenWrites = 250;
}

Task<> RecordingImport::run(QString path, Created created) {
  const auto self = shared_from_this();
  source_ = co_await ImportSource::open(path);
  std::exception_ptr failure;
  try {
    co_await PerformanceService::trackRecordingUpload(
        [self, created] {
          return self->setup_.uploads.uploadRecording(
              self->cancellation_.token(), self->source_->extension, self->source_->path,
              [self](qint64 sent, qint64 total) { self->report(sent, total); },
              [self, created](QString id) { return self->created(id, created); });
        },
        source_->bytes);
    stage_ = Stage::Finalize;
  } catch (const std::exception&) {
    failure = std::current_exception();
  }
  // Also after a failure: the copy reads a temporary file that is deleted with this.
  if (staged_) co_await *staged_;
  co_await finish(failure);
}

Task<> RecordingImport::resume(QString recordingId, QString copy) {
  const auto self = shared_from_this();
  recordingId_ = recordingId;
  std::exception_ptr failure;
  try {
    co_await setup_.uploads.resumeRecording(cancellation_.token(), recordingId, importExtensionOf(copy), copy,
                                            [self](qint64 sent, qint64 total) { self->report(sent, total); });
  } catch (const std::exception&) {
    failure = std::current_exception();
  }
  co_await finish(failure);
}

Task<> RecordingImport::finish(std::exception_ptr failure) {
  const auto self = shared_from_this();
  if (!recordingId_.isEmpty()) setup_.progress->finish(recordingId_);
  if (failure) std::rethrow_exception(failure);
  cancellation_.token().throwIfCancelled();
  if (setup_.files) co_await setup_.files->importUploaded(recordingId_);
}

Task<> RecordingImport::created(QString recordingId, Created created) {
  const auto self = shared_from_this();
  recordingId_ = recordingId;
  stage_ = Stage::Transfer;
  if (setup_.files) {
    staged_.emplace();
    passOn(stageCopy(), *staged_);
  }
  co_await created(recordingId);
}

Task<> RecordingImport::stageCopy() {
  const auto self = shared_from_this();
  try {
    co_await setup_.files->stageImport(recordingId_, source_->path, source_->extension);
    if (setup_.detectMusic)
      setup_.detectMusic(recordingId_, setup_.files->stagedImportFile(recordingId_, source_->extension));
  } catch (const std::exception& error) {
    AppLogger::warning("Failed to stage uploaded source file for recording " + recordingId_, error);
  }
}

void RecordingImport::report(qint64 sent, qint64 total) {
  if (recordingId_.isEmpty() || total <= 0 || isCancelled()) return;
  setup_.progress->report(recordingId_, sent, total);
  const int percent = int(std::clamp(100.0 * double(sent) / double(total), 0.0, 100.0));
  const qint64 now = setup_.clock.elapsed();
  const bool isEarly = writtenAt_ && now - *writtenAt_ < kBetweenWrites;
  if (percent <= writtenPercent_ || (isEarly && percent < 100)) return;
  writtenPercent_ = percent;
  writtenAt_ = now;
  launch(setup_.recordings.updateUploadProgress(recordingId_, percent), "Failed to persist upload progress");
}
