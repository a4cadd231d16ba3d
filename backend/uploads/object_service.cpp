#include "backend/uploads/object_service.h"

#include <QDateTime>
#include <QUuid>

namespace {

constexpr size_t kChunk = 1 << 20;

std::string quoted(const QByteArray& eTag) { return '"' + eTag.toStdString() + '"'; }

}  // namespace

ObjectService::ObjectService(BackendContext& context, std::shared_ptr<ObjectStore> objects,
                             std::shared_ptr<IncomingRecordings> uploads)
    : context_(context),
      tickets_(context.dataFolder.filePath(QStringLiteral("objects/secret"))),
      objects_(std::move(objects)),
      uploads_(std::move(uploads)) {}

QString ObjectService::ticket(const char* use, Json claims) const {
  claims["use"] = use;
  claims["exp"] = QDateTime::currentSecsSinceEpoch() + lifetime;
  return tickets_.sign(claims);
}

std::optional<Json> ObjectService::check(const char* use, const QString& ticket,
                                         httplib::Response& response) const {
  auto claims = tickets_.verify(ticket);
  if (claims && claims->value("use", "") == use) return claims;
  answerError(response, 403, QStringLiteral("AccessDenied"));
  return std::nullopt;
}

QString ObjectService::formAddress() const { return context_.address + QStringLiteral("/objects"); }

QList<std::pair<QString, QString>> ObjectService::formFields(const QString& key, qint64 maxBytes,
                                                             const IncomingRecording* recording) const {
  Json claims = {{"key", key}, {"maxBytes", maxBytes}};
  if (recording) claims.update({{"owner", recording->owner}, {"recording", recording->id}});
  return {{QStringLiteral("key"), key}, {QStringLiteral("ticket"), ticket("form", claims)}};
}

QString ObjectService::partAddress(const IncomingRecording& recording, qint64 number) const {
  return context_.address + QStringLiteral("/objects/part?ticket=") +
         ticket("part", {{"owner", recording.owner}, {"recording", recording.id}, {"part", number}});
}

QString ObjectService::downloadAddress(const QString& key) const {
  return context_.address + QStringLiteral("/objects?ticket=") + ticket("download", {{"key", key}});
}

void ObjectService::addRoutes(httplib::Server& server) {
  server.Post("/objects", [this](const httplib::Request& request, httplib::Response& response,
                                 const httplib::ContentReader& body) {
    if (!request.is_multipart_form_data())
      return answerError(response, 400, QStringLiteral("MalformedPOSTRequest"));
    receiveForm(response, body);
  });
  server.Put("/objects/part",
             [this](const httplib::Request& request, httplib::Response& response,
                    const httplib::ContentReader& body) { receivePart(request, response, body); });
  server.Get("/objects", [this](const httplib::Request& request, httplib::Response& response) {
    send(request, response);
  });
}

void ObjectService::receiveForm(httplib::Response& response, const httplib::ContentReader& body) {
  const QString incoming = QUuid::createUuid().toString(QUuid::Id128);
  std::optional<IncomingBytes> file;
  std::optional<Json> claims;
  std::optional<IncomingRecording> recording;
  std::string field, sentTicket;
  bool isTooLarge = false;
  const bool isWhole = body(
      [&](const httplib::MultipartFormData& part) {
        field = part.name;
        if (field != "file") return true;
        claims = check("form", QString::fromStdString(sentTicket), response);
        if (!claims) return true;
        file.emplace(objects_->incomingPath(incoming), 0, requiredInt(*claims, "maxBytes"));
        if (claims->contains("recording"))
          recording = uploads_->find(requiredString(*claims, "owner"), requiredString(*claims, "recording"));
        if (recording) uploads_->started(*recording);
        return true;
      },
      [&](const char* data, size_t size) {
        if (field == "ticket") sentTicket.append(data, size);
        // What is refused is read to its end nevertheless: else the sender never sees the answer.
        if (field == "file" && file && !isTooLarge) isTooLarge = !file->write(data, size);
        return true;
      });
  if (isWhole && file && !isTooLarge) {
    const QByteArray eTag = file->md5();
    objects_->finish(incoming, requiredString(*claims, "key"), eTag);
    if (recording) {
      uploads_->partArrived(*recording, 1, eTag);
      uploads_->completed(*recording);
    }
    response.set_header("ETag", quoted(eTag));
    response.status = 204;
    return;
  }
  objects_->drop(incoming);
  if (isTooLarge)
    answerError(response, 413, QStringLiteral("EntityTooLarge"));
  else if (response.status != 403)
    answerError(response, 400, QStringLiteral("IncompleteBody"));
}

void ObjectService::receivePart(const httplib::Request& request, httplib::Response& response,
                                const httplib::ContentReader& body) {
  const auto readToEnd = [&body] { body([](const char*, size_t) { return true; }); };
  const auto claims = check("part", QString::fromStdString(request.get_param_value("ticket")), response);
  if (!claims) return readToEnd();
  const auto upload = uploads_->find(requiredString(*claims, "owner"), requiredString(*claims, "recording"));
  if (!upload || upload->status == UploadSessionStatus::completed || !uploads_->started(*upload)) {
    readToEnd();
    return answerError(response, 404, QStringLiteral("NoSuchUpload"));
  }
  const qint64 number = requiredInt(*claims, "part"), offset = (number - 1) * upload->partSize;
  const qint64 length = std::min(upload->partSize, upload->totalBytes - offset);
  IncomingBytes bytes(objects_->incomingPath(upload->uploadId), offset, length);
  bool fits = true;
  const bool isWhole = body([&](const char* data, size_t size) {
    fits = fits && bytes.write(data, size);
    return true;
  });
  if (!isWhole || !fits || bytes.size() != length) {
    // Given up while this part was on its way, its file is here again.
    if (!uploads_->started(*upload)) objects_->drop(upload->uploadId);
    return answerError(response, 400, QStringLiteral("IncompleteBody"));
  }
  const QByteArray eTag = bytes.md5();
  uploads_->partArrived(*upload, number, eTag);
  response.set_header("ETag", quoted(eTag));
  response.status = 200;
}

void ObjectService::send(const httplib::Request& request, httplib::Response& response) const {
  const auto claims = check("download", QString::fromStdString(request.get_param_value("ticket")), response);
  if (!claims) return;
  const auto object = objects_->find(requiredString(*claims, "key"));
  if (!object) return answerError(response, 404, QStringLiteral("NoSuchKey"));
  response.set_header("ETag", quoted(object->eTag));
  response.set_header("Accept-Ranges", "bytes");
  for (const auto& [first, last] : request.ranges)
    if (first >= object->size || (first < 0 && last <= 0)) {
      response.status = 416;
      return;
    }
  if (object->size == 0) return response.set_content("", "application/octet-stream");
  const auto file = std::make_shared<QFile>(object->path);
  if (!file->open(QIODevice::ReadOnly)) return answerError(response, 404, QStringLiteral("NoSuchKey"));
  response.set_content_provider(size_t(object->size), "application/octet-stream",
                                [file](size_t offset, size_t length, httplib::DataSink& sink) {
                                  if (!file->seek(qint64(offset))) return false;
                                  const QByteArray chunk = file->read(qint64(std::min(length, kChunk)));
                                  return !chunk.isEmpty() &&
                                         sink.write(chunk.constData(), size_t(chunk.size()));
                                });
}
