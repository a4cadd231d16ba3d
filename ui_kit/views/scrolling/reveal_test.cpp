/*
 * Checks by keyboard that a page scrolls just far enough to show the focused control.
 */
#include "ui_kit/views/scrolling/reveal.h"

#include <gtest/gtest.h>

#include "testing/view_driver.h"

TEST(Reveal, ThePageFollowsTabToControlsThatItDoesNotShow) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    Flickable {
      contentHeight: 900
      ControlSlider { objectName: "first"; y: 20; width: 200 }
      ControlSlider { objectName: "second"; y: 500; width: 200 }
      ControlSlider { objectName: "last"; y: 888; width: 200 }
    })",
                  {}, QSize(300, 150));
  const auto place = [&] { return view.root()->property("contentY").toDouble(); };
  view.item("first")->forceActiveFocus();
  view.key(Qt::Key_Tab);
  // The slider is 12 high and gets 8 of room below: 520 less the page's 150 is 370.
  EXPECT_EQ(place(), 500 + 12 + 8 - 150);
  view.key(Qt::Key_Tab);
  // It ends at 900, where the content does, so no room is added.
  EXPECT_EQ(place(), 900 - 150);
  view.key(Qt::Key_Backtab);
  EXPECT_EQ(place(), 500 - 8);
  view.item("first")->forceActiveFocus();
  view.click(QPoint(250, 100));
  view.item("last")->forceActiveFocus();  // Whoever sets the focus so decides where the page stands.
  EXPECT_LT(place(), 500);
}
