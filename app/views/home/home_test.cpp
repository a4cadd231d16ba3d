#include <gtest/gtest.h>

#include "app/state/holders/account_holders.h"
#include "testing/print_text.h"
#include "testing/test_session.h"
#include "testing/view_driver.h"
#include "ui_kit/theme/theme.h"

namespace {

/// Saves the window once dark and once light, for people to look at.
void shootBoth(ViewDriver& view, const QString& name) {
  for (const bool dark : {true, false}) {
    Theme::instance().setDark(dark);
    view.shoot(name + (dark ? "-dark" : "-light"));
  }
  Theme::instance().setDark(true);
}

struct Home : testing::Test {
  TestSession session;
  std::shared_ptr<NavigationCubit> navigation = std::make_shared<NavigationCubit>();
  std::shared_ptr<DetailPaneCubit> detailPane = std::make_shared<DetailPaneCubit>();
  std::unique_ptr<AccountHolders> account;
  std::unique_ptr<ViewDriver> view;

  Home() {
    session.signIn("ann");
    account = std::make_unique<AccountHolders>(AccountHolders::Window{session.cubit, navigation, detailPane},
                                               session.auth, session.preferences,
                                               RecordingCubit::Services{.auth = session.auth,
                                                                        .analytics = session.analytics,
                                                                        .maintenance = session.maintenance,
                                                                        .preferences = session.preferences,
                                                                        .clock = SystemClock::instance()});
  }
  void open() {
    view = std::make_unique<ViewDriver>("HomeViews", "HomePage",
                                        QVariantMap{{"account", QVariant::fromValue(account.get())}},
                                        QSize(1300, 768));
  }
  void add(const QString& id, const QString& title, RecordingStatus status = RecordingStatus::Ready,
           const QString& folder = {}) {
    session.run(
        "INSERT INTO recordings(id, owner_id, title, status, folder_id, duration, created_at, last_modified) "
        "VALUES "
        "(?1, 'ann', ?2, ?3, ?4, 2530, '2026-03-0' || (10 - ?1) || 'T10:00:00Z', ?5)",
        {id, title, QString::number(codeOf(status)), folder, storedNow()});
  }
};

}  // namespace

TEST_F(Home, Pictures) {
  open();
  shootBoth(*view, "home-empty");
  session.run(
      "INSERT INTO folders(id, owner_id, title, icon, color, created_at) VALUES ('f', 'ann', 'Season 2', "
      "'folder', '#8B5CF6', '2026-01-01')");
  add("1", "Field notes from the harbour with a rather long title that wraps", RecordingStatus::Transcoding);
  add("2", "Interview with Noor", RecordingStatus::Ready, "f");
  add("3", "Pilot episode");
  add("4", "Trailer", RecordingStatus::UploadFailed);
  view->waitFor([&] { return account->recordings()->hasSelectedPodcast(); });
  QTest::qWait(400);
  shootBoth(*view, "home-importing");
  navigation->navigateToFolder("f");
  QTest::qWait(400);
  shootBoth(*view, "home-folder");
}
