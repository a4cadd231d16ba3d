#pragma once

#include "app/state/powersync/power_sync_cubit.h"

/// The account that is open, for a holder that shows what is in it.
class OpenAccount {
 public:
  explicit OpenAccount(std::shared_ptr<PowerSyncCubit> session) : session_(std::move(session)) {}
  ~OpenAccount() { leave(); }
  Q_DISABLE_COPY_MOVE(OpenAccount)

  /// Calls `changed` whenever another account is open, or none is any more. Now too, if one is.
  void follow(std::function<void()> changed) {
    changes_ = QObject::connect(session_.get(), &CubitBase::stateChanged, [this, changed] { look(changed); });
    look(changed);
  }
  void leave() { QObject::disconnect(changes_); }

  const PowerSyncCubit& session() const { return *session_; }
  /// Null while none is open.
  const std::shared_ptr<Database>& database() const { return database_; }
  const QString& ownerId() const { return ownerId_; }
  /// The open database. Throws while there is none.
  const std::shared_ptr<Database>& require() const {
    if (!database_) throw std::runtime_error("User not authenticated");
    return database_;
  }

 private:
  void look(const std::function<void()>& changed) {
    const auto userId = session_->getUserId();
    const auto database = session_->isLoggedIn() && userId ? session_->state().db : nullptr;
    if (database == database_) return;
    database_ = database;
    ownerId_ = userId.value_or(QString());
    changed();
  }

  std::shared_ptr<PowerSyncCubit> session_;
  QMetaObject::Connection changes_;
  std::shared_ptr<Database> database_;
  QString ownerId_;
};
