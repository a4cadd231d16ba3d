/*
 * Fetches release notes from the web site and turns the JSON into plain structs. `between()`
 * builds the query, sends it and hands the body of a 200 answer to `parse()`, which throws when a
 * required field is missing. A failed request, another status and an unreadable body all end as an
 * empty optional, so callers have one case to handle. `latestUpTo()` is a narrower call of
 * `between()`.
 */
#include "app/services/online/changelog_service.h"

#include "app/services/config/app_config.h"
#include "app/services/config/app_version.h"
#include "core/reports/logger.h"
#include "core/values/json.h"

namespace {

/// An address from an answer may be opened in the browser: only a web page counts.
std::optional<QString> webPage(const std::optional<QString>& address) {
  const bool isPage = address && QUrl(*address, QUrl::StrictMode).scheme() == QLatin1String("https");
  return isPage ? address : std::nullopt;
}

ChangelogHighlight parseHighlight(const Json& json) {
  return {.title = requiredString(json, "title"),
          .body = requiredString(json, "body"),
          .icon = optionalString(json, "icon"),
          .learnMoreUrl = webPage(optionalString(json, "learn_more_url"))};
}

ChangelogAnswer parse(const QByteArray& body) {
  const Json json = parseJson(body);
  ChangelogAnswer answer{requiredString(json, "latest_app_version"), {}};
  for (const Json& entry : requiredArray(json, "releases")) {
    // A missing `url` throws and loses the whole answer, while one that is no https page only
    // becomes an empty string, and the release stays.
    ChangelogRelease release{requiredString(entry, "version"),
                             webPage(requiredString(entry, "url")).value_or(QString())};
    for (const Json& highlight : requiredArray(entry, "highlights"))
      release.highlights.push_back(parseHighlight(highlight));
    answer.releases.push_back(std::move(release));
  }
  return answer;
}

}  // namespace

ChangelogService& ChangelogService::instance() {
  static ChangelogService service(AppVersion::ensure());
  return service;
}

Task<std::optional<ChangelogAnswer>> ChangelogService::between(QString to, std::optional<QString> from,
                                                               std::optional<int> limit) {
  QUrlQuery query;
  if (from) query.addQueryItem(QStringLiteral("from"), *from);
  query.addQueryItem(QStringLiteral("to"), to);
  if (limit) query.addQueryItem(QStringLiteral("limit"), QString::number(*limit));
  const QString address = AppConfig::changelogUrl().toString();
  try {
    const HttpResponse response =
        co_await client_.send({.address = address,
                               .query = query,
                               .headers = {{"User-Agent", "TambrelStudio/" + version_.toUtf8()}},
                               .limit = 10'000});
    // Parsing stays inside the try, so that a JsonError reaches the handler below instead of the
    // caller.
    if (response.status == 200) co_return parse(response.body);
    AppLogger::warning(QStringLiteral("Changelog answered %1 for %2?%3")
                           .arg(QString::number(response.status), address, query.toString()));
  } catch (const HttpFailure&) {
    // Offline, or the site is.
  } catch (const JsonError& error) {
    AppLogger::warning(QStringLiteral("Changelog response unreadable"), error);
  }
  co_return std::nullopt;
}

Task<std::optional<ChangelogRelease>> ChangelogService::latestUpTo(QString version) {
  const auto answer = co_await between(version, {}, 1);
  // With a limit of 1 the site chooses the release; the first entry is taken without comparing
  // versions here. An empty list counts as no answer.
  if (!answer || answer->releases.empty()) co_return std::nullopt;
  co_return answer->releases.front();
}
