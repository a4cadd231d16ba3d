/*
 * Shows releases in a modal. Both show() overloads claim a file-wide flag and hand over to
 * showReleases(), which fills the view and awaits its end. The overload without arguments first
 * asks the changelog service for a release and opens the web page when it gets none.
 */
#include "app/views/shell/updates/whats_new_dialog.h"

#include "app/l10n/app_localizations.h"
#include "app/services/config/app_version.h"
#include "app/state/whats_new/whats_new_items.h"
#include "app/views/shell/external_links.h"
#include "ui_kit/views/dialogs/ui_helpers.h"
#include "ui_kit/views/overlay/create_view.h"

namespace {

constexpr double width = 480;
bool isShowing = false;

// Clears the flag when the coroutine that holds it ends, whichever way it ends.
struct Showing {
  Showing() { isShowing = true; }
  ~Showing() { isShowing = false; }
};

Task<> showReleases(std::vector<ChangelogRelease> releases, QString since) {
  // The label names the first release in the list; an empty list falls back to the running
  // version.
  const QString version = releases.empty() ? AppVersion::ensure() : releases.front().version;
  const WhatsNewStrings strings{.title = "What's new",
                                .subtitle = "A few things that got better in this version.",
                                .versionLabel = AppLocalizations::whatsNewVersion(version),
                                .learnMore = "Learn more",
                                .seeAllChanges = "See all changes",
                                .done = "Got it",
                                .caughtUpTitle = "You're all caught up",
                                .caughtUpBody = "New features will show up here after an update."};
  // `releaseUrl` is filled for exactly one release; with none or several it stays empty.
  co_await UIHelpers::showAdaptiveModal(
      viewFile("ShellViews", "WhatsNewView"),
      {{"items", QVariant::fromValue(whatsNewItems(releases))},
       {"strings", QVariant::fromValue(strings)},
       {"since", since},
       {"version", AppVersion::ensure()},
       {"releaseUrl", releases.size() == 1 ? releases.front().url : QString()}},
      width);
}

}  // namespace

Task<> WhatsNewDialog::show() {
  if (isShowing) co_return;
  // Claimed before the first await, so a second call during the request returns at once.
  const Showing showing;
  const auto newest = co_await ChangelogService::instance().latestUpTo(AppVersion::ensure());
  if (!newest) co_return ExternalLinks::openChangelog();
  co_await showReleases({*newest}, {});
}

Task<> WhatsNewDialog::show(std::vector<ChangelogRelease> releases, std::optional<QString> since) {
  if (isShowing) co_return;
  const Showing showing;
  co_await showReleases(std::move(releases), since.value_or(QString()));
}
