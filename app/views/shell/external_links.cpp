/*
 * Builds the addresses of web pages and mails and passes them to the desktop. Both `open` and
 * `openMail` end in `hand`, the single point where a test's browser can step in for the real one.
 * `open` adds a log entry when an address could not be launched.
 */
#include "app/views/shell/external_links.h"

#include <QDesktopServices>
#include <QUrlQuery>

#include "app/services/config/app_config.h"
#include "app/services/config/app_version.h"
#include "core/reports/logger.h"

namespace {

// Held weakly: the result of `openWith` is the sole lasting owner, so dropping it brings the real
// browser back.
std::weak_ptr<ExternalLinks::Browser> browserForTests;

QUrl page(const char* path) { return AppConfig::websitePage(QString::fromLatin1(path)); }

}  // namespace

std::shared_ptr<void> ExternalLinks::openWith(Browser browser) {
  const auto kept = std::make_shared<Browser>(std::move(browser));
  browserForTests = kept;
  return kept;
}

bool ExternalLinks::hand(const QUrl& address) {
  // The lock keeps the function alive for the length of the call.
  const auto browser = browserForTests.lock();
  return browser ? (*browser)(address) : QDesktopServices::openUrl(address);
}

void ExternalLinks::open(const QUrl& address) {
  if (!hand(address)) AppLogger::error("Could not launch URL: " + address.toString());
}

void ExternalLinks::openChangelog() { open(page("/app/changelog")); }
QUrl ExternalLinks::changelogBetween(const QString& from, const QString& to) {
  // Both values go in with one `arg` call, so a "%2" within `from` is not filled in. "1.0" and
  // "1.1" give "/app/changelog/1.0...1.1".
  return AppConfig::websitePage(QStringLiteral("/app/changelog/%1...%2").arg(from, to));
}
void ExternalLinks::openChangelogBetween(const QString& from, const QString& to) {
  open(changelogBetween(from, to));
}
void ExternalLinks::openUserGuide() { open(page("/user-guide")); }
void ExternalLinks::openFeedback() {
  QUrl address = page("/app/feedback");
  address.setQuery(QUrlQuery{{QStringLiteral("app_version"), AppVersion::ensure()}});
  open(address);
}
void ExternalLinks::openPrivacy() { open(page("/app/privacy")); }
void ExternalLinks::openTerms() { open(page("/app/terms")); }
void ExternalLinks::openContact() { open(page("/contact")); }
void ExternalLinks::openDownloadPage() { open(page("/download")); }
void ExternalLinks::openOpenTimeline() { open(QUrl(QStringLiteral("https://opentimeline.io"))); }

void ExternalLinks::openForeign(const QString& address) {
  const QUrl url(address, QUrl::StrictMode);
  if (url.scheme() == QLatin1String("https"))
    open(url);
  else
    AppLogger::warning(QStringLiteral("ExternalLinks: an address that isn't https was not opened"));
}

void ExternalLinks::openMail(const QString& emailAddress) {
  // Encoded whole: an address can't add a subject or a copy.
  hand(QUrl("mailto:" + QString::fromLatin1(QUrl::toPercentEncoding(emailAddress, "@")), QUrl::StrictMode));
}
