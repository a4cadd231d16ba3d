/*
 * Puts a question to a user whose session has expired, and repeats it until the matter is settled.
 * Changes of expiry, connection or login state lead to present(), which either cancels the open
 * question or starts the one loop that asks. The loop reads the state anew each round, so a
 * cancelled question comes back with fitting choices or not at all.
 */
#include "app/views/shell/listeners/session_expired_listener.h"

#include "ui_kit/views/dialogs/ui_helpers.h"
#include "ui_kit/views/overlay/create_view.h"

SessionExpiredListener::SessionExpiredListener(AuthSession& auth, ConnectivityService& connectivity,
                                               std::shared_ptr<PowerSyncCubit> session, LoginCubit* login,
                                               std::function<Task<>()> logOut)
    : auth_(auth),
      connectivity_(connectivity),
      session_(std::move(session)),
      login_(login),
      logOut_(std::move(logOut)) {
  expiry_ = auth_.onExpiredChange([this](bool) { present(); });
  connection_ = connectivity_.onConnectivityChange([this](bool online) {
    if (online) worksOffline_ = false;
    question_.cancel();  // It offers the wrong choices now.
    present();
  });
  connect(session_.get(), &CubitBase::stateChanged, this, &SessionExpiredListener::present);
  present();
}

bool SessionExpiredListener::mustAsk() const {
  return auth_.isExpired() && session_->isLoggedIn() && !worksOffline_;
}

// The flag stays set for the whole loop, sign-in and logout included, so further signals don't
// open a second question.
void SessionExpiredListener::present() {
  if (!mustAsk())
    question_.cancel();  // For example, a logout that was under way has ended.
  else if (!std::exchange(isAsking_, true))
    launch(askUntilSettled(this), "Asking to sign in again");
}

// Static with a weak pointer, because the listener can go while the loop waits. After a wait, self
// is checked before its members are used again.
Task<> SessionExpiredListener::askUntilSettled(QPointer<SessionExpiredListener> self) {
  QString error;
  while (self->mustAsk()) {
    // A fresh source keeps an earlier cancel from closing the new question. Its token later tells
    // a cancelled question from one that could not be shown.
    self->question_ = {};
    const Cancellation question = self->question_.token();
    const auto choice = co_await self->ask(std::exchange(error, {}));
    if (!self) co_return;
    if (!choice && !question.isCancelled()) break;  // There is no window to ask in.
    // The connection may have returned while the question was open. Then the answer doesn't count,
    // and the loop asks again.
    if (choice == Choice::WorkOffline) self->worksOffline_ = !self->connectivity_.isConnected();
    if (choice == Choice::LogOut) co_await launch(self->logOut_(), "Logging out");
    if (choice == Choice::SignIn) {
      // Started before the wait is shown, since showWait returns at once unless the browser is
      // already being waited for.
      auto signingIn = signIn(self->auth_, self->session_->getUserId());
      launch(showWait(self->login_), "The wait for the browser");
      error = co_await signingIn;
    }
    if (!self) co_return;
  }
  self->isAsking_ = false;
}

Task<std::optional<SessionExpiredListener::Choice>> SessionExpiredListener::ask(QString error) {
  const bool online = connectivity_.isConnected();
  const QString offlineText = QStringLiteral(
      "You're offline, so you can't sign in right now. Your work is saved on this computer, and you can keep "
      "working until you're back online.");
  const QString onlineText = QStringLiteral(
      "Sign in again to keep syncing. Your work is saved on this computer and uploads once you sign in.");
  const QString title = auth_.wasForgotten() ? QStringLiteral("This computer hasn't kept your sign-in")
                                             : QStringLiteral("Your sign-in has expired");
  // Being offline hides a sign-in error, as signing in isn't on offer then.
  return UIHelpers::showConfirmActions<Choice>(
      title,
      !online           ? offlineText
      : error.isEmpty() ? onlineText
                        : error,
      {{.label = QStringLiteral("Log Out"), .value = Choice::LogOut},
       {.label = online ? QStringLiteral("Sign in") : QStringLiteral("Work offline"),
        .value = online ? Choice::SignIn : Choice::WorkOffline,
        .isPrimary = true}},
      false, question_.token());
}

Task<> SessionExpiredListener::showWait(LoginCubit* login) {
  if (login->isWaitingForBrowser())
    co_await UIHelpers::showAdaptiveModal(viewFile("ShellViews", "BrowserWaitModal"),
                                          {{"login", QVariant::fromValue(login)}}, 420, false);
}

Task<QString> SessionExpiredListener::signIn(AuthSession& auth, std::optional<QString> userId) {
  try {
    if (userId && co_await auth.reauthenticate(*userId, LoginCubit::authParameters(false)))
      co_return QString();
    co_return QStringLiteral(
        "That was a different account. Sign in with the account you used before, or log out to switch.");
  } catch (const std::exception& error) {
    // A cancelled sign-in gives no error text, so the question returns with its usual words.
    if (isAuthCancellation(error)) co_return QString();
    AppLogger::warning(QStringLiteral("Re-authentication failed"), error);
    reportAuthFailure(QStringLiteral("reauthenticate"), error);
  }
  co_return loginErrorMessage(LoginError::Generic);
}
