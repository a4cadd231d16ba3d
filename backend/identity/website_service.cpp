#include "backend/identity/website_service.h"

#include <QFile>
#include <QRegularExpression>
#include <algorithm>

#include "backend/identity/web_page.h"
#include "core/files/files.h"
#include "core/values/json.h"
#include "core/values/semver.h"

namespace {

const QString kGuide = QStringLiteral("From a file to an episode");

const QByteArray version =
    R"({"latest_app_version": ")" TAMBREL_VERSION R"(", "min_app_version": "1.0.0", "api_version": 2})";

const QByteArray changelog = R"([
  {"version": "1.0.0", "url": "https://www.tambrelstudio.example/changelog/1.0.0", "highlights": [
    {"title": "Edit sound as text", "body": "Cut a word in the transcript, and it is gone from the recording.",
     "icon": "cut"},
    {"title": "Every voice clear", "body": "Turn down noise and breaths, soften plosives, and level uneven words.",
     "icon": "enhance"},
    {"title": "Ask for an edit", "body": "Tell the assistant what to change, and decide what stays.",
     "icon": "aiAssistant"}]}
])";

/// The README's way from a file to an episode: paragraphs and lists.
QString userGuide() {
  const QString readme = QString::fromUtf8(readFile(QStringLiteral(":/README.md")));
  static const QRegularExpression code(QStringLiteral("`([^`]+)`")), item(QStringLiteral("^(\\d+\\.|-) "));
  QString page, list;
  for (QString line : readme.section(kGuide, 1).section(QStringLiteral("\n## "), 0, 0).split(u'\n')) {
    const auto mark = item.match(line);
    const QString kind = !mark.hasMatch()           ? QString()
                         : mark.captured(1) == u"-" ? QStringLiteral("ul")
                                                    : QStringLiteral("ol");
    if (kind != list)
      page += (list.isEmpty() ? "" : "</" + list + ">") + (kind.isEmpty() ? "" : "<" + kind + ">");
    list = kind;
    line = line.mid(mark.capturedLength()).toHtmlEscaped().replace(code, QStringLiteral("<code>\\1</code>"));
    if (!line.isEmpty()) page += (kind.isEmpty() ? "<p>" : "<li>") + line;
  }
  return page;
}

}  // namespace

QByteArray WebsiteService::content(const QString& file, const QByteArray& builtIn) const {
  const QString path = context_.dataFolder.filePath(file);
  return QFile::exists(path) ? readFile(path) : builtIn;
}

void WebsiteService::addRoutes(httplib::Server& server) {
  server.Get("/api/app-version", [this](const httplib::Request&, httplib::Response& response) {
    answerJson(response, content(QStringLiteral("version.json"), version));
  });
  server.Get("/api/changelog", [this](const httplib::Request& request, httplib::Response& response) {
    const auto given = [&request](const char* name) {
      return QString::fromStdString(request.get_param_value(name));
    };
    const QString from = given("from"), to = given("to");
    std::vector<Json> releases;
    for (const Json& release : parseJson(content(QStringLiteral("changelog.json"), changelog))) {
      const QString number = requiredString(release, "version");
      if ((from.isEmpty() || compareSemver(number, from) > 0) &&
          (to.isEmpty() || compareSemver(number, to) <= 0))
        releases.push_back(release);
    }
    std::ranges::sort(releases, [](const Json& a, const Json& b) {
      return compareSemver(requiredString(a, "version"), requiredString(b, "version")) > 0;
    });
    if (const int limit = given("limit").toInt(); limit > 0 && releases.size() > size_t(limit))
      releases.resize(size_t(limit));
    const Json latest = parseJson(content(QStringLiteral("version.json"), version));
    answerJson(response, toJsonText({{"latest_app_version", latest.value("latest_app_version", "")},
                                     {"releases", releases}}));
  });
  server.Get("/user-guide", [](const httplib::Request&, httplib::Response& response) {
    answerPage(response, kGuide, userGuide());
  });
  // The other pages that the application links to have their content elsewhere.
  server.Get("/(contact|download|app/(feedback|privacy|terms|changelog).*)", [](const httplib::Request&,
                                                                                httplib::Response& response) {
    answerPage(response, QStringLiteral("Tambrel Studio"),
               QStringLiteral("<p>This page is on the product's web site, not on a local back end.</p>"));
  });
}
