#pragma once

#include <QString>
#include <QStringList>
#include <QUrl>

/// The back end that a build belongs to. `Local` is the production back end with an assistant on this
/// machine.
enum class Env { Dev, Staging, Prod, Local };

/// Which back end and which identity provider this build talks to. Read the addresses here each time; keep no
/// copy.
class AppConfig {
 public:
  static Env environment();
  /// "dev", "staging", "prod" or "local".
  static QString environmentName();

  /// Base addresses, without a slash at their end. Callers append their paths.
  static QUrl djangoUrl();
  static QUrl powersyncUrl();
  static QUrl assistantUrl();
  static QUrl presignUrl();
  /// The whole address of the version endpoint.
  static QUrl versionUrl();
  /// The whole address of the changelog, beside the version endpoint.
  static QUrl changelogUrl();
  /// A page of the product's web site, by its path.
  static QUrl websitePage(const QString& path);

  /// The identity provider's base address, and its host alone.
  static QUrl auth0Url();
  static QString auth0Domain();
  static QString auth0ClientId();
  static QString auth0Audience();
  /// The URI scheme that receives the sign-in's redirect: the application's reverse-domain identifier.
  static QString auth0Scheme();
  static QString auth0RedirectUrl();
  static QStringList auth0Scopes();
  /// Differs as soon as a stored session no longer fits the identity provider or the sync service.
  static QString authConfigFingerprint();

  /// Where crash reports go, with the project's public key as the user. Empty: they stay on this machine.
  static QUrl crashReportKey();

  /// Points every address at one back end, as the variable TAMBREL_BACKEND does at the start. An empty
  /// address takes it back. Does nothing in a production build.
  static void useBackend(const QUrl& address);
};
