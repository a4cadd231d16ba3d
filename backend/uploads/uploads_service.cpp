#include "backend/uploads/uploads_service.h"

#include "core/files/files.h"

namespace {

constexpr qint64 kMiB = 1 << 20;

QByteArray unquoted(const QString& eTag) { return eTag.toLatin1().replace('"', ""); }

/// Of a file in parts: the digest of their digests, and their number.
QByteArray eTagOf(const QMap<qint64, QByteArray>& parts) {
  QCryptographicHash hash(QCryptographicHash::Md5);
  for (const QByteArray& part : parts) hash.addData(QByteArray::fromHex(part));
  return hash.result().toHex() + '-' + QByteArray::number(parts.size());
}

bool namesSafeFile(const PresignRequest& request) {
  const bool isDownload = request.operation == PresignOperation::download;
  if (!isDownload && request.operation != PresignOperation::upload &&
      request.operation != PresignOperation::multipartInit)
    return true;
  return (request.fileId ? isSafeId(*request.fileId) : !isDownload) &&
         isSafeId(request.recordingId.value_or(QStringLiteral("none"))) &&
         isSafeExtension(request.ext.value_or(QString()).toLower());
}

}  // namespace

void UploadsService::addRoutes(httplib::Server& server) {
  store_.addRoutes(server);
  server.Post("/presign", [this](const httplib::Request& request, httplib::Response& response) {
    const auto caller = context_.authorize(request, response);
    if (!caller) return;
    const auto asked = PresignRequest::fromJson(parseJson(QByteArray::fromStdString(request.body)));
    if (!namesSafeFile(asked))
      return answerError(response, 400, QStringLiteral("invalid_request"),
                         QStringLiteral("This is no name for a file."));
    presign(caller->userId, asked, response);
  });
  server.Get("/jobs/([^/]+)",
             [this](const auto& request, auto& response) { job(request, response, QString()); });
  server.Post("/jobs/([^/]+)/(complete|abort)", [this](const auto& request, auto& response) {
    job(request, response, QString::fromStdString(request.matches[2]));
  });
}

void UploadsService::forgetUser(const QString& userId) {
  uploads_->forget(userId);
  store_.forgetUser(userId);
}

void UploadsService::forgetFile(const QString& userId, const QString& fileId) {
  uploads_->forget(userId, fileId);
  store_.forgetFile(userId, fileId);
}

void UploadsService::presign(const QString& owner, const PresignRequest& request,
                             httplib::Response& response) {
  switch (request.operation) {
    case PresignOperation::upload:
      return presignForm(owner, request, response);
    case PresignOperation::download: {
      const QString key =
          ObjectStore::keyOf(owner, request.fileId.value_or(QString()), request.ext.value_or(QString()));
      const PresignDownloadResponse answer{store_.downloadAddress(key), key, *request.fileId,
                                           ObjectService::lifetime};
      return answerJson(response, toJsonText(answer.toJson()));
    }
    case PresignOperation::multipartInit:
      return begin(owner, request, response);
    default:
      break;
  }
  const auto upload = uploads_->findByKey(owner, request.key.value_or(QString()));
  if (!upload || upload->uploadId.isEmpty() || upload->uploadId != request.uploadId)
    return answerError(response, 404, QStringLiteral("NoSuchUpload"));
  if (request.operation == PresignOperation::multipartComplete) return complete(*upload, request, response);
  if (request.operation != PresignOperation::multipartAbort) return presignParts(*upload, request, response);
  uploads_->aborted(*upload);
  answerJson(response, "{}");
}

void UploadsService::presignForm(const QString& owner, const PresignRequest& request,
                                 httplib::Response& response) {
  const QString extension = request.ext.value_or(QString());
  PresignUploadResponse answer{
      .url = store_.formAddress(), .maxBytes = limits_.maxBytes, .expiresIn = ObjectService::lifetime};
  if (request.type == PresignType::recording) {
    const auto upload = uploads_->begin(owner, extension, request.title.value_or(QString()), 0, 0,
                                        request.recordingId.value_or(newId()));
    if (!upload) return answerError(response, 404, QStringLiteral("NoSuchUpload"));
    answer.fileId = upload->id;
    answer.recordingId = upload->id;
    answer.key = upload->key;
    answer.fields = store_.formFields(owner, upload->key, limits_.maxBytes, &*upload);
  } else {
    answer.fileId = request.fileId.value_or(newId());
    answer.recordingId = request.recordingId;
    answer.key = ObjectStore::keyOf(owner, answer.fileId, extension);
    answer.fields = store_.formFields(owner, answer.key, limits_.maxBytes);
  }
  answerJson(response, toJsonText(answer.toJson()));
}

void UploadsService::begin(const QString& owner, const PresignRequest& request, httplib::Response& response) {
  const qint64 total = request.totalBytes.value_or(0);
  if (request.type != PresignType::recording || total <= 0)
    return answerError(response, 400, QStringLiteral("invalid_request"),
                       QStringLiteral("Only a recording of a known size comes in parts."));
  if (total > limits_.maxBytes) return answerError(response, 413, QStringLiteral("EntityTooLarge"));
  const qint64 partSize =
      limits_.partSize.value_or(qBound(5 * kMiB, request.partSizeBytes.value_or(8 * kMiB), 5 * 1024 * kMiB));
  const auto upload =
      uploads_->begin(owner, request.ext.value_or(QString()), request.title.value_or(QString()), total,
                      partSize, request.recordingId.value_or(newId()));
  if (!upload) return answerError(response, 404, QStringLiteral("NoSuchUpload"));
  const MultipartInitResponse answer{upload->uploadId, upload->id, upload->key, upload->partSize};
  answerJson(response, toJsonText(answer.toJson()));
}

void UploadsService::presignParts(const IncomingRecording& upload, const PresignRequest& request,
                                  httplib::Response& response) {
  const QList<qint64> numbers = request.partNumber ? QList<qint64>{*request.partNumber} : request.partNumbers;
  if (numbers.size() > upload.partCount())
    return answerError(response, 400, QStringLiteral("invalid_request"), QStringLiteral("too many parts"));
  Json addresses = Json::array();
  for (const qint64 number : numbers) {
    if (number < 1 || number > upload.partCount())
      return answerError(response, 400, QStringLiteral("invalid_request"), QStringLiteral("no such part"));
    addresses.push_back({{"partNumber", number}, {"url", store_.partAddress(upload, number)}});
  }
  if (request.operation == PresignOperation::multipartParts)
    return answerJson(response, toJsonText({{"urls", addresses}}));
  if (addresses.empty()) return answerError(response, 400, QStringLiteral("invalid_request"));
  answerJson(response, toJsonText({{"url", addresses[0]["url"]}}));
}

void UploadsService::complete(const IncomingRecording& upload, const PresignRequest& request,
                              httplib::Response& response) {
  if (upload.status != UploadSessionStatus::completed) {
    const auto arrived = uploads_->parts(upload);
    QMap<qint64, QByteArray> named;
    for (const UploadedPart& part : request.parts) named.insert(part.partNumber, unquoted(part.eTag));
    if (named != arrived || arrived.size() != upload.partCount())
      return answerError(response, 400, QStringLiteral("InvalidPart"));
    if (!uploads_->completed(upload, upload.uploadId, eTagOf(arrived)))
      return answerError(response, 404, QStringLiteral("NoSuchUpload"));
  }
  answerJson(response, toJsonText({{"key", upload.key}, {"recordingId", upload.id}}));
}

void UploadsService::job(const httplib::Request& request, httplib::Response& response,
                         const QString& action) {
  const auto caller = context_.authorize(request, response);
  if (!caller) return;
  const auto upload = uploads_->find(caller->userId, QString::fromStdString(request.matches[1]));
  if (!upload) return answerError(response, 404, QStringLiteral("JobNotFound"));
  const bool isComplete = upload->status == UploadSessionStatus::completed;
  if (action.isEmpty()) {
    const qint64 arrived = isComplete ? upload->partCount() : uploads_->parts(*upload).size();
    const JobStatusResponse answer{
        upload->id,
        UploadSessionInfo{upload->uploadId.isEmpty() ? std::nullopt : std::optional(upload->uploadId),
                          upload->key, upload->status, upload->partCount(), arrived,
                          double(arrived) / double(upload->partCount()),
                          upload->uploadId.isEmpty() ? std::nullopt : std::optional(upload->partSize)},
        upload->createdAt};
    return answerJson(response, toJsonText(answer.toJson()));
  }
  const Json named = parseJson(QByteArray::fromStdString(request.body));
  if (requiredString(named, "key") != upload->key)
    return answerError(response, 400, QStringLiteral("invalid_request"),
                       QStringLiteral("The key belongs to another recording."));
  if (action == QLatin1String("abort")) {
    uploads_->aborted(*upload);
    return answerJson(response, "{}");
  }
  if (!isComplete)
    return answerError(response, 409, QStringLiteral("conflict"), QStringLiteral("The file isn't here yet."));
  answerJson(response, toJsonText({{"executionArn", upload->id}}));
}
