#pragma once

#include <memory>

#include "app/services/analytics/analytics_service.h"
#include "app/services/online/backend_maintenance.h"
#include "core/reports/crash_reporter.h"
#include "packages/desktop_sign_in/credentials_store.h"
#include "packages/desktop_sign_in/sign_in_errors.h"
#include "packages/desktop_sign_in/uri_scheme.h"
#include "packages/desktop_sign_in/web_authentication.h"

/// The identity provider refused the session: its user has to sign in again.
struct SessionExpired : std::runtime_error {
  explicit SessionExpired(const QString& cause = {});
};

struct CredentialsNotSaved : std::runtime_error {
  CredentialsNotSaved() : std::runtime_error("Could not save the signed-in credentials") {}
};

/// The process's one identity session. Whoever talks to the back end takes the access token from here for
/// each request and keeps none.
class AuthSession {
 public:
  using Parameters = FormFields;

  AuthSession(std::shared_ptr<WebAuthentication> browser, std::shared_ptr<CredentialsManager> store,
              BackendMaintenance& maintenance, AnalyticsService& analytics);
  /// Made on first use, with the system's browser and secret store.
  static AuthSession& instance();

  /// Lets the browser find its way back to this program. Once, at the start.
  void initialize(const std::function<bool(const UriSchemeOptions&)>& registerScheme = registerUriScheme);

  /// Signs somebody in through the browser and stores the credentials. Throws what failed: see
  /// isAuthCancellation.
  Task<Credentials> login(Parameters parameters);
  /// Counts a sign-in, once the user's own account is open: before, who used the program last may still have
  /// been it.
  void countLogin(const QString& subject) { analytics_.login(signInMethod(subject)); }
  /// This computer has no secret store: sign-ins are forgotten when the program ends. Comes at most once.
  static EventStream<>& secretStoreMissing();

  /// Ends the wait for the browser.
  void cancelLogin() { browser_->cancel(); }
  /// The sign-in that waits for the browser now, with its address.
  Observable<std::optional<WaitingSignIn>>& waitingLogin() { return browser_->waiting(); }

  /// The signed-in user's credentials, renewed when due. Throws BackendMaintenanceException, SessionExpired,
  /// or what kept them from being read or renewed this time.
  Task<Credentials> credentials();
  /// The token of credentials(), for HttpClient.
  Task<QString> accessToken();
  /// The back end refused it.
  void accessTokenRefused(const QString& token) { store_->accessTokenRefused(token); }

  /// Asks the same user to sign in again. False when somebody else did: then nothing has changed.
  Task<bool> reauthenticate(QString subject, Parameters parameters);
  /// Forgets the credentials. False when the store failed.
  Task<bool> clearCredentials();

  bool isExpired() const { return expired_.value(); }
  /// While it is expired: nobody refused the session, but this computer hasn't kept it.
  bool wasForgotten() const { return wasForgotten_; }
  [[nodiscard]] Subscription onExpiredChange(std::function<void(bool)> listener) {
    return expired_.listen(std::move(listener));
  }

 private:
  Task<Credentials> webLogin(Parameters parameters);
  Task<> store(Credentials credentials);
  void beginGeneration();
  /// Decides what a failed request for credentials means, and throws.
  [[noreturn]] void refuse(std::exception_ptr failure, int generation);

  std::shared_ptr<WebAuthentication> browser_;
  std::shared_ptr<CredentialsManager> store_;
  BackendMaintenance& maintenance_;
  AnalyticsService& analytics_;
  bool linksLeadBack_ = true;
  Observable<bool> expired_;
  bool wasForgotten_ = false;
  /// Counts sign-ins and sign-outs, so that an old failure can't end a new session.
  int generation_ = 0;
  int storageFailureReported_ = -1;
};

/// The user gave the sign-in up: nothing to report.
bool isAuthCancellation(const std::exception& failure);
/// The identity provider refused the session.
bool isSessionRejected(const std::exception& failure);
/// Renewed credentials couldn't be stored.
bool isRenewalUnsaved(const std::exception& failure);
/// Sends a crash report about a failed sign-in or session.
void reportAuthFailure(const QString& stage, const std::exception& failure, const QString& category = {},
                       ReportLevel level = ReportLevel::Error);
