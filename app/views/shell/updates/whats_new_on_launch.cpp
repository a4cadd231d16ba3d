/*
 * Decides once per object whether to show release notes. The first arrival at Home starts run(),
 * which weighs the running version against the stored one, fetches releases, waits out an expired
 * session and may then open WhatsNewDialog. Exits that come before the running version is stored
 * leave the question to the next start.
 */
#include "app/views/shell/updates/whats_new_on_launch.h"

#include <QPointer>

#include "app/services/config/app_version.h"
#include "app/state/whats_new/launch_version_store.h"
#include "app/views/shell/updates/whats_new_dialog.h"

WhatsNewOnLaunch::WhatsNewOnLaunch(WindowHolders& holders, Preferences& preferences, AuthSession& auth)
    : holders_(holders), preferences_(preferences), auth_(auth) {
  connect(&holders, &WindowHolders::routeChanged, this, &WhatsNewOnLaunch::followRoute);
  followRoute();
}

void WhatsNewOnLaunch::followRoute() {
  // On other routes && stops before the exchange, so `hasRun_` is set only at Home.
  if (holders_.route() == RootRoute::Home && !std::exchange(hasRun_, true))
    launch(run(), "Looking for what's new");
}

Task<> WhatsNewOnLaunch::run() {
  const QPointer<WhatsNewOnLaunch> self(this);
  const QString version = AppVersion::ensure();
  LaunchVersionStore launches(preferences_);
  const WhatsNewDecision decision =
      LaunchVersionStore::decide(version, launches.read(), launches.hasSeenTour());
  if (decision.kind == WhatsNewDecision::Skip) co_return launches.write(version);

  const bool isFollowing = decision.kind == WhatsNewDecision::Since;
  const auto since = isFollowing ? std::optional(decision.since) : std::nullopt;
  // With a known earlier version the number of releases is not limited; otherwise just one is
  // asked for.
  const auto answer = co_await ChangelogService::instance().between(
      version, since, isFollowing ? std::nullopt : std::optional(1));
  // Example for the version test below: 2.3.0 runs while the answer's latest is 2.2.0, so this
  // ends without a write.
  if (self && answer) co_await waitForSession();
  // Until the site knows this version, and while nobody can work with it, the next start tries again.
  if (!self || !answer || compareSemver(version, answer->latestAppVersion) > 0) co_return;
  if (holders_.route() != RootRoute::Home) co_return;  // Whoever should have signed in again has logged out.
  const VersionCheckStatus status = holders_.versionCheck()->status();
  if (status == VersionCheckStatus::Maintenance || status == VersionCheckStatus::HardBlock) co_return;
  // Stored before the dialog opens, so quitting while it is open doesn't bring it back. Releases
  // without highlights are stored too, without a dialog.
  launches.write(version);
  if (std::ranges::any_of(answer->releases, [](const auto& release) { return !release.highlights.empty(); }))
    co_await WhatsNewDialog::show(answer->releases, since);
}

Task<> WhatsNewOnLaunch::waitForSession() {
  if (!auth_.isExpired()) co_return;
  const SharedResult<> renewed;
  expiry_ = auth_.onExpiredChange([renewed](bool expired) {
    if (!expired) renewed.set();
  });
  co_await renewed;
}
