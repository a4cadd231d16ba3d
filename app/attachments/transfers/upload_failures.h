#pragma once

#include <QString>
#include <chrono>
#include <optional>
#include <stdexcept>

#include "core/http/http_client.h"

/// The upload service or the object store gave no usable answer. With a status the answer is there, too.
/// Cancelled requests throw Cancelled instead.
class UploadRequestFailure : public HttpFailure {
 public:
  UploadRequestFailure(const HttpFailure& cause, const QString& endpoint)
      : HttpFailure(cause), endpoint(endpoint) {}
  UploadRequestFailure(const QString& text, const QString& endpoint, HttpResponse answer)
      : HttpFailure(Status, text, answer.status), endpoint(endpoint), response(std::move(answer)) {}

  /// What was asked, for reports: "s3" for the object store, else like "presign:upload" or "jobs:complete".
  const QString endpoint;
  const std::optional<HttpResponse> response;
};

/// The object store's answer wasn't the whole file. With a status, that is what it said.
struct AttachmentDownloadError : HttpFailure {
  explicit AttachmentDownloadError(int status)
      : HttpFailure(Status, QStringLiteral("Attachment download returned %1").arg(status), status) {}
  AttachmentDownloadError() : HttpFailure(Unreachable, QStringLiteral("Incomplete attachment download")) {}
};

/// There is no access token for the upload service.
struct AuthHeadersUnavailable : std::runtime_error {
  AuthHeadersUnavailable() : std::runtime_error("Authentication failed: Unable to get access token") {}
};

/// The upload service has no such job.
struct JobNotFoundException : std::runtime_error {
  explicit JobNotFoundException(const QString& id)
      : std::runtime_error("JobNotFoundException(jobId=" + id.toStdString() + ")"), jobId(id) {}
  QString jobId;
};

/// The file to upload isn't there any more. It isn't tried again.
struct UploadFileMissing : HttpFailure {
  UploadFileMissing() : HttpFailure(LocalFile, QStringLiteral("The file to upload isn't there")) {}
};

/// The upload service takes no file of this size. Nothing of it was sent.
struct FileTooLargeException : std::runtime_error {
  FileTooLargeException(const QString& id, qint64 size, qint64 most)
      : std::runtime_error(QStringLiteral("FileTooLargeException(%1: %2 > policy max %3)")
                               .arg(id)
                               .arg(size)
                               .arg(most)
                               .toStdString()),
        fileId(id),
        sizeBytes(size),
        maxBytes(most) {}
  QString fileId;
  qint64 sizeBytes;
  qint64 maxBytes;
};

/// An upload got no further for too long.
struct TransferStalledException : std::runtime_error {
  static constexpr std::chrono::seconds stall{120};
  TransferStalledException()
      : std::runtime_error("TransferStalledException: no upload progress for " +
                           std::to_string(stall.count()) + "s") {}
};

/// The service named an address without encryption that isn't on this computer. Nothing was sent there.
struct UnsafeServiceAddress : std::runtime_error {
  UnsafeServiceAddress() : std::runtime_error("The upload service gave an address without encryption") {}
};

/// A transfer was not even tried: its file has to wait after earlier failures.
struct UploadBackoffDeferred : std::runtime_error {
  UploadBackoffDeferred(const QString& id, std::chrono::milliseconds left)
      : std::runtime_error(QStringLiteral("UploadBackoffDeferred(%1, retry in %2 ms)")
                               .arg(id)
                               .arg(left.count())
                               .toStdString()),
        id(id),
        retryIn(left) {}
  QString id;
  std::chrono::milliseconds retryIn;
};
