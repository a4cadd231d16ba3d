/*
 * Leads a person through the browser sign-in to an open account, and turns what goes wrong into a
 * message. login guards the attempt and keeps its outcome in the state, while tryToLogin does the
 * steps: get credentials, remember the user, connect the session. The sign-in waiting at the
 * browser arrives separately, through a subscription. Since message also depends on the session's
 * state, changes there are passed on as changes of this cubit.
 */
#include "app/state/sign_in/login_cubit.h"

#include <QClipboard>
#include <QGuiApplication>

#include "core/waiting/failure.h"
#include "ui_kit/views/dialogs/ui_helpers.h"

LoginCubit::LoginCubit(AuthSession& auth, Preferences& preferences, std::shared_ptr<PowerSyncCubit> session)
    : auth_(auth), preferences_(preferences), session_(std::move(session)) {
  // The damage that it speaks of is in the session's state.
  connect(session_.get(), &CubitBase::stateChanged, this, &CubitBase::stateChanged);
  waiting_ = auth_.waitingLogin().listen([this](const std::optional<WaitingSignIn>& login) {
    update([&](LoginState& next) { next.waiting = login; });
  });
}

AuthSession::Parameters LoginCubit::authParameters(bool signUp) {
  // The prompt makes the provider ask for a sign-in even if the browser still has a session, so
  // another account can be chosen.
  AuthSession::Parameters parameters = {{"prompt", "login"}, {"access_type", "offline"}};
  if (signUp) parameters << qMakePair(QStringLiteral("screen_hint"), QStringLiteral("signup"));
  return parameters;
}

Task<> LoginCubit::login(bool signUp) {
  auto self = alive(this);
  // A second click during an attempt does nothing. This holds because isSigningIn is set before
  // the first wait.
  if (state().isSigningIn) co_return;
  update([&](LoginState& next) {
    next.error.reset();
    next.isSigningIn = true;
    next.isSigningUp = signUp;
  });
  std::optional<LoginError> error;
  try {
    co_await tryToLogin(signUp);
  } catch (const std::exception& failure) {
    // A cancelled sign-in leaves the error empty, so the user sees no message and nothing is
    // reported.
    if (!isAuthCancellation(failure)) error = report(failure, signUp);
  }
  // The error and both flags change in one update, so nobody sees a finished attempt without its
  // outcome.
  update([&](LoginState& next) {
    next.error = error;
    next.isSigningIn = next.isSigningUp = false;
  });
}

Task<> LoginCubit::tryToLogin(bool signUp) {
  auto self = alive(this);
  const Credentials credentials = co_await auth_.login(authParameters(signUp));
  const QString user = credentials.userProfile.sub();
  preferences_.setText(QStringLiteral("id"), user);
  CrashReporter::instance().setUser(user);
  if (isClosed()) co_return;
  // The session can end up offline without throwing. The failure made for that case reaches login,
  // where its kind is classified as Network.
  co_await session_->connect();
  // An account that was never set up here isn't tried again by itself: the user has to hear of it.
  if (!session_->isLoggedIn() && session_->status() == PowerSyncStatus::Offline)
    throw HttpFailure(HttpFailure::Unreachable, session_->errorMessage());
  // Counted only after connecting, and only if the account did open.
  if (session_->isLoggedIn()) auth_.countLogin(user);
}

LoginError LoginCubit::report(const std::exception& failure, bool signUp) {
  const LoginError error = classifyLoginError(failure);
  using enum LoginError;
  // These three concern the state of the person's account, so they are shown but not reported.
  if (error == EmailNotUnlocked || error == EmailBlocked || error == EmailUnverified) return error;
  reportAuthFailure(signUp ? QStringLiteral("signup") : QStringLiteral("login"), failure,
                    loginErrorName(error),
                    error == Network || error == TimedOut ? ReportLevel::Warning : ReportLevel::Error);
  return error;
}

QString LoginCubit::browserProblem() const {
  const auto& waiting = state().waiting;
  // Checked before the browser: if both went wrong, opening the page by hand may still not lead
  // back here, and the user should know.
  if (waiting && !waiting->linksLeadBack)
    return QStringLiteral(
        "This computer couldn't be set up to open the links of Tambrel Studio, so your browser may not lead "
        "back here. To try anyway, copy the address of the sign-in page and open it there.");
  if (waiting && !waiting->browserOpened)
    return QStringLiteral(
        "Your browser didn't open. Copy the address of the sign-in page and open it there.");
  return {};
}

void LoginCubit::copyAddress() const {
  if (const auto& waiting = state().waiting)
    QGuiApplication::clipboard()->setText(waiting->address.toString(QUrl::FullyEncoded));
}

void LoginCubit::discardMissingUploads() { launch(discard(), "Discarding a lost upload"); }

Task<> LoginCubit::discard() {
  auto self = alive(this);
  const bool isSure = co_await UIHelpers::showConfirmBottomSheet(
      {.title = QStringLiteral("Discard pending upload?"),
       .description =
           QStringLiteral("The edits in the missing file were never uploaded and cannot be recovered on "
                          "this computer. Everything already in the cloud stays available."),
       .actionText = QStringLiteral("Discard upload"),
       .isDestructive = true});
  // The cubit may have been closed while the question was on the screen.
  if (!isSure || isClosed()) co_return;
  update([](LoginState& next) { next.isDiscarding = true; });
  // The failure is held back so that isDiscarding is cleared either way, then thrown on to whoever
  // runs the task.
  const auto failure = co_await failureOf(session_->discardMissingUploads());
  update([](LoginState& next) { next.isDiscarding = false; });
  if (failure) std::rethrow_exception(failure);
}

Task<> LoginCubit::leaveAccount() {
  auto self = alive(this);
  try {
    // The session goes first. If that throws, the credentials haven't been cleared and the user
    // can try again.
    co_await session_->signOut({.keepLocalData = true});
    co_await auth_.clearCredentials();
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("Logging out failed"), error);
    UIHelpers::showErrorSnackBar(QStringLiteral("Failed to log out. Please try again."));
  }
}

QString LoginCubit::message() const {
  // A missing upload takes precedence over the error of the last sign-in.
  if (hasMissingUpload())
    return QStringLiteral(
        "A pending upload is missing its local file. Your remaining files have been kept. Restore the "
        "missing file from a backup and restart the app, or discard the pending upload to continue without "
        "it.");
  return state().error ? loginErrorMessage(*state().error) : QString();
}
