/*
 * Checks progress views as they are built from QML: the percentage they write, what screen readers
 * get, and that a hidden spinner lets the window rest.
 */
#include <gtest/gtest.h>

#include <QSignalSpy>

#include "testing/view_driver.h"

TEST(MiniProgressBar, FollowsItsValueAlsoAroundTimesInWhichNobodyKnowsIt) {
  ViewDriver view("Kit", "MiniProgressBar", {{"label", "Exporting"}, {"animationDuration", 20}});
  const auto percentage = [&] { return view.item("percentage")->property("text").toString(); };
  // 7 is held at the end, 100%. The 0.5 after the unknown value shows that the text comes back.
  const std::pair<double, const char*> steps[] = {{0.3, "30%"}, {qQNaN(), ""}, {0.5, "50%"}, {7, "100%"}};
  for (const auto& [value, text] : steps) {
    view.root()->setProperty("value", value);
    EXPECT_TRUE(view.waitFor([&] { return percentage() == text; })) << percentage().toStdString();
  }
}

TEST(MiniProgressBar, BeginsAtItsFirstValueAndTakesItsTimeToTheNext) {
  ViewDriver view("Kit", "MiniProgressBar",
                  {{"label", "Exporting"}, {"value", 0.4}, {"animationDuration", 600000}});
  EXPECT_EQ(view.item("percentage")->property("text"), "40%");
  view.root()->setProperty("value", 0.9);
  EXPECT_EQ(view.item("percentage")->property("text"), "40%");
}

TEST(ProgressRail, ScreenReadersHearHowFarItIs) {
  ViewDriver view("Kit", "ProgressRail", {{"value", 0.456}});
  QAccessibleInterface* bar = QAccessible::queryAccessibleInterface(view.root());
  ASSERT_TRUE(bar && bar->valueInterface());
  // 45.6 is rounded, not cut to 45.
  EXPECT_EQ(bar->valueInterface()->currentValue(), 46);
  EXPECT_EQ(view.root()->metaObject()->indexOfSignal("valueChanged()"), -1) << "Qt tells of each frame then";
  view.root()->setProperty("value", qQNaN());
  EXPECT_FALSE(bar->valueInterface()) << "nobody knows";
}

TEST(ProgressSpinner, TurnsWhileItIsSeenAndDrawsNothingElse) {
  ViewDriver view("Kit", "ProgressSpinner");
  QSignalSpy frames(&view.window(), &QQuickWindow::afterAnimating);
  EXPECT_TRUE(view.waitFor([&] { return frames.size() > 5; }));
  view.root()->setProperty("visible", false);
  // Frames under way may still arrive after hiding, so each try starts counting anew and wants 100
  // ms without one.
  EXPECT_TRUE(view.waitFor([&] {
    frames.clear();
    QTest::qWait(100);
    return frames.isEmpty();
  }));
}
