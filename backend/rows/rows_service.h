#pragma once

#include <atomic>
#include <thread>

#include "backend/rows/account_rows.h"
#include "backend/server/service.h"

/// Takes the clients' writes, tells them what changed, and makes new accounts. What is deleted for good takes
/// its files along.
///
/// Where the back end takes seeds, POST /seed/rows writes many of the caller's rows at once:
///   [["folders", "one", {"title": "One"}], ["folders", "gone", null]]
class RowsService : public BackendService {
 public:
  RowsService(BackendContext& context, std::shared_ptr<AccountRows> rows)
      : context_(context), rows_(std::move(rows)) {}
  ~RowsService() override { stop(); }
  void addRoutes(httplib::Server& server) override;
  void forgetUser(const QString& userId) override { rows_->forget(userId); }
  void prepareStop() override;
  void stop() override;

 private:
  using Write = void (AccountRows::*)(const QString&, const RowKey&, const Json&);
  /// Answers a refusal with its status.
  static void answer(httplib::Response& response, const std::function<void()>& change);
  void write(const httplib::Request& request, httplib::Response& response, Write write);
  /// Every account begins with the contact of its user.
  void provideOwnContact(const Caller& caller);
  /// False when the program ends.
  bool deleteNextFile();

  BackendContext& context_;
  std::shared_ptr<AccountRows> rows_;
  std::atomic<bool> stopping_ = false;
  std::thread fileDeletion_;
};
