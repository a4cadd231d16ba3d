/*
 * Turns the calls of the client into requests over one shared UploadConnection. The coroutines at
 * the top do the work: they ask for a presigned address, check the answer's status, parse it and,
 * for an upload, post the file to the address received. The methods of OrvoApiService only fill in
 * a request and return the coroutine's task. Whole recordings go to RecordingUpload instead, and
 * completeUpload alone wraps its request in retryTransient here.
 */
#include "app/attachments/transfers/orvo_api_service.h"

#include "app/attachments/transfers/recording_upload.h"
#include "app/attachments/transfers/upload_connection.h"
#include "app/services/config/app_config.h"
#include "app/services/online/auth_session.h"

namespace {

using Connection = std::shared_ptr<UploadConnection>;

// Tasks take the connection with them, so that the client may go while they run.

Task<PresignUploadResponse> presignUpload(Connection connection, PresignRequest request,
                                          Cancellation cancellation = {}) {
  const HttpResponse answer = co_await connection->presign(request, isSuccessStatus, cancellation);
  // isSuccessStatus lets other successes through as well; only a 200 is taken to carry the
  // address.
  if (answer.status != 200) throw unexpectedAnswer("Presign upload", answer);
  co_return PresignUploadResponse::fromJson(parseJson(answer.body));
}

Task<PresignDownloadResponse> presignDownload(Connection connection, PresignRequest request,
                                              Cancellation cancellation) {
  // Refused before anything is sent.
  if (request.type == PresignType::recording)
    throw std::invalid_argument("Recording type does not support download operation");
  const HttpResponse answer = co_await connection->presign(request, isSuccessStatus, cancellation);
  if (answer.status != 200) throw unexpectedAnswer("Presign download", answer);
  const auto response = PresignDownloadResponse::fromJson(parseJson(answer.body));
  // The address comes from the answer, so it is checked before a caller can fetch from it: an http
  // address of another host throws UnsafeServiceAddress.
  requireSafeAddress(QUrl(response.download));
  co_return response;
}

Task<QString> upload(Connection connection, PresignRequest request, QString path, bool checksSize,
                     Cancellation cancellation) {
  const qint64 length = lengthOf(path);
  const PresignUploadResponse target = co_await presignUpload(connection, request, cancellation);
  // The limit is known only from the answer, so a file that is too large costs one request but
  // none of its bytes are sent. With a limit of 1000, a file of 1000 bytes passes and one of 1001
  // throws.
  if (checksSize && target.maxBytes < length)
    throw FileTooLargeException(target.fileId, length, target.maxBytes);
  co_await connection->postForm(target, path, {}, cancellation);
  // The id is the one the service answered with, which may differ from the one in the request.
  co_return target.fileId;
}

Task<QString> completeOnce(Connection connection, QString recordingId, QString key,
                           Cancellation cancellation) {
  const HttpResponse answer = co_await connection->job(recordingId, QStringLiteral("complete"),
                                                       {{"key", key}}, isSuccessStatus, cancellation);
  // Both 200 and 202 count as started. Any other success throws, which lets completeUpload try
  // again.
  if (answer.status != 200 && answer.status != 202) throw unexpectedAnswer("Job complete", answer);
  // An answer without a run gives an empty string, not an error.
  co_return optionalString(parseJson(answer.body), "executionArn").value_or(QString());
}

Task<JobStatusResponse> jobStatus(Connection connection, QString jobId) {
  const HttpResponse answer =
      co_await connection->job(jobId, {}, {}, [](int status) { return status == 200 || status == 404; });
  if (answer.status == 404) throw JobNotFoundException(jobId);
  co_return JobStatusResponse::fromJson(parseJson(answer.body));
}

Task<> abortJob(Connection connection, QString jobId, QString key, QString uploadId) {
  // The answer itself isn't looked at: whatever isBelowServerError lets through counts as aborted.
  co_await connection->job(jobId, QStringLiteral("abort"), {{"uploadId", uploadId}, {"key", key}},
                           isBelowServerError);
}

}  // namespace

OrvoApiService::OrvoApiService()
    : OrvoApiService({.address = &AppConfig::presignUrl,
                      .token = [] { return AuthSession::instance().accessToken(); }}) {}

OrvoApiService::OrvoApiService(Setup setup)
    : connection_(std::make_shared<UploadConnection>(std::move(setup))) {}

Task<PresignUploadResponse> OrvoApiService::getPresignUpload(QString contentType, QString extension,
                                                             PresignType type, UploadNaming naming,
                                                             Cancellation cancellation) {
  // This method is no coroutine. It passes a copy of the shared connection to one, and so the task
  // doesn't need `this`.
  return presignUpload(connection_,
                       {.type = type,
                        .operation = PresignOperation::upload,
                        .ext = extension,
                        .fileId = naming.fileId,
                        .recordingId = naming.recordingId,
                        .contentType = contentType,
                        .title = naming.title},
                       cancellation);
}

Task<PresignDownloadResponse> OrvoApiService::getPresignDownload(QString extension, QString fileId,
                                                                 PresignType type,
                                                                 std::optional<QString> recordingId,
                                                                 Cancellation cancellation) {
  // A download names neither content type nor title; those fields of the request stay unset.
  return presignDownload(connection_,
                         {.type = type,
                          .operation = PresignOperation::download,
                          .ext = extension,
                          .fileId = fileId,
                          .recordingId = recordingId},
                         cancellation);
}

Task<QString> OrvoApiService::uploadFile(QString extension, QString path, QString fileId, PresignType type,
                                         UploadOptions options) {
  // The type given in the options wins over that of the extension. `true` has the file's length
  // compared with the service's limit before it is sent.
  return upload(connection_,
                {.type = type,
                 .operation = PresignOperation::upload,
                 .ext = extension,
                 .fileId = fileId,
                 .recordingId = options.recordingId,
                 .contentType = options.contentType.value_or(contentTypeOf(extension))},
                path, true, options.cancellation);
}

Task<QString> OrvoApiService::uploadAsset(QString extension, QString path, QString fileId,
                                          Cancellation cancellation) {
  // The content type is image/jpeg whatever the extension says. With `false`, the answer's limit
  // isn't compared with the file's length.
  return upload(connection_,
                {.type = PresignType::assets,
                 .operation = PresignOperation::upload,
                 .ext = extension,
                 .fileId = fileId,
                 .contentType = QStringLiteral("image/jpeg")},
                path, false, cancellation);
}

Task<QString> OrvoApiService::uploadRecording(Cancellation cancellation, QString extension, QString path,
                                              HttpRequest::Progress onProgress,
                                              std::function<Task<>(QString)> onRecordingCreated,
                                              NewRecording recording) {
  // The values are matched by position, with the recording last, though resumeRecording takes it
  // second. Extension and path are both strings, so swapping them would still compile.
  return RecordingUpload::run(*this, connection_,
                              {cancellation, extension, path, onProgress, onRecordingCreated, recording});
}

Task<> OrvoApiService::resumeRecording(Cancellation cancellation, NewRecording recording, QString extension,
                                       QString path, HttpRequest::Progress onProgress,
                                       std::function<Task<>(QString)> onRecordingCreated) {
  return RecordingUpload::resume(*this, connection_,
                                 {cancellation, extension, path, onProgress, onRecordingCreated, recording});
}

Task<QString> OrvoApiService::completeUpload(Cancellation cancellation, QString recordingId, QString key) {
  // Each attempt calls the function again and so gets a fresh task. The connection is captured by
  // name, because using connection_ inside would capture `this` and tie the attempts to the
  // client's life. The cancellation goes both to the request and to retryTransient.
  return connection_->retryTransient<QString>(
      QStringLiteral("Job complete"),
      [=, connection = connection_] { return completeOnce(connection, recordingId, key, cancellation); },
      cancellation);
}

Task<JobStatusResponse> OrvoApiService::getJobStatus(QString jobId) { return jobStatus(connection_, jobId); }

Task<> OrvoApiService::abortUpload(QString jobId, QString key, QString uploadId) {
  // All three are strings: key and upload id can be swapped without the compiler noticing.
  return abortJob(connection_, jobId, key, uploadId);
}
