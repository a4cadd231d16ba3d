#pragma once

#include <atomic>

#include "backend/rows/account_rows.h"
#include "backend/server/service.h"

/// Takes the clients' writes, tells them what changed, and makes new accounts.
class RowsService : public BackendService {
 public:
  RowsService(BackendContext& context, std::shared_ptr<AccountRows> rows)
      : context_(context), rows_(std::move(rows)) {}
  void addRoutes(httplib::Server& server) override;
  void forgetUser(const QString& userId) override { rows_->forget(userId); }
  void prepareStop() override;

 private:
  using Write = void (AccountRows::*)(const QString&, const RowKey&, const Json&);
  void write(const httplib::Request& request, httplib::Response& response, Write write);

  BackendContext& context_;
  std::shared_ptr<AccountRows> rows_;
  std::atomic<bool> stopping_ = false;
};
