#pragma once

#include <QtQml/qqmlregistration.h>

#include "app/services/online/auth_session.h"
#include "app/state/powersync/power_sync_cubit.h"
#include "app/state/sign_in/login_error.h"

struct LoginState {
  /// Of the last attempt.
  std::optional<LoginError> error;
  bool isSigningIn = false;
  /// The running attempt makes a new account.
  bool isSigningUp = false;
  bool isDiscarding = false;
  std::optional<WaitingSignIn> waiting;

  bool operator==(const LoginState&) const = default;
};

/// What a person can do before their account is open: sign in or up through the browser, give up uploads
/// whose files are lost, and try again or leave when the account can't be opened.
class LoginCubit : public Cubit<LoginState> {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the program's root")
  /// What to tell the user now. Empty when there is nothing.
  Q_PROPERTY(QString message READ message NOTIFY stateChanged)
  Q_PROPERTY(bool hasMissingUpload READ hasMissingUpload NOTIFY stateChanged)
  Q_PROPERTY(bool isSigningIn READ isSigningIn NOTIFY stateChanged)
  Q_PROPERTY(bool isSigningUp READ isSigningUp NOTIFY stateChanged)
  Q_PROPERTY(bool isDiscarding READ isDiscarding NOTIFY stateChanged)
  Q_PROPERTY(bool isWaitingForBrowser READ isWaitingForBrowser NOTIFY stateChanged)
  /// Why the sign-in that waits can't go its usual way, and what to do then. Empty when it can.
  Q_PROPERTY(QString browserProblem READ browserProblem NOTIFY stateChanged)

 public:
  LoginCubit(AuthSession& auth, Preferences& preferences, std::shared_ptr<PowerSyncCubit> session);

  /// What the identity provider is told beside the standard parameters.
  static AuthSession::Parameters authParameters(bool signUp);

  Task<> login(bool signUp);
  Q_INVOKABLE void signIn() { launch(login(false), "Signing in"); }
  Q_INVOKABLE void signUp() { launch(login(true), "Creating an account"); }
  /// Ends the wait for the browser.
  Q_INVOKABLE void cancel() { auth_.cancelLogin(); }
  /// The address of the page that the browser should show, for the user to open it by hand.
  Q_INVOKABLE void copyAddress() const;
  Q_INVOKABLE void discardMissingUploads();
  Q_INVOKABLE void openAccountAgain() { launch(session_->init(), "Opening the account again"); }
  /// What is on this computer stays for the next sign-in.
  Q_INVOKABLE void signOut() { launch(leaveAccount(), "Signing out"); }

  QString message() const;
  bool hasMissingUpload() const { return session_->state().localDataIssue == LocalDataIssue::MissingUpload; }
  bool isSigningIn() const { return state().isSigningIn; }
  bool isSigningUp() const { return state().isSigningUp; }
  bool isDiscarding() const { return state().isDiscarding; }
  bool isWaitingForBrowser() const { return state().waiting.has_value(); }
  QString browserProblem() const;

 private:
  Task<> tryToLogin(bool signUp);
  /// Tells what goes wrong, where it is worth it.
  static LoginError report(const std::exception& failure, bool signUp);
  Task<> discard();
  Task<> leaveAccount();

  AuthSession& auth_;
  Preferences& preferences_;
  std::shared_ptr<PowerSyncCubit> session_;
  Subscription waiting_;
};
