/*
 * Drives a list of 100 rows, 20 pixels each, in a view 200 high, and checks its contentY after
 * each gesture.
 */
#include <gtest/gtest.h>

#include "testing/view_driver.h"

TEST(OrvoScrollbar, ScrollsByWheelAndThumbButNotByDraggingTheContent) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    Item {
        width: 300; height: 200
        ListView {
            id: list
            objectName: "list"
            anchors.fill: parent
            model: 100
            delegate: Rectangle { width: 280; height: 20 }
            OrvoScrollbar { objectName: "bar"; view: list }
        }
    })");
  const auto place = [&] { return view.item("list")->property("contentY").toDouble(); };
  view.drag({100, 150}, {100, 20});
  EXPECT_EQ(place(), 0);
  view.wheel("list", {0, -120});
  EXPECT_EQ(place(), 100);
  view.wheel("list", {0, 1200});
  EXPECT_EQ(place(), 0);
  // The 2000 pixels of rows less the view's 200 leave 1800 as the furthest place.
  view.drag({295, 5}, {295, 400});
  EXPECT_EQ(place(), 1800);
  view.click(QPoint(295, 20));
  EXPECT_EQ(place(), 1800 - 160);
}
