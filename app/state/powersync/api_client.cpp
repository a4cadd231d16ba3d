/*
 * Sends row writes and account calls to the back end as JSON over HTTP. Each call goes through
 * `send`, which gives up after 60 seconds without progress, and its answer through
 * `refuseFailure`, which throws for a status of 400 or more. Only a deletion lets one such status
 * pass.
 */
#include "app/state/powersync/api_client.h"

#include "core/http/moving_request.h"

namespace {
constexpr std::chrono::seconds kSilence{60};
const QString kRows = QStringLiteral("/api/upload_data/");

void refuseFailure(const HttpResponse& answer, const QString& operation) {
  if (answer.status >= 400) throw ApiException(operation, answer.status, QString::fromUtf8(answer.body));
}

// Logs why there is no token and throws the same error on, so that the request fails with its real
// cause.
Task<QString> accessToken(HttpClient::TokenSource token) {
  try {
    co_return co_await token();
  } catch (const std::exception& error) {
    AppLogger::error("Error getting credentials", error);
    throw;
  }
}
}  // namespace

// `http_` takes the parameter and not `clock_`, which is declared after it and isn't bound yet.
ApiClient::ApiClient(QUrl base, HttpClient::TokenSource token, Clock& clock)
    : http_(
          std::move(base), [token = std::move(token)] { return accessToken(token); }, clock),
      clock_(clock) {}

Task<HttpResponse> ApiClient::send(QByteArray method, QString address, QByteArray body,
                                   Cancellation cancellation) {
  return sendWhileItMoves(http_,
                          {.method = method, .address = address, .body = body, .cancellation = cancellation},
                          kSilence, clock_);
}

Task<> ApiClient::upsert(RowWrite row, Cancellation cancellation) {
  refuseFailure(co_await send("PUT", kRows, toJsonText(row.toJson()), cancellation), "Upsert");
}

Task<> ApiClient::update(RowWrite row, Cancellation cancellation) {
  refuseFailure(co_await send("PATCH", kRows, toJsonText(row.toJson()), cancellation), "Update");
}

Task<> ApiClient::remove(RowWrite row, Cancellation cancellation) {
  const HttpResponse answer = co_await send("DELETE", kRows, toJsonText(row.toJson()), cancellation);
  // A deletion may be sent again when its first answer got lost; the 404 then means that it is
  // done.
  if (answer.status != 404) refuseFailure(answer, "Delete");
}

Task<> ApiClient::provisionAccount(QString displayName, QString email, Cancellation cancellation) {
  const ProvisionAccount profile{displayName, email};
  refuseFailure(co_await send("POST", "/api/provision-account/", toJsonText(profile.toJson()), cancellation),
                "provisionAccount");
}

Task<> ApiClient::deleteAccount() {
  refuseFailure(co_await send("POST", "/api/delete-account/", {}, {}), "deleteAccount");
}
