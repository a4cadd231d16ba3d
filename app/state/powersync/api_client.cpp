#include "app/state/powersync/api_client.h"

#include "core/debounce.h"

namespace {
constexpr std::chrono::seconds kSilence{60};
const QString kRows = QStringLiteral("/api/upload_data/");

void refuseFailure(const HttpResponse& answer, const QString& operation) {
  if (answer.status >= 400) throw ApiException(operation, answer.status, QString::fromUtf8(answer.body));
}
}  // namespace

Task<HttpResponse> ApiClient::send(QByteArray method, QString address, QByteArray body,
                                   Cancellation cancellation) {
  CancellationSource stop;
  const auto passedOn = cancellation.onCancel([&] { stop.cancel(cancellation.reason()); });
  bool isSilent = false;
  Debouncer silence(clock_, kSilence, [&] {
    isSilent = true;
    stop.cancel("no progress");
  });
  const auto progress = [&](qint64, qint64) { silence.call(); };
  silence.call();
  const HttpClient http = http_;
  try {
    co_return co_await http.send({.method = method,
                                  .address = address,
                                  .body = body,
                                  .limit = 0,
                                  .cancellation = stop.token(),
                                  .uploadProgress = progress,
                                  .downloadProgress = progress});
  } catch (const Cancelled&) {
    if (!isSilent) throw;
  }
  throw HttpFailure(HttpFailure::TimedOut, QString::fromLatin1(method) + " " + address + ": no progress");
}

Task<> ApiClient::upsert(Json row, Cancellation cancellation) {
  refuseFailure(co_await send("PUT", kRows, toJsonText(row), cancellation), "Upsert");
}

Task<> ApiClient::update(Json row, Cancellation cancellation) {
  refuseFailure(co_await send("PATCH", kRows, toJsonText(row), cancellation), "Update");
}

Task<> ApiClient::remove(Json row, Cancellation cancellation) {
  const HttpResponse answer = co_await send("DELETE", kRows, toJsonText(row), cancellation);
  if (answer.status != 404) refuseFailure(answer, "Delete");
}

Task<> ApiClient::provisionAccount(QString displayName, QString email) {
  Json profile = Json::object();
  if (!displayName.isEmpty()) profile["displayName"] = displayName;
  if (!email.isEmpty()) profile["email"] = email;
  refuseFailure(co_await send("POST", "/api/provision-account/", toJsonText(profile), {}),
                "provisionAccount");
}

Task<> ApiClient::deleteAccount() {
  refuseFailure(co_await send("POST", "/api/delete-account/", {}, {}), "deleteAccount");
}
