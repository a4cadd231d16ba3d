#pragma once

#include "app/attachments/transfers/upload_failures.h"
#include "core/waiting/back_off.h"
#include "core/wire/upload_messages.h"

class UploadConnection;

/// What may be told about a file beside its type.
struct UploadNaming {
  std::optional<QString> fileId = {};
  std::optional<QString> recordingId = {};
  std::optional<QString> title = {};
};

struct UploadOptions {
  std::optional<QString> recordingId = {};
  std::optional<QString> contentType = {};  ///< Else that of the extension.
  Cancellation cancellation = {};
};

struct NewRecording {
  /// Whoever chooses it himself can ask again when an answer was lost, and gets the same recording.
  QString id = {};
  QString title = {};  ///< Else it is called like its file.
};

/// The client of the upload service: every file that enters or leaves this computer goes through it. One
/// lives as long as the window, and any number of its calls may run at once. Files are streamed from the
/// disk. A call that has begun outlives the client.
///
/// Each call throws UploadRequestFailure, AuthHeadersUnavailable, JsonError for an answer it can't read, or
/// what stands beside it. Only recordings are retried; everything else is left to the caller.
class OrvoApiService {
 public:
  struct Setup {
    /// Read for every request.
    std::function<QUrl()> address;
    HttpClient::TokenSource token;
    Clock& clock = SystemClock::instance();
    RandomSource random = systemRandom;  ///< For the waits between attempts.
  };
  /// For the active environment and the signed-in user.
  OrvoApiService();
  explicit OrvoApiService(Setup setup);

  Task<PresignUploadResponse> getPresignUpload(QString contentType, QString extension, PresignType type,
                                               UploadNaming naming = {}, Cancellation cancellation = {});
  /// Throws std::invalid_argument for a recording: only its audio versions can be downloaded.
  Task<PresignDownloadResponse> getPresignDownload(QString extension, QString fileId, PresignType type,
                                                   std::optional<QString> recordingId = {},
                                                   Cancellation cancellation = {});

  // ---- Files

  /// Returns the file's id. Throws FileTooLargeException, TransferStalledException.
  Task<QString> uploadFile(QString extension, QString path, QString fileId, PresignType type,
                           UploadOptions options = {});
  /// A picture. Returns its id.
  Task<QString> uploadAsset(QString extension, QString path, QString fileId, Cancellation cancellation = {});

  // ---- Recordings

  /// Makes a new recording out of a file and starts its processing. Returns its id.
  /// `onRecordingCreated` is waited for before any byte is sent: from then on the back end has the recording,
  /// also when the upload fails later. The bytes of `onProgress` never decrease for files of 16 MiB or more.
  Task<QString> uploadRecording(Cancellation cancellation, QString extension, QString path,
                                HttpRequest::Progress onProgress,
                                std::function<Task<>(QString recordingId)> onRecordingCreated,
                                NewRecording recording = {});
  /// The same, for one that may have begun already: it was broken off, perhaps by the program's end. Throws
  /// when the upload can't go on.
  Task<> resumeRecording(Cancellation cancellation, NewRecording recording, QString extension, QString path,
                         HttpRequest::Progress onProgress,
                         std::function<Task<>(QString recordingId)> onRecordingCreated = {});
  /// A cancellation for this reason leaves the upload as it is, so that it can go on.
  static QString leftForLater() { return QStringLiteral("left for later"); }
  /// Starts the processing of what was uploaded. Returns the id of its run, or nothing when it has none.
  Task<QString> completeUpload(Cancellation cancellation, QString recordingId, QString key);
  /// Throws JobNotFoundException.
  Task<JobStatusResponse> getJobStatus(QString jobId);
  Task<> abortUpload(QString jobId, QString key, QString uploadId);

 private:
  std::shared_ptr<UploadConnection> connection_;
};
