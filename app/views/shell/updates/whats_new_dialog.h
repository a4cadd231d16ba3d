#pragma once

#include "app/services/online/changelog_service.h"

/// Tells what got better. Only one is open at a time.
class WhatsNewDialog {
 public:
  /// The newest release up to this version, else the changelog's web page.
  static Task<> show();
  /// These releases. `since` is the version that the user ran before them, if they ran one.
  static Task<> show(std::vector<ChangelogRelease> releases, std::optional<QString> since);
};
