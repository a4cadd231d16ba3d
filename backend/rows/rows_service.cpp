#include "backend/rows/rows_service.h"

#include "core/wire/account_messages.h"

void RowsService::addRoutes(httplib::Server& server) {
  const char* uploads = "/api/upload_data/";
  server.Put(uploads,
             [this](const auto& request, auto& response) { write(request, response, &AccountRows::put); });
  server.Patch(uploads, [this](const auto& request, auto& response) {
    write(request, response, &AccountRows::patch);
  });
  server.Delete(uploads, [this](const auto& request, auto& response) { write(request, response, nullptr); });

  server.Post("/api/provision-account/", [this](const auto& request, auto& response) {
    const auto caller = context_.authorize(request, response);
    if (!caller) return;
    ProvisionAccount::fromJson(parseJson(QByteArray::fromStdString(request.body)));
    answerJson(response, "{}");  // an account begins with its first row
  });

  if (context_.takesSeeds)
    server.Post("/seed/rows", [this](const auto& request, auto& response) {
      const auto caller = context_.authorize(request, response);
      if (!caller) return;
      const Json rows = parseJson(QByteArray::fromStdString(request.body));
      answer(response, [&] { rows_->seed(caller->userId, rows); });
    });

  server.Post("/sync", [this](const auto& request, auto& response) {
    const auto caller = context_.authorize(request, response);
    if (!caller) return;
    const auto question = SyncRequest::fromJson(parseJson(QByteArray::fromStdString(request.body)));
    const SyncAnswer answer = rows_->answer(caller->userId, question, [this] { return stopping_.load(); });
    answerJson(response, toJsonText(answer.toJson()));
  });
}

void RowsService::prepareStop() {
  stopping_ = true;
  rows_->wake();
}

void RowsService::write(const httplib::Request& request, httplib::Response& response, Write write) {
  const auto caller = context_.authorize(request, response);
  if (!caller) return;
  const auto row = RowWrite::fromJson(parseJson(QByteArray::fromStdString(request.body)));
  answer(response, [&] {
    const RowKey key{row.table, row.id};
    if (write)
      ((*rows_).*write)(caller->userId, key, row.columns);
    else
      rows_->remove(caller->userId, key);
  });
}

void RowsService::answer(httplib::Response& response, const std::function<void()>& change) {
  try {
    change();
    answerJson(response, "{}");
  } catch (const RowRefused& refused) {
    answerError(response, refused.status, "refused", refused.what());
  }
}
