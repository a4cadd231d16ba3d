#pragma once

#include <memory>

#include "app/attachments/transfers/orvo_api_service.h"
#include "app/attachments/transfers/upload_progress_tracker.h"
#include "app/repositories/recording_repository.h"
#include "app/services/engine/import_source.h"
#include "app/state/recording/recording_files.h"

/// The way of one chosen file to the back end, and of its copy into the account's files.
class RecordingImport : public std::enable_shared_from_this<RecordingImport> {
 public:
  struct Setup {
    OrvoApiService uploads;
    std::shared_ptr<RecordingFiles> files;  ///< Without them, no copy is kept.
    RecordingRepository recordings;
    std::shared_ptr<UploadProgressTracker> progress;
    Clock& clock;
    /// Gets the kept copy. An import doesn't wait for it.
    std::function<void(QString recordingId, QString file)> detectMusic = {};
  };
  /// How far it came, for reports of its failure.
  enum class Stage { Create, Transfer, Finalize };
  /// Waited for as soon as the back end has made the recording, before its file is sent.
  using Created = std::function<Task<>(QString recordingId)>;

  explicit RecordingImport(Setup setup) : setup_(std::move(setup)) {}

  /// Throws ImportRefused, or what the upload failed with.
  Task<> run(QString path, Created created);
  /// Goes on with an import that the program's end broke off, from the copy that was kept. Throws when it
  /// can't.
  Task<> resume(QString recordingId, QString copy);
  void cancel(const QString& reason) { cancellation_.cancel(reason); }
  bool isCancelled() const { return cancellation_.token().isCancelled(); }

  /// Empty until the back end has made it.
  const QString& recordingId() const { return recordingId_; }
  Stage stage() const { return stage_; }
  /// What is uploaded. Nothing before the file was examined.
  const std::optional<ImportSource>& source() const { return source_; }
  /// For whoever runs it to say, and for others to wait for.
  const SharedResult<>& ended() const { return ended_; }

 private:
  Task<> created(QString recordingId, Created created);
  Task<> stageCopy();
  Task<> finish(std::exception_ptr failure);
  void report(qint64 sent, qint64 total);

  Setup setup_;
  CancellationSource cancellation_;
  std::optional<ImportSource> source_;
  QString recordingId_;
  Stage stage_ = Stage::Create;
  std::optional<SharedResult<>> staged_;
  SharedResult<> ended_;
  int writtenPercent_ = -1;
  std::optional<qint64> writtenAt_;
};
