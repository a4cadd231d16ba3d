#pragma once

#include "app/state/holders/account_holders.h"
#include "app/state/holders/root_route.h"
#include "app/state/sign_in/login_cubit.h"
#include "app/state/version_check/version_check_cubit.h"

/// The state holders that live as long as the window, and through `account` those of the open account. Views
/// get this one object and take from it what they show.
class WindowHolders : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the program's start")
#define X(Holder, name) Q_PROPERTY(Holder* name READ name CONSTANT)
  ORVO_WINDOW_HOLDERS(X)
#undef X
  Q_PROPERTY(LoginCubit* login READ login CONSTANT)
  Q_PROPERTY(VersionCheckCubit* versionCheck READ versionCheck CONSTANT)
  /// Null while no account is open. Another account has another object.
  Q_PROPERTY(AccountHolders* account READ account NOTIFY accountChanged)
  Q_PROPERTY(RootRoutes::Value route READ route NOTIFY routeChanged)

 public:
  /// Takes what the user chose earlier from the preferences.
  WindowHolders(std::shared_ptr<PowerSyncCubit> session, AuthSession& auth, Preferences& preferences);
  ~WindowHolders() override;

#define X(Holder, name) \
  Holder* name() const { return window_.name.get(); }
  ORVO_WINDOW_HOLDERS(X)
#undef X
  std::shared_ptr<PowerSyncCubit> sharedSession() const { return window_.session; }
  LoginCubit* login() const { return login_.get(); }
  VersionCheckCubit* versionCheck() const { return versionCheck_.get(); }
  AccountHolders* account() const { return account_.get(); }
  /// account() for a view that ends with the account: a binding with this keeps the holders that it began
  /// with.
  Q_INVOKABLE AccountHolders* openAccount() const { return account_.get(); }
  RootRoute route() const { return route_; }

  /// Before the program ends: lets a logout or a deletion that runs finish, then ends the session.
  Task<> shutDown();

 Q_SIGNALS:
  void accountChanged();
  void routeChanged();

 private:
  void followSession();

  AuthSession& auth_;
  Preferences& preferences_;
  const AccountHolders::Window window_;
  const std::shared_ptr<LoginCubit> login_;
  const std::shared_ptr<VersionCheckCubit> versionCheck_;
  std::shared_ptr<Database> database_;  ///< Whose holders `account_` are.
  std::unique_ptr<AccountHolders> account_;
  RootRoute route_ = RootRoute::Loading;
};
