#pragma once

#include <memory>
#include <stdexcept>

#include "core/http/http_client.h"
#include "core/wire/account_messages.h"

/// The back end answered a call with a refusal.
struct ApiException : std::runtime_error {
  ApiException(const QString& operation, int status, const QString& body)
      : std::runtime_error(
            QStringLiteral("%1 failed: %2 %3").arg(operation).arg(status).arg(body).toStdString()),
        status(status),
        body(body) {}

  int status;
  QString body;
};

/// The REST API of the back end. A refusal is an ApiException; without any answer, what HttpClient throws.
/// A call ends once a minute passed without progress, so that a silent server stops nothing for good.
class ApiClient {
 public:
  ApiClient(QUrl base, HttpClient::TokenSource token, Clock& clock = SystemClock::instance());

  // ---- One row

  Task<> upsert(RowWrite row, Cancellation cancellation = {});
  Task<> update(RowWrite row, Cancellation cancellation = {});
  /// A row that is already gone is fine.
  Task<> remove(RowWrite row, Cancellation cancellation = {});

  // ---- The account

  Task<> provisionAccount(QString displayName, QString email, Cancellation cancellation = {});
  Task<> deleteAccount();

 private:
  Task<HttpResponse> send(QByteArray method, QString address, QByteArray body, Cancellation cancellation);

  HttpClient http_;
  Clock& clock_;
};
