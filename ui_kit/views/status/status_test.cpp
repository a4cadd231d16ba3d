/*
 * Checks the storage fractions, the orb's looks and its resting, and the behaviour of the banner
 * and the drop zone. The pure functions are compared with exact values, while the views are built
 * from QML in a driver window and then resized, clicked or changed through properties. Effects
 * that may take a while are waited for.
 */
#include <gtest/gtest.h>

#include "testing/view_driver.h"
#include "ui_kit/theme/motion.h"
#include "ui_kit/views/status/preview_orb.h"
#include "ui_kit/views/status/storage_split.h"

TEST(StorageSplit, FitsWhateverIsReported) {
  EXPECT_EQ(StorageSplit::of(100, 20, 30), (StorageSplit{0.3, 0.5, 0.2}));
  // More free bytes than the total are cut to 100, which leaves nothing for the program.
  EXPECT_EQ(StorageSplit::of(100, 500, 30), (StorageSplit{0, 0, 1}));
  // The program's 300 bytes are cut to the 80 that are not free.
  EXPECT_EQ(StorageSplit::of(100, 20, 300), (StorageSplit{0.8, 0, 0.2}));
  // A total of 0 is raised to 1 to avoid dividing by zero, and that one byte counts as others'.
  EXPECT_EQ(StorageSplit::of(0, 0, 0), (StorageSplit{0, 1, 0}));
}

TEST(PreviewOrb, EverySeedHasALookOfItsOwnThatStays) {
  const auto look = [](const QString& seed) { return PreviewOrb::draw(24, 0.3, PreviewOrb::shapeOf(seed)); };
  EXPECT_EQ(look("hello-1"), look("hello-1"));
  EXPECT_NE(look("hello-1"), look("hello-2"));
  // A full turn must end on the picture it began with, or the animation would jump.
  EXPECT_EQ(PreviewOrb::draw(24, 0, {}), PreviewOrb::draw(24, 1, {}));
}

TEST(OrvoStatusBanner, MovesItsButtonBelowTheTextWhereThereIsLittleRoom) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    OrvoStatusBanner {
      title: "Not here"; message: "Its sound is on another computer."
      action: OrvoButton { objectName: "download"; label: "Download" }
    })",
                  {}, QSize(600, 200));
  EXPECT_GT(view.middle("download").x(), 450);
  view.window().resize(380, 200);
  EXPECT_TRUE(view.waitFor([&] { return view.middle("download").x() < 200; }));
}

TEST(OrvoStatusBanner, ShowsOnlyItsNewestButton) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    OrvoStatusBanner {
      property bool running: false
      readonly property Item start: OrvoButton { objectName: "start"; label: "Download" }
      readonly property Item stop: OrvoButton { objectName: "stop"; label: "Cancel" }
      title: "Not here"; message: "Its sound is on another computer."
      action: running ? stop : start
    })");
  view.root()->setProperty("running", true);
  EXPECT_EQ(view.find("start"), nullptr);
  EXPECT_TRUE(view.item("stop")->isVisible());
}

TEST(OrvoDropZone, IsAButtonUnlessItHoldsOne) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    OrvoDropZone {
      property int clicks: 0
      property bool withButton: false
      readonly property Item button: OrvoButton { label: "Import" }
      icon: "equalizer"; canTap: true
      action: withButton ? button : null
      onClicked: clicks++
    })");
  view.click(QPoint(30, 30));
  view.root()->setProperty("withButton", true);
  view.click(QPoint(60, 30));
  // Only the first click counts: once the zone holds a button, a click on it no longer does.
  EXPECT_EQ(view.root()->property("clicks"), 1);
}

TEST(PreviewOrb, RestsOutOfSightAndWhereMotionIsReduced) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    Item { Item { width: 50; height: 50; clip: true; PreviewOrb { objectName: "orb"; active: true } } })",
                  {}, QSize(200, 200));
  auto* orb = qobject_cast<PreviewOrb*>(view.item("orb"));
  ASSERT_TRUE(view.waitFor([&] { return orb->isMoving(); }));
  // This is still inside the window of 200 but outside the clipping parent of 50, so it tests the
  // clipping.
  orb->setY(100);
  EXPECT_TRUE(view.waitFor([&] { return !orb->isMoving(); }));
  orb->setY(0);
  EXPECT_TRUE(view.waitFor([&] { return orb->isMoving(); }));
  Motion::instance().setReduced(true);
  EXPECT_FALSE(orb->isMoving());
  // The motion setting is shared by the process, so it is put back for the tests that follow.
  Motion::instance().setReduced(false);
}
