#pragma once

#include <QDateTime>
#include <QList>
#include <QString>
#include <optional>
#include <utility>

#include "core/values/json.h"

/// What a presigned file is. The names are those on the wire.
enum class PresignType { recording, assets, orvo_audio, orvo_units, orvoproj, transcript };
QString presignTypeName(PresignType type);
std::optional<PresignType> presignTypeFromName(const QString& name);

/// What POST /presign is asked for.
enum class PresignOperation {
  upload,
  download,
  multipartInit,
  multipartPart,
  multipartParts,
  multipartComplete,
  multipartAbort
};
QString presignOperationName(PresignOperation operation);
std::optional<PresignOperation> presignOperationFromName(const QString& name);

/// A part that the object store has received, with the ETag of its answer as it came.
struct UploadedPart {
  qint64 partNumber = 0;
  QString eTag;
  bool operator==(const UploadedPart&) const = default;
};

/// Body of POST /presign. An operation sends the fields that it has a use for, in this order.
struct PresignRequest {
  PresignType type = PresignType::recording;
  PresignOperation operation = PresignOperation::upload;
  std::optional<QString> ext;
  std::optional<QString> fileId;
  std::optional<QString> recordingId;
  std::optional<QString> contentType;
  std::optional<QString> title;
  std::optional<qint64> partSizeBytes;
  std::optional<qint64> totalBytes;
  std::optional<QString> uploadId;
  std::optional<QString> key;
  std::optional<qint64> partNumber;
  QList<qint64> partNumbers;
  QList<UploadedPart> parts;

  Json toJson() const;
  /// Throws JsonError for an unknown type or operation.
  static PresignRequest fromJson(const Json& json);
};

/// Where and how to post a file as a form.
struct PresignUploadResponse {
  QString url;
  QList<std::pair<QString, QString>> fields;  ///< To be sent before the file, in this order.
  QString key;
  QString fileId;
  std::optional<QString> recordingId;
  qint64 maxBytes = 0;
  qint64 expiresIn = 0;  ///< Seconds.

  Json toJson() const;
  static PresignUploadResponse fromJson(const Json& json);
};

struct PresignDownloadResponse {
  QString download;  ///< Address of the file.
  QString key;
  QString fileId;
  qint64 expiresIn = 0;  ///< Seconds.

  Json toJson() const;
  static PresignDownloadResponse fromJson(const Json& json);
};

struct MultipartInitResponse {
  QString uploadId;
  QString recordingId;
  QString key;
  std::optional<qint64> partSizeBytes;

  Json toJson() const;
  static MultipartInitResponse fromJson(const Json& json);
};

enum class UploadSessionStatus { inProgress, awaitingComplete, completed, aborted, unknown };

/// How far the upload in parts behind a job is.
struct UploadSessionInfo {
  std::optional<QString> uploadId;
  std::optional<QString> s3Key;
  UploadSessionStatus status = UploadSessionStatus::unknown;
  qint64 totalParts = 0;
  qint64 partsCompleted = 0;
  double progress = 0;
  std::optional<qint64> partSizeBytes = {};
  bool operator==(const UploadSessionInfo&) const = default;

  Json toJson() const;
  static UploadSessionInfo fromJson(const Json& json);
};

/// Answer of GET /jobs/{id}.
struct JobStatusResponse {
  QString jobId;
  std::optional<UploadSessionInfo> upload;
  std::optional<QDateTime> createdAt;  ///< In UTC.

  Json toJson() const;
  static JobStatusResponse fromJson(const Json& json);
};

/// A time without a zone is UTC. Nothing for an empty or unreadable text.
std::optional<QDateTime> parseNaiveUtcTimestamp(const std::optional<QString>& text);
