#pragma once

#include <memory>

#include "app/attachments/transfers/orvo_api_service.h"
#include "app/attachments/transfers/upload_progress_tracker.h"
#include "app/repositories/recording_repository.h"
#include "app/services/engine/imports/import_source.h"
#include "app/state/recording/recording_files.h"

/// The way of one chosen file to the back end, and of its copy into the account's files.
class RecordingImport : public std::enable_shared_from_this<RecordingImport> {
 public:
  struct Setup {
    OrvoApiService uploads;
    /// Nothing while they aren't ready: then no copy is kept.
    std::function<std::shared_ptr<RecordingFiles>()> files;
    RecordingRepository recordings;
    std::shared_ptr<UploadProgressTracker> progress;
    Clock& clock;
    /// Gets the kept copy. An import doesn't wait for it.
    std::function<void(QString recordingId, QString file)> detectMusic = {};
  };
  /// How far it came. Once the back end has the whole file nothing fails any more.
  enum class Stage { Create, Transfer, Finalize };
  /// Waited for as soon as the back end has made the recording, before its file is sent.
  using Created = std::function<Task<>(QString recordingId)>;

  /// With the id of a recording that is there already, it is one to `resume`.
  explicit RecordingImport(Setup setup, QString recordingId = {})
      : setup_(std::move(setup)), recordingId_(std::move(recordingId)) {}

  // ---- Both throw Cancelled, or what the upload failed with.

  /// Also throws ImportRefused. Without a title the recording is called like the file.
  Task<> run(QString path, Created created, QString title = {});
  /// Goes on from the copy that was kept, else from the source, which is copied now. With neither, it
  /// succeeds only when the back end has the whole file.
  Task<> resume(QString copy, std::optional<ImportSource> source);
  /// Waits, then goes on with what `run` began, or begins it again if there is no recording yet.
  Task<> goOnAfter(std::chrono::milliseconds pause);

  void cancel(const QString& reason) { cancellation_.cancel(reason); }
  bool isCancelled() const { return cancellation_.token().isCancelled(); }
  /// Tells the upload service that the file will never come. Never fails.
  Task<> abortJob();

  /// Empty until the back end has made it.
  const QString& recordingId() const { return recordingId_; }
  Stage stage() const { return stage_; }
  /// What is uploaded. Nothing before the file was examined.
  const std::optional<ImportSource>& source() const { return source_; }
  /// For whoever runs it to say, and for others to wait for.
  const SharedResult<>& ended() const { return ended_; }

 private:
  Task<> created(QString recordingId, Created created);
  void startStaging();
  Task<> stageCopy(std::shared_ptr<RecordingFiles> files);
  Task<> finish(Task<> upload);
  Task<> send();
  Task<> sendRest(QString path);
  void report(qint64 sent, qint64 total);
  void write(int percent);

  Setup setup_;
  QString recordingId_;
  CancellationSource cancellation_;
  std::optional<ImportSource> source_;
  Created created_;
  QString title_;
  Stage stage_ = Stage::Create;
  std::optional<SharedResult<>> staged_;
  SharedResult<> ended_;
  int writtenPercent_ = -1;
  std::optional<qint64> writtenAt_;
};
