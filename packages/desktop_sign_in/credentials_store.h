#pragma once

#include <memory>

#include "core/waiting/async_mutex.h"
#include "core/waiting/single_flight.h"
#include "packages/desktop_sign_in/secure_storage.h"
#include "packages/desktop_sign_in/token_endpoint.h"

/// Keeps the signed-in user's credentials.
class CredentialsManager {
 public:
  virtual ~CredentialsManager() = default;
  /// Renewed when less than a minute of their life is left. Throws NoCredentials when nobody is signed in.
  virtual Task<Credentials> getCredentials(Tenant tenant) = 0;
  /// This access token is no longer good, whatever is known of its life: it is renewed when next asked for.
  virtual void accessTokenRefused(const QString& token) = 0;
  /// False when the store refused.
  virtual Task<bool> saveCredentials(Credentials credentials) = 0;
  virtual Task<bool> clearCredentials() = 0;
};

/// Keeps them in the secure storage. One call at a time, in their order, and who asks for the credentials
/// while they are read joins: two callers never renew twice, nor is the user asked twice to unlock the
/// storage.
class Auth0CredentialsManagerPlatformGeneric : public CredentialsManager {
 public:
  explicit Auth0CredentialsManagerPlatformGeneric(std::unique_ptr<SecureStorage> storage,
                                                  Clock& clock = SystemClock::instance());

  Task<Credentials> getCredentials(Tenant tenant) override;
  void accessTokenRefused(const QString& token) override { refused_ = token; }
  Task<bool> saveCredentials(Credentials credentials) override;
  Task<bool> clearCredentials() override;

 private:
  Task<Credentials> read(Tenant tenant);
  Task<Credentials> renew(Tenant tenant, Credentials old);
  Task<bool> write(Credentials credentials);
  Task<bool> clear();

  Clock& clock_;
  SingleFlight<Credentials> reading_;
  AsyncMutex lock_{QStringLiteral("credentials")};
  std::unique_ptr<SecureStorage> storage_;
  TokenEndpoint endpoint_;
  /// Renewed but not stored yet: the provider may have made the stored ones worthless.
  std::optional<Credentials> unsaved_;
  QString refused_;  ///< The last access token that was.
};
