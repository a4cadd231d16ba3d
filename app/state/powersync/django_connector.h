#pragma once

#include <functional>

#include "app/state/powersync/api_client.h"
#include "core/waiting/back_off.h"
#include "sync/database.h"

/// A write that the back end refused for good.
struct DroppedWrite {
  QueuedWrite write;
  ApiException reason;
};

/// Sends the writes of one transaction in order. One that is refused for good is reported, dropped and
/// returned; any other failure ends the call.
Task<QList<DroppedWrite>> uploadCrudOps(std::shared_ptr<ApiClient> api, QList<QueuedWrite> writes,
                                        Cancellation cancellation = {});

/// What the account's database needs of the back end: credentials for the sync, and a place for its writes.
class DjangoConnector : public SyncConnector {
 public:
  using Credentials = std::function<Task<SyncCredentials>()>;
  using Refused = std::function<void(const QString& token)>;

  /// Syncs the database of `ownerId` only: while anybody else is signed in, nothing goes down or up.
  DjangoConnector(std::shared_ptr<ApiClient> api, Credentials credentials, QString ownerId,
                  Clock& clock = SystemClock::instance(), Refused refused = {})
      : api_(std::move(api)),
        credentials_(std::move(credentials)),
        ownerId_(std::move(ownerId)),
        clock_(clock),
        refused_(std::move(refused)) {}

  Task<SyncCredentials> fetchCredentials() override;
  void tokenRefused(const QString& token) override {
    if (refused_) refused_(token);
  }
  /// After a failure it waits before it throws: not the first time, then 2 s, doubling up to a minute. No
  /// wait outlasts the return of the network: what is written here later than elsewhere would win over it.
  Task<> uploadData(Database& database, Cancellation cancellation) override;

 private:
  std::shared_ptr<ApiClient> api_;
  Credentials credentials_;
  QString ownerId_;
  Clock& clock_;
  Refused refused_;
  BackOff backOff_{std::chrono::seconds(2), std::chrono::seconds(60)};
  bool hasFailed_ = false;  ///< Since the last success.
};
