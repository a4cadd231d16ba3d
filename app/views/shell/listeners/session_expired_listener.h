#pragma once

#include "app/services/online/auth_session.h"
#include "app/services/online/connectivity_service.h"
#include "app/state/sign_in/login_cubit.h"

/// Asks the user what to do when the identity provider no longer accepts the session: sign in again, log out,
/// or go on offline. The question follows the connection.
class SessionExpiredListener : public QObject {
  Q_OBJECT

 public:
  /// `login` knows how the wait for the browser goes. `logOut` asks on its own what to keep.
  SessionExpiredListener(AuthSession& auth, ConnectivityService& connectivity,
                         std::shared_ptr<PowerSyncCubit> session, LoginCubit* login,
                         std::function<Task<>()> logOut);

 private:
  enum class Choice { SignIn, LogOut, WorkOffline };

  void present();
  static Task<> askUntilSettled(QPointer<SessionExpiredListener> self);
  bool mustAsk() const;
  Task<std::optional<Choice>> ask(QString error);
  /// What went wrong, in the user's words. Empty when nothing did.
  static Task<QString> signIn(AuthSession& auth, std::optional<QString> userId);
  /// Lets the user leave the browser's page, or open it by hand.
  static Task<> showWait(LoginCubit* login);

  AuthSession& auth_;
  ConnectivityService& connectivity_;
  std::shared_ptr<PowerSyncCubit> session_;
  LoginCubit* login_;
  std::function<Task<>()> logOut_;
  bool isAsking_ = false;
  bool worksOffline_ = false;
  CancellationSource question_;
  Subscription expiry_;
  Subscription connection_;
};
