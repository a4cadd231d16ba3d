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

  /// The back end is told the recording's id with the first request: whoever asks again gets the same one.
  /// `stage` is how far an earlier run came.
  RecordingImport(Setup setup, NewRecording recording, Created created, Stage stage = Stage::Create)
      : setup_(std::move(setup)),
        recording_(std::move(recording)),
        created_(std::move(created)),
        stage_(stage) {}

  // ---- All throw Cancelled, or what the upload failed with.

  /// Also throws ImportRefused.
  Task<> run(QString path);
  /// Goes on from the copy that an earlier run kept. Without one, it succeeds only when the back end has the
  /// whole file.
  Task<> resume(QString copy);
  /// Waits, then goes on with what either of them began.
  Task<> goOnAfter(std::chrono::milliseconds pause);

  void cancel(const QString& reason) { cancellation_.cancel(reason); }
  bool isCancelled() const { return cancellation_.token().isCancelled(); }
  /// Tells the upload service that the file will never come. Never fails.
  Task<> abortJob();

  const QString& recordingId() const { return recording_.id; }
  Stage stage() const { return stage_; }
  /// What is uploaded. Nothing before the file was examined.
  const std::optional<ImportSource>& source() const { return source_; }
  /// Whether the account has its own copy, so that the chosen file may go.
  bool hasCopy() const { return !copy_.isEmpty(); }
  /// For whoever runs it to say, and for others to wait for.
  const SharedResult<>& ended() const { return ended_; }

 private:
  Task<> created();
  Task<> stageCopy(std::shared_ptr<RecordingFiles> files);
  Task<> send();
  Task<> sendFrom(QString path);
  void report(qint64 sent, qint64 total);
  void write(int percent);

  Setup setup_;
  const NewRecording recording_;
  const Created created_;
  Stage stage_;
  CancellationSource cancellation_;
  std::optional<ImportSource> source_;
  QString copy_;
  std::optional<SharedResult<>> staged_;
  SharedResult<> ended_;
  int writtenPercent_ = -1;
  std::optional<qint64> writtenAt_;
};
