/*
 * Keeps the credentials under one key of the secure storage and renews them when they run out.
 * Reading, saving and clearing queue on one lock, and the private methods count on it being held.
 * A read takes the unsaved or the stored credentials and gives them out, or passes them on to be
 * renewed. A renewal that could not be stored is kept in memory, and later reads must store it
 * before they go on.
 */
#include "packages/desktop_sign_in/credentials_store.h"

#include <chrono>

#include "core/reports/logger.h"
#include "packages/desktop_sign_in/sign_in_errors.h"

using namespace std::chrono_literals;

namespace {

const QString key = QStringLiteral("auth0_credentials");
constexpr int shortestLife = 60;  // Seconds.

}  // namespace

Auth0CredentialsManagerPlatformGeneric::Auth0CredentialsManagerPlatformGeneric(
    std::unique_ptr<SecureStorage> storage, Clock& clock)
    : clock_(clock), storage_(std::move(storage)), endpoint_(clock) {}

Task<Credentials> Auth0CredentialsManagerPlatformGeneric::getCredentials(Tenant tenant) {
  // The flight is outside the lock: callers who come during a read share its result instead of
  // queuing for one of their own.
  return reading_.run([this, tenant] { return lock_.run([this, tenant] { return read(tenant); }); });
}
Task<bool> Auth0CredentialsManagerPlatformGeneric::saveCredentials(Credentials credentials) {
  reading_.forget();  // Who asks from now on gets these.
  return lock_.run([this, credentials] { return write(credentials); });
}
Task<bool> Auth0CredentialsManagerPlatformGeneric::clearCredentials() {
  reading_.forget();  // Who asks from now on gets none.
  return lock_.run([this] { return clear(); });
}

Task<Credentials> Auth0CredentialsManagerPlatformGeneric::read(Tenant tenant) {
  Credentials stored;
  if (unsaved_) {
    // Copied first, because a successful write empties unsaved_.
    stored = *unsaved_;
    if (!co_await write(stored)) throw RenewalUnsaved();
  } else {
    const auto entry = co_await storage_->read(key);
    if (!entry || entry->isEmpty()) throw NoCredentials();
    try {
      stored = Credentials::fromJson(parseJson(*entry));
    } catch (const JsonError& error) {
      AppLogger::warning(QStringLiteral("Credentials: the stored entry can't be read"), error);
      // An unreadable entry counts as nobody being signed in, so a new sign-in can replace it.
      throw NoCredentials();
    }
  }
  // With 61 seconds left the token is given out, with exactly 60 it is renewed. A refused token is
  // renewed however long it has left.
  if (stored.accessToken != refused_ && stored.expiresAt > clock_.now().addSecs(shortestLife))
    co_return stored;
  co_return co_await renew(tenant, stored);
}

Task<Credentials> Auth0CredentialsManagerPlatformGeneric::renew(Tenant tenant, Credentials old) {
  if (!old.refreshToken) throw NoRefreshToken();
  FormFields form = {{"grant_type", "refresh_token"}, {"refresh_token", *old.refreshToken}};
  if (!old.scopes.isEmpty()) form.append({"scope", old.scopes.join(u' ')});
  form.append({"client_id", tenant.clientId});
  const Credentials renewed = co_await endpoint_.request(tenant, form, old, {});
  // Set before the first try, so that the new credentials outlast failed writes and the next read
  // tries again.
  unsaved_ = renewed;
  refused_.clear();
  // Three tries, with waits of 200 ms and one second between them; the 0 marks the last, after
  // which there is no wait.
  for (const auto pause : {200ms, 1000ms, 0ms}) {
    if (co_await write(renewed)) co_return renewed;
    if (pause > 0ms) co_await clock_.wait(pause);
  }
  throw RenewalUnsaved();
}

// Gives false only when the storage refuses; other exceptions pass through. unsaved_ is emptied
// after success alone.
Task<bool> Auth0CredentialsManagerPlatformGeneric::write(Credentials credentials) {
  try {
    co_await storage_->write(key, toJsonText(credentials.toJson()));
    unsaved_.reset();
    co_return true;
  } catch (const SecureStorageError& error) {
    AppLogger::warning(QStringLiteral("Credentials: could not be stored"), error);
    co_return false;
  }
}

Task<bool> Auth0CredentialsManagerPlatformGeneric::clear() {
  // Dropped even if the removal then fails; otherwise the next read would write the credentials
  // back after a sign-out.
  unsaved_.reset();
  try {
    co_await storage_->remove(key);
    co_return true;
  } catch (const SecureStorageError& error) {
    AppLogger::warning(QStringLiteral("Credentials: could not be removed"), error);
    co_return false;
  }
}
