/*
 * Checks where a coach mark's bubble and caret go, how long a tour step finds its view, and which
 * menu answers Ctrl and a digit. The first two tests are plain geometry. The others load small QML
 * scenes, change properties on the root to open and close parts, and read the outcome from
 * properties that the scene's handlers write.
 */
#include <gtest/gtest.h>

#include "testing/view_driver.h"
#include "ui_kit/views/onboarding/coach_mark_bubble_border.h"
#include "ui_kit/views/onboarding/onboarding_target.h"

using enum CoachMarkDirections::Value;

TEST(CoachMark, StandsWhereItFits) {
  const QSizeF bubble(300, 150), screen(1000, 700);
  // The bubble keeps 8 from its target. Above a target at y 218 it starts at 218 - 8 - 150 = 60,
  // which is still accepted; at 217 it would start at 59, so it goes below, to 217 + 30 + 8 = 255.
  const struct {
    const char* what;
    QRectF target;
    CoachMarkDirection preferred;
    CoachMarkPlacement expected;
  } cases[] = {
      {"just below the top bar", {400, 218, 100, 30}, Above, {{300, 60}, Above, 150, true}},
      {"too near to the top bar", {400, 217, 100, 30}, Above, {{300, 255}, Below, 150, true}},
      {"at the left edge", {10, 300, 20, 20}, Below, {{8, 328}, Below, 19, true}},
      {"at the right edge", {960, 300, 30, 30}, Right, {{652, 240}, Left, 75, true}},
      {"larger than the screen", {0, 0, 1000, 700}, Below, {{350, 542}, Below, 150, false}},
  };
  // At the left edge the centred bubble would start at 20 - 150 = -130 and is held at 8; the caret
  // would then be at 12 but stops at 19. At the right edge there is no room for 300 more, so it
  // goes left, to 960 - 8 - 300 = 652, and its caret is measured downwards, 315 - 240 = 75.
  for (const auto& [what, target, preferred, expected] : cases)
    EXPECT_EQ(resolveCoachMarkPlacement(target, bubble, preferred, screen), expected) << what;
  // A bubble 30 wide can't keep its caret 19 away from both ends, so the caret stands in the
  // middle.
  const CoachMarkPlacement narrow = resolveCoachMarkPlacement({500, 300, 10, 10}, {30, 20}, Below, screen);
  EXPECT_EQ(narrow.caretCenter, 15);
}

TEST(CoachMark, ItsCaretReachesTowardsTheTarget) {
  // The caret adds 8 on the side that faces the target: a bubble above its target grows at the
  // bottom, from 100 to 108. The checks allow a difference of 1.
  const QRectF box(0, 0, 200, 100);
  const std::pair<CoachMarkDirection, QRectF> cases[] = {{Above, {0, 0, 200, 108}},
                                                         {Below, {0, -8, 200, 108}},
                                                         {Left, {0, 0, 208, 100}},
                                                         {Right, {-8, 0, 208, 100}}};
  for (const auto& [direction, reach] : cases) {
    const QRectF painted =
        CoachMarkBubbleBorder{.direction = direction, .caretCenter = 50}.outerPath(box).boundingRect();
    EXPECT_LE(std::abs(painted.left() - reach.left()), 1) << direction;
    EXPECT_LE(std::abs(painted.top() - reach.top()), 1) << direction;
    EXPECT_LE(std::abs(painted.right() - reach.right()), 1) << direction;
    EXPECT_LE(std::abs(painted.bottom() - reach.bottom()), 1) << direction;
  }
}

TEST(OnboardingTarget, IsFoundWhileItIsOnTheScreen) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    OnboardingTargetScope {
        id: scope
        property bool open: true
        width: 200; height: 200
        Lazy {
            active: scope.open
            Item { objectName: "upload"; OnboardingTarget { stepId: "home.upload" } }
        }
        Item { OnboardingTarget {} }
    })");
  auto* scope = qobject_cast<OnboardingTargetScope*>(view.root());
  EXPECT_EQ(scope->target("home.upload"), view.item("upload"));
  scope->setProperty("open", false);
  // Runs pending deferred deletions now, so that a view released with deleteLater() is gone before
  // the check.
  QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
  EXPECT_EQ(scope->target("home.upload"), nullptr);
}

TEST(MenuIndexKeys, CtrlAndADigitRunTheItemOfTheNewestMenu) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    Item {
        id: root
        property int below: -1
        property int run: -1
        property bool menuOpen: true
        width: 300; height: 200
        MenuIndexKeys { actions: [true]; onTriggered: index => root.below = index }
        MenuIndexKeys {
            id: keys
            objectName: "keys"
            visible: root.menuOpen
            actions: [true, false, true]
            onTriggered: index => root.run = index
            Item { MenuIndexBadge { objectName: "badge"; keys: keys; index: 2 } }
        }
        TextInput { objectName: "field"; y: 100; width: 100; height: 20 }
    })");
  // Sends the press alone, without a release of Ctrl that could hide the numbers between the
  // steps.
  const auto pressWhileCtrlIsHeld = [&](int key) {
    QKeyEvent press(QEvent::KeyPress, key, Qt::ControlModifier);
    QCoreApplication::sendEvent(&view.window(), &press);
  };
  const auto value = [&](const char* name) { return view.root()->property(name).toInt(); };
  QTest::keyPress(&view.window(), Qt::Key_Control);
  ASSERT_TRUE(view.waitFor([&] { return view.item("badge")->isVisible(); }));
  EXPECT_EQ(view.item("badge")->property("number").toInt(), 2);
  // No item has the number 5, so nothing runs and the numbers stay.
  pressWhileCtrlIsHeld(Qt::Key_5);
  EXPECT_EQ(value("run"), -1);
  EXPECT_TRUE(view.item("badge")->isVisible());
  // The disabled item at index 1 gets no number, so the key 2 means index 2. Running an item also
  // hides the numbers.
  pressWhileCtrlIsHeld(Qt::Key_2);
  EXPECT_EQ(value("run"), 2);
  EXPECT_FALSE(view.item("badge")->isVisible());
  QTest::keyRelease(&view.window(), Qt::Key_Control);

  view.root()->setProperty("run", -1);
  // Neither Ctrl with Shift nor a digit typed while a text field has the focus may run an item, in
  // this menu or the one below.
  view.key(Qt::Key_1, Qt::ControlModifier | Qt::ShiftModifier);
  view.click("field");
  view.key(Qt::Key_1, Qt::ControlModifier);
  EXPECT_EQ(value("run"), -1);
  EXPECT_EQ(value("below"), -1);

  view.item("field")->setFocus(false);
  // With the newer menu hidden, the keys fall to the older one, whose first item has index 0.
  view.root()->setProperty("menuOpen", false);
  view.key(Qt::Key_1, Qt::ControlModifier);
  EXPECT_EQ(value("below"), 0);
}

TEST(MenuIndexKeys, AHeldKeyRunsItsItemOnceAndNoneRunsBehindADialog) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    Item {
        id: root
        property string run
        property bool late: false
        property bool asking: false
        width: 300; height: 200
        onAskingChanged: asking ? dialog.show() : dialog.close()
        MenuIndexKeys { actions: [true]; onTriggered: root.run += "early " }
        MenuIndexKeys { visible: root.late; actions: [true, true]; onTriggered: root.run += "late " }
        AdaptiveModal { id: dialog; MenuIndexKeys { actions: [true]; onTriggered: root.run += "dialog " } }
    })");
  view.key(Qt::Key_1, Qt::ControlModifier);
  // The last argument marks the press as an automatic repeat, which must not add a second "early".
  QKeyEvent repeat(QEvent::KeyPress, Qt::Key_1, Qt::ControlModifier, {}, true);
  QCoreApplication::sendEvent(&view.window(), &repeat);
  view.root()->setProperty("asking", true);
  // This menu appears after the dialog opened, so it is the newest, yet it lies behind the dialog.
  // Ctrl+1 therefore goes to the dialog, and Ctrl+2 runs nothing although this menu has a second
  // item. It answers once the dialog has closed.
  view.root()->setProperty("late", true);
  view.key(Qt::Key_1, Qt::ControlModifier);
  view.key(Qt::Key_2, Qt::ControlModifier);
  view.root()->setProperty("asking", false);
  view.key(Qt::Key_1, Qt::ControlModifier);
  EXPECT_EQ(view.root()->property("run"), "early dialog late ");
}
