#include "backend/uploads/object_service.h"

#include <QDateTime>
#include <QScopeGuard>
#include <QUuid>

#include "backend/server/http_server.h"

namespace {

constexpr size_t kChunk = 1 << 20;
constexpr size_t kLongestTicket = 4 << 10;

std::string quoted(const QByteArray& eTag) { return '"' + eTag.toStdString() + '"'; }

void answerNoSuchUpload(httplib::Response& response) {
  answerError(response, 404, QStringLiteral("NoSuchUpload"));
}

/// False when a range lies outside the object. One that only ends behind it is cut, as the library doesn't.
bool fitRanges(httplib::Ranges& ranges, qint64 size) {
  for (auto& [first, last] : ranges) {
    if (first >= size || (first < 0 && (last <= 0 || size == 0))) return false;
    if (first >= 0 && last >= size) last = size - 1;
  }
  return true;
}

}  // namespace

ObjectService::ObjectService(BackendContext& context, std::shared_ptr<AccountRows> rows,
                             std::shared_ptr<ObjectStore> objects,
                             std::shared_ptr<IncomingRecordings> uploads)
    : context_(context),
      tickets_(context.dataFolder.filePath(QStringLiteral("objects/secret"))),
      rows_(std::move(rows)),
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
  if (claims && claims->value("use", "") == use &&
      (!claims->contains("owner") || context_.tokens->isKnown(requiredString(*claims, "owner")))) {
    HttpServer::senderIsKnown();
    return claims;
  }
  answerError(response, 403, QStringLiteral("AccessDenied"));
  return std::nullopt;
}

QString ObjectService::formAddress() const { return context_.address + QStringLiteral("/objects"); }

QList<std::pair<QString, QString>> ObjectService::formFields(const QString& owner, const QString& key,
                                                             qint64 maxBytes,
                                                             const IncomingRecording* recording) const {
  Json claims = {{"owner", owner}, {"key", key}, {"maxBytes", maxBytes}};
  if (recording) claims["recording"] = recording->id;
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
  context_.streamingPaths.insert({"/objects", "/objects/part"});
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
  const auto leftOver = qScopeGuard([&] { objects_->drop(incoming); });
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
        if (field == "ticket") sentTicket.append(data, std::min(size, kLongestTicket - sentTicket.size()));
        // What is refused is read on nevertheless, for a while: else the sender never sees the answer.
        if (field == "file" && file && !isTooLarge) isTooLarge = !file->write(data, size);
        return true;
      });
  if (response.status == 403) return;
  if (isTooLarge) return answerError(response, 413, QStringLiteral("EntityTooLarge"));
  if (!isWhole || !file) return answerError(response, 400, QStringLiteral("IncompleteBody"));
  const QByteArray eTag = file->finish();
  if (!claims->contains("recording")) {
    const QString owner = requiredString(*claims, "owner"), key = requiredString(*claims, "key");
    objects_->finish(incoming, key, eTag);
    if (!context_.tokens->isKnown(owner)) {
      objects_->forget(owner);  // The account was deleted while its file was on the way.
      return answerError(response, 403, QStringLiteral("AccessDenied"));
    }
    rows_->filesStored(owner, {QFileInfo(key).completeBaseName()});
  } else if (!recording || !uploads_->completed(*recording, incoming, eTag)) {
    return answerNoSuchUpload(response);
  }
  response.set_header("ETag", quoted(eTag));
  response.status = 204;
}

void ObjectService::receivePart(const httplib::Request& request, httplib::Response& response,
                                const httplib::ContentReader& body) {
  const auto readToEnd = [&body] { body([](const char*, size_t) { return true; }); };
  const auto claims = check("part", QString::fromStdString(request.get_param_value("ticket")), response);
  if (!claims) return readToEnd();
  const auto upload = uploads_->find(requiredString(*claims, "owner"), requiredString(*claims, "recording"));
  if (!upload || !uploads_->started(*upload)) {
    readToEnd();
    return answerNoSuchUpload(response);
  }
  const qint64 number = requiredInt(*claims, "part"), offset = (number - 1) * upload->partSize;
  const qint64 length = std::min(upload->partSize, upload->totalBytes - offset);
  IncomingBytes bytes(objects_->incomingPath(upload->uploadId), offset, length);
  bool fits = true;
  const bool isWhole = body([&](const char* data, size_t size) {
    fits = fits && bytes.write(data, size);
    return true;
  });
  const QByteArray eTag = isWhole && fits && bytes.size() == length ? bytes.finish() : QByteArray();
  const bool goesOn =
      eTag.isEmpty() ? uploads_->started(*upload) : uploads_->partArrived(*upload, number, eTag);
  if (!goesOn) {
    objects_->drop(upload->uploadId);  // It ended while this part was on its way, which made its file again.
    return answerNoSuchUpload(response);
  }
  if (eTag.isEmpty()) return answerError(response, 400, QStringLiteral("IncompleteBody"));
  response.set_header("ETag", quoted(eTag));
  response.status = 200;
}

void ObjectService::send(const httplib::Request& request, httplib::Response& response) const {
  const auto claims = check("download", QString::fromStdString(request.get_param_value("ticket")), response);
  if (!claims) return;
  const auto object = objects_->find(requiredString(*claims, "key"));
  if (!object) return answerError(response, 404, QStringLiteral("NoSuchKey"));
  if (!object->eTag.isEmpty()) response.set_header("ETag", quoted(object->eTag));
  response.set_header("Accept-Ranges", "bytes");
  const qint64 size = object->content->size();
  if (!fitRanges(const_cast<httplib::Ranges&>(request.ranges), size)) {
    response.status = 416;
    return;
  }
  if (size == 0) return response.set_content("", "application/octet-stream");
  response.set_content_provider(
      size_t(size), "application/octet-stream",
      [file = object->content](size_t offset, size_t length, httplib::DataSink& sink) {
        if (!file->seek(qint64(offset))) return false;
        const QByteArray chunk = file->read(qint64(std::min(length, kChunk)));
        return !chunk.isEmpty() && sink.write(chunk.constData(), size_t(chunk.size()));
      });
}
