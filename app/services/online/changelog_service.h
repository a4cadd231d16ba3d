#pragma once

#include <vector>

#include "core/http/http_client.h"

struct ChangelogHighlight {
  QString title;
  QString body;
  std::optional<QString> icon = {};
  std::optional<QString> learnMoreUrl = {};
  bool operator==(const ChangelogHighlight&) const = default;
};

struct ChangelogRelease {
  QString version;
  /// The release's web page.
  QString url;
  std::vector<ChangelogHighlight> highlights = {};
  bool operator==(const ChangelogRelease&) const = default;
};

struct ChangelogAnswer {
  QString latestAppVersion;
  std::vector<ChangelogRelease> releases;
};

/// Reads what is new from the maker's web site. Gives nothing when the site has no usable answer.
class ChangelogService {
 public:
  explicit ChangelogService(QString version, Clock& clock = SystemClock::instance())
      : version_(std::move(version)), client_({}, {}, clock) {}
  static ChangelogService& instance();

  /// The releases after `from`, up to and with `to`.
  Task<std::optional<ChangelogAnswer>> between(QString to, std::optional<QString> from = {},
                                               std::optional<int> limit = {});
  Task<std::optional<ChangelogRelease>> latestUpTo(QString version);

 private:
  const QString version_;
  HttpClient client_;
};
