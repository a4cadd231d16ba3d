#pragma once

#include <QCryptographicHash>

#include "core/wire/upload_messages.h"
#include "testing/http_script.h"

/// The upload service and its object store on one scripted server. Files are kept by their id.
///
///   ScriptedCloud cloud;
///   cloud.files["a"] = "content";
///   cloud.next("a", {.status = 503});  // the next transfer of this file fails
class ScriptedCloud {
 public:
  ScriptedCloud() {
    server.handle("POST /presign", [this](const ScriptedRequest& request) {
      const auto asked = PresignRequest::fromJson(parseJson(request.body));
      const QString id = asked.fileId.value_or(QString());
      serve(id);
      const QString address = server.url("/store/" + id).toString() + "?signature=s3cret";
      if (asked.operation == PresignOperation::download)
        return ScriptedAnswer{.body = toJsonText(PresignDownloadResponse{address, id, id, 60}.toJson())};
      const PresignUploadResponse answer{.url = address,
                                         .fields = {{"key", id}},
                                         .key = id,
                                         .fileId = id,
                                         .maxBytes = 1 << 30,
                                         .expiresIn = 60};
      return ScriptedAnswer{.body = toJsonText(answer.toJson())};
    });
  }

  /// Answers the file's next upload or download in place of the store. Several are used in their order.
  void next(const QString& fileId, ScriptedAnswer answer) { next_[fileId].append(std::move(answer)); }
  /// Uploads and downloads that reached the store, as "up a" and "down a".
  QStringList transfers;
  QHash<QString, QByteArray> files;
  /// As the store gives it for a file that came in several parts.
  bool hasPlainDigests = true;
  HttpScript server;

 private:
  void serve(const QString& id) {
    server.handle("POST /store/" + id.toUtf8(), [this, id](const ScriptedRequest& request) {
      transfers.append("up " + id);
      if (auto& answers = next_[id]; !answers.isEmpty()) return answers.takeFirst();
      const qsizetype start = request.body.indexOf("\r\n\r\n", request.body.indexOf("filename=")) + 4;
      files[id] = request.body.mid(start, request.body.lastIndexOf("\r\n--") - start);
      return ScriptedAnswer{.status = 204};
    });
    server.handle("GET /store/" + id.toUtf8(), [this, id](const ScriptedRequest& request) {
      transfers.append("down " + id);
      if (auto& answers = next_[id]; !answers.isEmpty()) return answers.takeFirst();
      if (!files.contains(id)) return ScriptedAnswer{.status = 404};
      const QByteArray& content = files[id];
      const QByteArray digest = QCryptographicHash::hash(content, QCryptographicHash::Md5).toHex();
      ScriptedAnswer answer{.body = content,
                            .headers = {{"ETag", '"' + digest + (hasPlainDigests ? "\"" : "-2\"")}}};
      if (request.headers.value("range") == "bytes=0-0") {
        answer.status = 206;
        answer.headers.append({"Content-Range", "bytes 0-0/" + QByteArray::number(content.size())});
        answer.body = content.left(1);
      }
      return answer;
    });
  }

  QHash<QString, QList<ScriptedAnswer>> next_;
};
