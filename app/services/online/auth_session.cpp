/*
 * Keeps one sign-in: gets credentials through the browser, stores them and hands them out until
 * they are refused. Each sign-in, repeated sign-in and sign-out begins a new generation. A request
 * for credentials remembers the generation in which it started, and its failure can end the
 * session only while that one is current. Once the session has expired, requests fail without
 * asking the store until a new generation begins. The free functions sort failures into cancelled,
 * rejected and unsaved, and report them.
 */
#include "app/services/online/auth_session.h"

#include <algorithm>

#include "app/services/config/app_config.h"
#include "app/services/online/opened_links.h"
#include "core/reports/logger.h"
#include "packages/desktop_sign_in/system_browser.h"

namespace {

template <size_t n>
bool containsOneOf(const QString& text, const char* const (&phrases)[n]) {
  return std::ranges::any_of(phrases, [&text](const char* phrase) {
    return text.contains(QLatin1String(phrase), Qt::CaseInsensitive);
  });
}

Tenant tenant() { return {AppConfig::auth0Url(), AppConfig::auth0ClientId()}; }

constexpr int longestSecret = 2'400;  // Windows takes 2,560 bytes an entry, and encodes them.

std::shared_ptr<CredentialsManager> systemStore() {
  auto entries = std::make_unique<SplittingStorage>(std::make_unique<SystemStorage>(AppConfig::auth0Scheme()),
                                                    longestSecret);
  auto storage = std::make_unique<FallbackStorage>(std::move(entries), [] {
    AppLogger::warning(QStringLiteral(
        "AuthSession: this computer has no secret store; the sign-in is forgotten when the program ends"));
    // The stream is static because the store is built before the session that takes it.
    AuthSession::secretStoreMissing().emit();
  });
  return std::make_shared<Auth0CredentialsManagerPlatformGeneric>(std::move(storage));
}

}  // namespace

SessionExpired::SessionExpired(const QString& cause)
    : std::runtime_error((QStringLiteral("SessionExpired: ") + cause).toStdString()) {}

AuthSession::AuthSession(std::shared_ptr<WebAuthentication> browser,
                         std::shared_ptr<CredentialsManager> store, BackendMaintenance& maintenance,
                         AnalyticsService& analytics)
    : browser_(std::move(browser)),
      store_(std::move(store)),
      maintenance_(maintenance),
      analytics_(analytics) {}

AuthSession& AuthSession::instance() {
  static AuthSession session(std::make_shared<DesktopWebAuthPlatform>(openedLinks(), openInSystemBrowser),
                             systemStore(), BackendMaintenance::instance(), AnalyticsService::instance());
  return session;
}

EventStream<>& AuthSession::secretStoreMissing() {
  static EventStream<> events;
  return events;
}

void AuthSession::initialize(const std::function<bool(const UriSchemeOptions&)>& registerScheme) {
  // The answer goes along with each later browser sign-in. Until this has run, linksLeadBack_ is
  // true.
  linksLeadBack_ = registerScheme({.scheme = AppConfig::auth0Scheme(),
                                   .displayName = QStringLiteral("Tambrel Studio"),
                                   .description = QStringLiteral("Tambrel Studio - Podcast editor"),
                                   .categories = QStringLiteral("AudioVideo;Audio"),
                                   .icon = QStringLiteral(":/app/start/app_icon.png"),
                                   .starter = qEnvironmentVariable("TAMBREL_STARTER")});
}

Task<Credentials> AuthSession::login(Parameters parameters) {
  const Credentials credentials = co_await webLogin(parameters);
  co_await store(credentials);
  // Comes after storing: when that throws, the generation and the expired flag stay as they were.
  beginGeneration();
  co_return credentials;
}

Task<Credentials> AuthSession::webLogin(Parameters parameters) {
  // Checked before the browser is asked, so that maintenance stops a sign-in at its start.
  maintenance_.refuseWhileActive();
  co_return co_await browser_->login({.tenant = tenant(),
                                      .audience = AppConfig::auth0Audience(),
                                      .scopes = AppConfig::auth0Scopes(),
                                      .redirectUrl = AppConfig::auth0RedirectUrl(),
                                      .parameters = parameters,
                                      .linksLeadBack = linksLeadBack_});
}

Task<> AuthSession::store(Credentials credentials) {
  if (!co_await store_->saveCredentials(credentials)) throw CredentialsNotSaved();
}

// Requests still running carry the old number, so their failures no longer flag anything.
// wasForgotten_ keeps its value, which has a meaning only while the session is expired.
void AuthSession::beginGeneration() {
  generation_++;
  expired_.set(false);
}

Task<Credentials> AuthSession::credentials() {
  maintenance_.refuseWhileActive();
  if (isExpired()) throw SessionExpired();
  // Read before the wait, during which somebody may sign in or out. A request from generation 3
  // that fails when generation_ is 4 still throws, but leaves the new session alone.
  const int generation = generation_;
  std::exception_ptr failure;
  try {
    co_return co_await store_->getCredentials(tenant());
  } catch (...) {
    failure = std::current_exception();
  }
  refuse(failure, generation);
}

// Trouble that is neither a rejection nor an unsaved renewal is thrown on as it came, and the
// session lives on. The other two become SessionExpired for the caller, whatever the generation.
void AuthSession::refuse(std::exception_ptr failure, int generation) {
  try {
    std::rethrow_exception(failure);
  } catch (const std::exception& error) {
    const bool unsaved = isRenewalUnsaved(error);
    if (!unsaved && !isSessionRejected(error)) {
      // One report per generation, however often the store fails. The initial -1 equals no
      // generation, as they count from 0.
      if (dynamic_cast<const SecureStorageError*>(&error) && storageFailureReported_ != generation) {
        storageFailureReported_ = generation;
        reportAuthFailure(QStringLiteral("token-storage"), error);
      }
      throw;
    }
    // When several requests fail together, the first one reports and sets the flag; the rest find
    // it set and only throw.
    if (generation_ == generation && !isExpired()) {
      if (unsaved)
        reportAuthFailure(QStringLiteral("token-save"), error);
      else
        reportAuthFailure(QStringLiteral("session-rejected"), error, {}, ReportLevel::Warning);
      // Set before expired_, so that whoever hears of the change already finds the reason.
      wasForgotten_ = dynamic_cast<const NoCredentials*>(&error);
      expired_.set(true);
    }
    throw SessionExpired(QString::fromUtf8(error.what()));
  }
}

Task<QString> AuthSession::accessToken() { co_return (co_await credentials()).accessToken; }

Task<bool> AuthSession::reauthenticate(QString subject, Parameters parameters) {
  const int generation = generation_;
  const Credentials credentials = co_await webLogin(parameters);
  // Nothing has been stored yet, so the old session stays untouched when another user signed in,
  // or when a sign-in or sign-out came while the browser was open.
  if (generation_ != generation || credentials.userProfile.sub() != subject) co_return false;
  co_await store(credentials);
  beginGeneration();
  co_return true;
}

// The new generation begins even when the store then answers false.
Task<bool> AuthSession::clearCredentials() {
  beginGeneration();  // First: a request that still runs must not flag the signed-out state.
  return store_->clearCredentials();
}

bool isAuthCancellation(const std::exception& failure) {
  static constexpr const char* phrases[] = {
      "a0.authentication_canceled", "a0.session.user_cancelled", "user cancelled", "user canceled",
      "cancelled by user",          "canceled by user"};
  if (dynamic_cast<const SignInCancelled*>(&failure)) return true;
  const auto* refusal = dynamic_cast<const AuthorizationError*>(&failure);
  // Code and description are searched as one text, ignoring case, since either may hold the
  // phrase.
  return refusal && containsOneOf(refusal->code + QLatin1Char(' ') + refusal->description, phrases);
}

bool isSessionRejected(const std::exception& failure) {
  static constexpr const char* phrases[] = {
      "invalid refresh token", "invalid_grant", "for a user who doesn't exist",
      "user is blocked",       "beta_blocked",  "beta_locked",
      "email_unverified"};
  if (dynamic_cast<const SessionExpired*>(&failure) || dynamic_cast<const NoCredentials*>(&failure) ||
      dynamic_cast<const NoRefreshToken*>(&failure))
    return true;
  const auto* refusal = dynamic_cast<const AuthorizationError*>(&failure);
  // The code access_denied is enough by itself. Otherwise a phrase decides: "unauthorized" with
  // "User Is Blocked by an admin" matches "user is blocked", while "server_error" with "try again"
  // matches none.
  return refusal && (refusal->code == QLatin1String("access_denied") ||
                     containsOneOf(refusal->code + QLatin1Char(' ') + refusal->description, phrases));
}

bool isRenewalUnsaved(const std::exception& failure) { return dynamic_cast<const RenewalUnsaved*>(&failure); }

void reportAuthFailure(const QString& stage, const std::exception& failure, const QString& category,
                       ReportLevel level) {
  // Credentials that couldn't be saved get their own category, whatever the caller passed.
  const QString kind =
      dynamic_cast<const CredentialsNotSaved*>(&failure) ? QStringLiteral("credentials-not-saved") : category;
  CrashEvent event{
      .level = level,
      .fingerprint = {QStringLiteral("auth"), stage},
      .tags = {{QStringLiteral("subsystem"), QStringLiteral("auth")}, {QStringLiteral("auth.stage"), stage}}};
  // The category becomes a third part of the fingerprint, which keeps such reports apart from
  // others of the same stage. Without one, the fingerprint is just "auth" and the stage.
  if (!kind.isEmpty()) {
    event.fingerprint.append(kind);
    event.tags[QStringLiteral("auth.category")] = kind;
  }
  CrashReporter::instance().captureException(failure, std::move(event));
}
