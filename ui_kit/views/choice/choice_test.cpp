/*
 * Checks the arithmetic of the gliding highlight against fixed numbers, then drives a dropdown and
 * a segmented control in a QML scene. Both controls show the root's `chosen` and report back
 * through its choose(), which counts the call before it stores the value. Setting `chosen` from a
 * test goes round that count, so `reports` tells what the controls themselves did. The fixture
 * makes a new scene for each test and turns reduced motion on around it.
 */
#include <gtest/gtest.h>

#include <QAccessible>

#include "testing/view_driver.h"
#include "ui_kit/theme/motion.h"
#include "ui_kit/views/choice/selection_glide.h"

namespace {

// At 0.2 the trailing edge has not left yet, and at 0.8 the leading one has arrived, which is why
// one number of the span equals an end value there.
TEST(SelectionGlide, TheEdgeInTheDirectionOfTravelLeads) {
  struct {
    const char* what;
    QVector2D from, to;
    double t;
    QVector2D span;
  } const cases[] = {
      {"start", {0, 1}, {2, 3}, 0, {0, 1}},
      {"forward, the end moves first", {0, 1}, {2, 3}, 0.2, {0, 1.174}},
      {"forward, the end is there", {0, 1}, {2, 3}, 0.8, {1.863, 3}},
      {"back, the start is there", {2, 3}, {0, 1}, 0.8, {0, 1.137}},
      {"end", {0, 1}, {2, 3}, 1, {2, 3}},
  };
  for (const auto& c : cases) {
    const QVector2D span = SelectionGlide::span(c.from, c.to, c.t);
    EXPECT_NEAR(span.x(), c.span.x(), 1e-3) << c.what;
    EXPECT_NEAR(span.y(), c.span.y(), 1e-3) << c.what;
  }
}

const QByteArray scene = R"(
import QtQuick
import Orvo.Kit

Rectangle {
    id: root

    property var chosen: 1
    property int reports: 0

    function choose(value) { reports++; chosen = value; }

    width: 600
    height: 400
    color: Theme.bg0

    OrvoDropdown {
        objectName: "box"
        x: 20; y: 20
        width: 300
        value: root.chosen
        items: [{ value: 0, label: "None" }, { value: 1, label: "Some" }, { value: 2, label: "All" }]
        onChanged: value => root.choose(value)
    }
    OrvoSegmentedControl {
        objectName: "segments"
        label: "Noise"
        x: 20; y: 300
        width: 302
        value: root.chosen
        options: [{ value: 0, label: "Off" }, { value: 1, label: "On" }, { value: 2, label: "Locked", enabled: false }]
        onChanged: value => root.choose(value)
    }
}
)";

struct Choices : testing::Test {
  ViewDriver view{scene};

  // Motion is one shared instance, so TearDown() must undo this or later tests would run with
  // reduced motion too.
  void SetUp() override { Motion::instance().setReduced(true); }
  void TearDown() override { Motion::instance().setReduced(false); }
  int number(const char* name) { return view.root()->property(name).toInt(); }
  bool open() { return view.item("box")->property("open").toBool(); }
};

TEST_F(Choices, ASelectBoxIsUsedWithPointerAndKeys) {
  view.click("box");
  ASSERT_TRUE(open());
  view.shoot("dropdown-dark");
  view.click("optionAll");
  EXPECT_EQ(number("chosen"), 2);
  EXPECT_FALSE(open());
  view.click("box");
  view.key(Qt::Key_Up);
  view.key(Qt::Key_Up);
  // The choice was 2, so two presses reach 0, and this one must not wrap round to the end.
  view.key(Qt::Key_Up);
  view.key(Qt::Key_Return);
  EXPECT_EQ(number("chosen"), 0);
  view.click("box");
  view.key(Qt::Key_Escape);
  EXPECT_FALSE(open());
  view.click("box");
  view.click("box");
  EXPECT_FALSE(open());
  view.click("box");
  view.wheel("segments", {0, -120});  // What lies behind may move away from its menu.
  EXPECT_FALSE(open());
  view.item("box")->setProperty("usable", false);
  view.click("box");
  EXPECT_FALSE(open());
  // One report for "All" and one for "None"; Escape, the second click, the wheel and the unusable
  // box add none.
  EXPECT_EQ(number("reports"), 2);
}

TEST_F(Choices, ALongMenuOpensWithItsChoiceInSight) {
  QVariantList items;
  for (int i = 0; i < 40; i++) items << QVariantMap{{"value", i}, {"label", QString::number(i)}};
  view.item("box")->setProperty("items", items);
  view.root()->setProperty("chosen", 30);
  view.click("box");
  view.click("option30");
  // Picking the value that is already chosen still reports, while the setProperty() above did not
  // count.
  EXPECT_EQ(number("reports"), 1);
  EXPECT_EQ(number("chosen"), 30);
  view.item("box")->setY(160);
  view.doubleClick("box");  // By the second press the menu covers it.
  EXPECT_TRUE(open());
  EXPECT_EQ(number("reports"), 1);
  view.click("option29");
  EXPECT_EQ(number("chosen"), 29);
}

TEST_F(Choices, TheIndicatorFollowsTheValueAndADisabledSegmentDoesNothing) {
  const auto left = [&] { return view.item("orvo_segmented_indicator")->x(); };
  // The value 1 is the middle segment: it lies 100 to the right of the first, whose indicator
  // stands at 2.
  EXPECT_EQ(left(), 102);
  view.click("segmentLocked");
  EXPECT_EQ(number("reports"), 0);
  view.click("segmentOff");
  EXPECT_TRUE(view.waitFor([&] { return left() == 2; }));
  view.item("segmentOn")->forceActiveFocus();
  view.key(Qt::Key_Space);
  EXPECT_EQ(number("chosen"), 1);
  // No option has this value, so the indicator has nowhere to stand and fades.
  view.root()->setProperty("chosen", "something else");
  EXPECT_TRUE(view.waitFor([&] { return view.item("orvo_segmented_indicator")->opacity() == 0; }));
}

TEST_F(Choices, ASegmentIsHeardAsOneOfAGroup) {
  const QAccessibleInterface* segment = QAccessible::queryAccessibleInterface(view.item("segmentOn"));
  EXPECT_EQ(segment->role(), QAccessible::RadioButton);
  EXPECT_TRUE(segment->state().checked);
  EXPECT_EQ(segment->parent()->text(QAccessible::Name), "Noise");
}

}  // namespace
