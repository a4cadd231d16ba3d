/*
 * Chooses the addresses and the identity provider's settings for the environment compiled into the
 * build. environment() matches the build's name against the table in environments(), active()
 * picks that row, and the public getters read from it. Outside production, one shared address can
 * take the place of the separate ones: it comes from TAMBREL_BACKEND or useBackend(), and
 * address() and websitePage() look at it on each call. Client id and audience stay those of the
 * environment even then.
 */
#include "app/services/config/app_config.h"

#include <stdexcept>

#include "core/wire/account_messages.h"

namespace {

struct Auth0Config {
  QString url;
  QString clientId;
  QString audience;
};

struct EnvConfig {
  const char* name;
  QString rest;
  QString sync;
  QString assistant;
  QString upload;
  Auth0Config identity;
};

const QString website = QStringLiteral("https://www.tambrelstudio.example");

const Auth0Config developmentTenant = {QStringLiteral("https://signin-dev.tambrelstudio.example"),
                                       QStringLiteral("Tq4mZx81LrWc0aVnYe72BkHdPs59JuGf"),
                                       QStringLiteral("https://api-dev.tambrelstudio.example")};
const Auth0Config productionTenant = {QStringLiteral("https://signin.tambrelstudio.example"),
                                      QStringLiteral("h3RbN6yKoE0wXtS7qDzM48vUjLc1FgPa"),
                                      QStringLiteral("https://api.tambrelstudio.example")};

EnvConfig production(const char* name) {
  return {name,
          QStringLiteral("https://api.tambrelstudio.example"),
          QStringLiteral("https://sync.tambrelstudio.example"),
          QStringLiteral("https://assistant.tambrelstudio.example"),
          QStringLiteral("https://upload.tambrelstudio.example"),
          productionTenant};
}

/// In the order of Env.
const std::vector<EnvConfig>& environments() {
  static const std::vector<EnvConfig> all = [] {
    // The name goes behind each service's own: "dev" makes api-dev, sync-dev and so on.
    // Environments built here share the development tenant.
    const auto own = [](const char* name) {
      const QString suffix = QStringLiteral("-%1.tambrelstudio.example").arg(QLatin1String(name));
      return EnvConfig{name,
                       QStringLiteral("https://api") + suffix,
                       QStringLiteral("https://sync") + suffix,
                       QStringLiteral("https://assistant") + suffix,
                       QStringLiteral("https://upload") + suffix,
                       developmentTenant};
    };
    // Production with one address changed, so this build works with production accounts and data.
    EnvConfig local = production("local");
    local.assistant = QStringLiteral("http://localhost:8765");
    // The position is the Env value: active() indexes with it and environment() casts it back. A
    // new environment must be added at the same place in both.
    return std::vector<EnvConfig>{own("dev"), own("staging"), production("prod"), local};
  }();
  return all;
}

const EnvConfig& active() { return environments()[size_t(AppConfig::environment())]; }

/// Empty: the environment's own addresses hold.
QUrl& oneBackend() {
  // The variable is read once, at the first use. The reference returned lets useBackend() replace
  // the value later.
  static QUrl address =
      AppConfig::environment() == Env::Prod ? QUrl() : QUrl(qEnvironmentVariable("TAMBREL_BACKEND"));
  return address;
}

// A shared back end replaces the whole address, the identity provider's included.
QUrl address(const QString& own) { return oneBackend().isEmpty() ? QUrl(own) : oneBackend(); }

}  // namespace

// Found once and then kept. The table must not call this while it is being built, as each would
// then wait for the other's first value. An unknown name throws, and the next call tries again.
Env AppConfig::environment() {
  static const Env environment = [] {
    // Compared as std::string, since == on two char pointers would compare addresses instead of
    // text.
    for (size_t i = 0; i < environments().size(); i++)
      if (std::string(environments()[i].name) == TAMBREL_ENVIRONMENT) return Env(i);
    throw std::invalid_argument("there is no environment named " TAMBREL_ENVIRONMENT);
  }();
  return environment;
}

QString AppConfig::environmentName() { return QString::fromLatin1(active().name); }
QUrl AppConfig::djangoUrl() { return address(active().rest); }
QUrl AppConfig::powersyncUrl() { return address(active().sync); }
QUrl AppConfig::assistantUrl() { return address(active().assistant); }
QUrl AppConfig::presignUrl() { return address(active().upload); }
QUrl AppConfig::versionUrl() { return websitePage(QStringLiteral("/api/app-version")); }
QUrl AppConfig::changelogUrl() { return websitePage(QStringLiteral("/api/changelog")); }
// The path must begin with a slash. The one at the end of a shared back end's address is stripped,
// so that the two don't double.
QUrl AppConfig::websitePage(const QString& path) {
  return QUrl((oneBackend().isEmpty() ? website : oneBackend().toString(QUrl::StripTrailingSlash)) + path);
}
QUrl AppConfig::auth0Url() { return address(active().identity.url); }
// authority() keeps a port when the address has one, as a back end on this machine often does.
QString AppConfig::auth0Domain() { return auth0Url().authority(); }
QString AppConfig::auth0ClientId() { return active().identity.clientId; }
QString AppConfig::auth0Audience() { return active().identity.audience; }
QString AppConfig::auth0Scheme() { return applicationScheme(); }
QString AppConfig::auth0RedirectUrl() { return signInRedirectUrl(); }

QStringList AppConfig::auth0Scopes() {
  return {QStringLiteral("openid"), QStringLiteral("profile"), QStringLiteral("email"),
          QStringLiteral("offline_access")};
}

// Domain and sync address follow a shared back end, so switching to one changes the fingerprint as
// well.
QString AppConfig::authConfigFingerprint() {
  return QStringList{auth0Domain(), auth0ClientId(), auth0Audience(), powersyncUrl().toString()}.join(
      QLatin1Char('|'));
}

QUrl AppConfig::crashReportKey() { return QUrl(QStringLiteral(TAMBREL_CRASH_REPORT_KEY)); }

// Takes effect for addresses asked for afterwards.
void AppConfig::useBackend(const QUrl& address) {
  if (environment() != Env::Prod) oneBackend() = address;
}
