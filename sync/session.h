#pragma once

#include "core/http/http_client.h"
#include "sync/store.h"

/// One stretch of being connected, from connect() to disconnect(): the back end's rows come down, and local
/// writes go up beside it. Lives on the thread that opened the database.
struct Database::Session : std::enable_shared_from_this<Database::Session> {
  Session(const std::shared_ptr<Database>& database, std::shared_ptr<SyncConnector> connector);

  /// Begins once the session before has ended.
  Task<> run(std::shared_ptr<Session> before);
  /// Breaks everything off and waits until nothing of it runs any more.
  Task<> end();
  void cancel();

 private:
  Task<> receive();
  /// Asks once. Returns whether more rows wait.
  Task<bool> receiveOnce(bool mayWait);
  Task<SyncCredentials> currentCredentials();
  Task<> send();
  /// Waits for a local write, then lets the connector send. False when nothing went up.
  Task<bool> sendOldest();
  Task<qint64> number(std::function<qint64(Reader&)> query);
  template <class Change>
  void tell(Change change) {
    if (!stop_.token().isCancelled()) status_->update(change);
  }

  const std::weak_ptr<Database> database_;
  const std::shared_ptr<Store> store_;
  const std::shared_ptr<SyncStatusHolder> status_;
  const std::shared_ptr<SyncConnector> connector_;
  const HttpClient http_;

  CancellationSource stop_;
  SharedResult<> ended_;
  std::optional<SyncCredentials> credentials_;
  /// Breaks off a question that waits for news, so that a better one can be asked.
  CancellationSource waiting_;
  WatchQuery queue_;
  SharedResult<> queueChanged_;
};
