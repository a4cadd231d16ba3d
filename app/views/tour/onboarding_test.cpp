/*
 * Leads the tour through a small page made for these tests. The page has three targets in plain
 * sight, one of which can be hidden, and a fourth that is clipped. Each test that shows a tour
 * starts it with load() and then tells the steps apart by the title in the bubble.
 */
#include <gtest/gtest.h>

#include "app/state/onboarding/onboarding_cubit.h"
#include "app/views/tour/onboarding_copy.h"
#include "core/state/preferences.h"
#include "testing/print_text.h"
#include "testing/shoot_both.h"
#include "ui_kit/views/dialogs/ui_helpers.h"

namespace {

struct Tour : testing::Test {
  // The order of these members matters: the cubit is made with the preferences, and the view gets
  // a bare pointer to the cubit. They are destroyed the other way round, the view first.
  Preferences preferences;
  std::shared_ptr<OnboardingCubit> tours = std::make_shared<OnboardingCubit>(preferences);
  ViewDriver view{R"(
import QtQuick
import Orvo.Kit
import Orvo.TourViews
Rectangle {
    id: root
    required property var tours
    property bool showsFolders: true
    property int clicks: 0
    color: Theme.bg0
    OnboardingHost {
        anchors.fill: parent
        tours: root.tours
        Column {
            x: 20; y: 80; spacing: 12
            OrvoButton { label: "Import"; onClicked: root.clicks++; OnboardingTarget { stepId: "home.upload" } }
            OrvoTextField { objectName: "field"; width: 300; OnboardingTarget { stepId: "home.search" } }
            OrvoButton { label: "Folders"; visible: root.showsFolders; OnboardingTarget { stepId: "home.folders" } }
            Item { width: 200; height: 10; clip: true
                OrvoButton { label: "Cut off"; OnboardingTarget { stepId: "home.people" } }
            }
        }
    }
})",
                  {{"tours", QVariant::fromValue(tours.get())}},
                  QSize(900, 600)};

  // Waits, since a step appears only with a later frame. An empty id waits for the bubble to be
  // gone.
  bool shows(const QString& stepId) {
    const QString title = onboardingCopy(stepId).title;
    return view.waitFor([&] {
      const QQuickItem* mark = view.find("coachMark");
      return stepId.isEmpty() ? !mark : mark && mark->property("title") == title;
    });
  }
  QString button() { return view.item("coachMarkPrimary")->property("label").toString(); }
};

}  // namespace

TEST_F(Tour, EveryStepHasItsWords) {
  // Walks the cubit's own list, so a step that was added without words fails here with its id.
  for (const OnboardingStepDef& step : OnboardingCubit::steps())
    EXPECT_FALSE(onboardingCopy(step.id).body.isEmpty()) << step.id.toStdString();
}

TEST_F(Tour, LeadsThroughWhatIsOnTheScreenOnce) {
  tours->load();
  ASSERT_TRUE(shows("home.upload"));
  shootBoth(view, "tour");
  EXPECT_EQ(button(), "Next");
  view.click("coachMarkPrimary");
  ASSERT_TRUE(shows("home.search"));
  // The point lies on the Import button, 40 px right of the column's corner and 10 px below it, so
  // a click that got through would be counted.
  view.click(QPoint(60, 90));  // A click beside the bubble goes on, and reaches nothing.
  EXPECT_EQ(view.root()->property("clicks"), 0);
  ASSERT_TRUE(shows("home.folders"));
  // Hiding the target only takes the bubble away. The step is still pending, and comes back with
  // its view.
  view.root()->setProperty("showsFolders", false);
  EXPECT_TRUE(shows("")) << "what is cut off or hidden isn't explained";
  view.root()->setProperty("showsFolders", true);
  ASSERT_TRUE(shows("home.folders"));
  view.click("coachMarkSkip");
  EXPECT_TRUE(shows(""));
  EXPECT_EQ(preferences.truth("onboarding_dismissed"), true);
}

TEST_F(Tour, WaitsForDialogsAndForWhoeverTypes) {
  view.click("field");
  tours->load();
  view.type("a");
  // shows("") is true at once while there is no bubble, so without this pause one that came late
  // would go unnoticed.
  QTest::qWait(50);  // A few frames.
  EXPECT_TRUE(shows(""));
  view.click(QPoint(800, 500));
  ASSERT_TRUE(shows("home.upload"));
  auto question = UIHelpers::showConfirmBottomSheet({.title = "Sure?", .actionText = "Yes"});
  EXPECT_TRUE(shows(""));
  // Escape goes to the dialog and not to the tour, whose step is there again afterwards.
  view.key(Qt::Key_Escape);
  EXPECT_TRUE(shows("home.upload"));
}

TEST_F(Tour, IsLedByKeysToo) {
  tours->load();
  ASSERT_TRUE(shows("home.upload"));
  view.key(Qt::Key_Return);
  ASSERT_TRUE(shows("home.search"));
  // Tab leads to what can be pressed here, and not to the page behind it.
  for (const char* button : {"coachMarkSkip", "coachMarkPrimary", "coachMarkSkip"}) {
    // The third round comes back to the first button, so the focus goes in a circle.
    view.key(Qt::Key_Tab);
    EXPECT_TRUE(view.item(button)->hasActiveFocus()) << button;
  }
  // The focus rests on Skip now, so Return presses that instead of going on to the next step.
  view.key(Qt::Key_Return);
  EXPECT_TRUE(shows(""));
  EXPECT_EQ(preferences.truth("onboarding_dismissed"), true);
}
