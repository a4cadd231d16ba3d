/*
 * Keeps the shown account in step with the session and runs logout and deletion through one shared
 * flight. A session change either empties the state or starts a load, which shows the stored
 * profile, asks for the credentials, looks up the contact and then watches it. Each load holds a
 * generation that signing out or closing makes stale, so a late answer changes nothing.
 */
#include "app/state/account/account_cubit.h"

#include "app/services/config/app_config.h"
#include "app/services/storage/account_storage.h"
#include "core/reports/logger.h"
#include "core/waiting/failure.h"

namespace {

const QString profileKey = QStringLiteral("account_profile");

Json json(const std::optional<QString>& text) { return text ? Json(*text) : Json(); }

}  // namespace

AccountCubit::AccountCubit(std::shared_ptr<PowerSyncCubit> session, AuthSession& auth,
                           Preferences& preferences, OwnContact ownContact)
    : session_(std::move(session)),
      auth_(auth),
      preferences_(preferences),
      ownContact_(std::move(ownContact)) {
  sessionChanges_ = connect(session_.get(), &CubitBase::stateChanged, this, &AccountCubit::followSession);
  // Later: a task of this object needs its shared pointer, which exists once the constructor has ended.
  QMetaObject::invokeMethod(this, &AccountCubit::followSession, Qt::QueuedConnection);
}

void AccountCubit::followSession() {
  // The queued first call may arrive after close().
  if (isClosed()) return;
  if (!session_->isLoggedIn()) {
    // Loads and watches are stopped before the state is emptied, so none of them can fill it
    // again.
    loads_.invalidate();
    contactWatch_.cancel();
    avatarWatch_.cancel();
    publish({});
  } else if (session_->status() == PowerSyncStatus::Connected ||
             session_->status() == PowerSyncStatus::Offline) {
    // In its other statuses a logged-in session starts nothing here; its next change calls this
    // method again.
    launch(loadAccountData(), "AccountCubit");
  }
}

// Changes status and message alone, so a name or address already shown stays. Without a message
// the page has the Error status and an empty text.
void AccountCubit::showError(std::optional<QString> message) {
  update([&message](AccountState& state) {
    state.status = AccountStatus::Error;
    state.errorMessage = message;
  });
}

Task<> AccountCubit::loadAccountData() {
  const auto self = alive(this);
  // A second call returns at once and does not wait for the first, so its end does not mean that
  // the data is there.
  if (status() == AccountStatus::Loading) co_return;
  const auto load = loads_.next();
  update([](AccountState& state) { state.status = AccountStatus::Loading; });
  const auto userId = session_->getUserId();
  if (!userId) co_return showError(QStringLiteral("User ID not found"));
  // The session may take its time: to renew itself, or until the user has unlocked the secret store.
  if (const auto known = storedProfile(*userId); known && !state().displayName)
    update([&known](AccountState& state) {
      state.displayName = known->name ? known->name : known->email;
      state.email = known->email;
    });
  std::exception_ptr failure;
  try {
    const Profile known = co_await profile(*userId);
    if (!load.isCurrent()) co_return;  // Signed out meanwhile: the old account must not come back.
    if (!known.email || known.email->isEmpty())
      co_return showError(QStringLiteral("No email address available"));
    // Must be set before show(), which falls back on it when there is no contact. A profile
    // without a name gives the address.
    fallbackName_ = known.name.value_or(*known.email);
    std::optional<Contact> contact;
    if (ownContact_.getByEmail) contact = co_await ownContact_.getByEmail(*known.email, *userId);
    if (!load.isCurrent()) co_return;
    // The old error message is cleared here because show() leaves it alone.
    update([&known](AccountState& state) {
      state.email = known.email;
      state.errorMessage.reset();
    });
    show(contact);
    watchContact(*known.email, *userId);
  } catch (...) {
    failure = std::current_exception();
  }
  // The failure of a stale load is dropped, neither logged nor shown.
  if (!failure || !load.isCurrent()) co_return;
  try {
    std::rethrow_exception(failure);
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("Error loading account data"), error);
    // An expired session is logged and shown as an error, but not reported as an authentication
    // failure.
    if (!dynamic_cast<const SessionExpired*>(&error))
      reportAuthFailure(QStringLiteral("account-load"), error);
  }
  showError({});
}

// Asks for the credentials first and falls back on the stored copy if that throws, so the user is
// still shown while offline. The original failure gets out only when nothing is stored for this
// user.
Task<AccountCubit::Profile> AccountCubit::profile(QString userId) {
  std::exception_ptr failure;
  try {
    const UserProfile profile = (co_await auth_.credentials()).userProfile;
    // Nothing is kept for somebody who signed out meanwhile.
    if (session_->getUserId() == userId)
      preferences_.setText(profileKey, QString::fromUtf8(toJsonText({{"sub", profile.sub()},
                                                                     {"email", json(profile.email())},
                                                                     {"name", json(profile.name())}})));
    co_return Profile{profile.sub(), profile.name(), profile.email()};
  } catch (...) {
    failure = std::current_exception();
  }
  if (const auto stored = storedProfile(userId)) co_return *stored;
  std::rethrow_exception(failure);
}

std::optional<AccountCubit::Profile> AccountCubit::storedProfile(const QString& userId) const {
  try {
    const Json stored = parseJson(preferences_.text(profileKey).value_or(QString()).toUtf8());
    // The stored id has to match, or a profile left by another account would be shown.
    if (optionalString(stored, "sub") == userId)
      return Profile{userId, optionalString(stored, "name"), optionalString(stored, "email")};
  } catch (const std::exception&) {
    // Nothing usable is stored.
  }
  return std::nullopt;
}

void AccountCubit::watchContact(const QString& email, const QString& userId) {
  // A reload comes through here again, so the former watches end before new ones start. Their
  // callbacks hold a bare this, which is why close() cancels them too.
  contactWatch_.cancel();
  avatarWatch_.cancel();
  if (ownContact_.watchByEmail)
    contactWatch_ = ownContact_.watchByEmail(email, userId, [this](const auto& contact) { show(contact); });
  if (ownContact_.watchAvatars)
    avatarWatch_ = ownContact_.watchAvatars([this] {
      // The contact is the same, but showing it again looks up the path of its picture anew.
      if (status() == AccountStatus::Success && state().contact) show(state().contact);
    });
}

void AccountCubit::show(const std::optional<Contact>& contact) {
  // Loading passes because a load ends here. In Initial and Error a late call from a watch is
  // ignored, so it cannot turn a signed-out or failed page into Success.
  if (status() != AccountStatus::Success && status() != AccountStatus::Loading) return;
  update([&](AccountState& state) {
    state.status = AccountStatus::Success;
    state.displayName = contact ? contact->displayName() : fallbackName_;
    state.avatarPath = avatarOf(contact);
    state.contact = contact;
  });
}

std::optional<QString> AccountCubit::avatarOf(const std::optional<Contact>& contact) const {
  const QString file = contact ? contact->avatarFileId.value_or(QString()) : QString();
  return file.isEmpty() || !ownContact_.avatarPath ? std::nullopt : ownContact_.avatarPath(file);
}

Task<> AccountCubit::logout(Logout options) { return run(Action::Logout, &AccountCubit::logoutNow, options); }
Task<> AccountCubit::deleteAccount() { return run(Action::Deletion, &AccountCubit::deleteNow, {}); }

// The first caller sets the action and clears it at the end; a second call for the same action
// joins the flight. A different one throws: logout() during a deletion gets std::logic_error.
Task<> AccountCubit::run(Action action, Task<> (AccountCubit::*start)(Logout), Logout options) {
  const auto self = alive(this);
  if (action_ && *action_ != action) throw std::logic_error("An account operation is already in progress.");
  const bool isFirst = !action_;
  if (isFirst) {
    action_ = action;
    Q_EMIT busyChanged();
  }
  // The failure is caught and rethrown only after action_ is reset, or the account would stay busy
  // after a failed attempt.
  const auto failure =
      co_await failureOf(flight_.run([self, start, options] { return (self.get()->*start)(options); }));
  if (isFirst) {
    action_.reset();
    Q_EMIT busyChanged();
  }
  if (failure) std::rethrow_exception(failure);
}

Task<> AccountCubit::logoutNow(Logout options) {
  const auto self = alive(this);
  bool isComplete = true;
  try {
    co_await session_->signOut(
        {.discardUnsynced = options.discardUnsynced, .keepLocalData = options.keepLocalData});
  } catch (const LocalFilesLeft&) {
    isComplete = false;  // Signed out all the same.
  }
  // Reached also when local files were left, which the caller learns only afterwards. Any other
  // exception from signOut() skips this, and the credentials stay.
  co_await clearCredentials();
  if (!isComplete) throw LocalFilesLeft();
}

// The flag separates two kinds of failure. If the back end refuses, it is still false, and the
// credentials stay for another attempt. If the wipe fails later, it is true: the credentials go
// and the failure is still passed on.
Task<> AccountCubit::deleteNow(Logout) {
  const auto self = alive(this);
  bool isDeleted = false;
  const auto failure =
      co_await failureOf(session_->signOut({.beforeWipe = [&] { return deleteAtBackEnd(isDeleted); }}));
  // From here on there is no account to go back to.
  if (isDeleted) co_await clearCredentials();
  if (failure) std::rethrow_exception(failure);
}

Task<> AccountCubit::deleteAtBackEnd(bool& isDeleted) {
  const auto userId = session_->getUserId();
  const auto api =
      std::make_shared<ApiClient>(AppConfig::djangoUrl(), [&auth = auth_] { return auth.accessToken(); });
  co_await api->deleteAccount();
  // Set before the marking below, so that deleteNow() clears the credentials even if the marking
  // throws.
  isDeleted = true;
  // At once: should the program end before the wipe does, the next start removes the rest.
  if (userId) co_await markAccountForRemoval(*userId);
}

// Failures end as warnings, so they neither stop a logout nor hide the failure that deleteNow() is
// about to rethrow.
Task<> AccountCubit::clearCredentials() {
  try {
    if (!co_await auth_.clearCredentials())
      AppLogger::warning(QStringLiteral("Credentials manager reported logout was incomplete"));
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("Failed to clear local credentials during logout"), error);
  }
}

Task<> AccountCubit::closeWhenIdle() {
  const auto self = alive(this);
  // Waits for a running logout or deletion, which close() by itself does not do.
  co_await flight_.settled();
  close();
}

void AccountCubit::close() {
  loads_.invalidate();
  disconnect(sessionChanges_);
  contactWatch_.cancel();
  avatarWatch_.cancel();
  CubitBase::close();
}
