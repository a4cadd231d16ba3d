/*
 * Double-clicks through a real QML window to check which item gets the second press, and that the
 * focus survives it.
 */
#include "ui_kit/window/double_click.h"

#include <gtest/gtest.h>

#include "testing/view_driver.h"

TEST(DoubleClick, GivesBothPressesToTheSameThing) {
  // The page goes away in two ways: a hidden item can still be asked whether it shows, a destroyed
  // one leaves a null pointer.
  for (const QByteArray leave : {"visible = false", "destroy()"}) {
    ViewDriver view(R"(
      import QtQuick
      import Orvo.Kit
      Item {
        width: 400; height: 300
        property int stays: 0
        property int presses: 0
        property int clicks: 0
        MouseArea { objectName: "sound"; width: 200; height: 100; onPressed: parent.presses++ }
        OrvoButton { objectName: "export"; label: "Export"; onClicked: parent.clicks++ }
        Rectangle {
          id: page
          width: 200; height: 100
          OrvoButton { objectName: "edit"; label: "Edit"; onClicked: page.)" +
                    leave + R"( }
        }
        OrvoButton { objectName: "next"; y: 200; label: "Next"; onClicked: parent.stays++ }
      })");
    const auto count = [&](const char* name) { return view.root()->property(name).toInt(); };
    view.doubleClick("next");
    EXPECT_EQ(count("stays"), 2) << "it was still there";
    // The first click removes the page, which uncovers the export button and the sound area in the
    // same place. Neither may get the second press, but both must answer to the clicks of their
    // own that follow.
    view.doubleClick("edit");
    EXPECT_EQ(count("clicks"), 0) << "it came in the place of what was clicked";
    view.click("export");
    EXPECT_EQ(count("clicks"), 1);
    EXPECT_EQ(count("presses"), 0);
    view.click("sound");
    EXPECT_EQ(count("presses"), 1);
  }
}

TEST(DoubleClick, LeavesTheFocusWhereTheFirstClickBroughtIt) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    Item {
      width: 400; height: 300
      OrvoButton {
        objectName: "who"; label: "Unknown"
        onClicked: if (!name.visible) { name.visible = true; name.forceActiveFocus() }
      }
      TextInput { id: name; objectName: "name"; y: 100; width: 200; height: 30; visible: false }
    })");
  // The button stays, so it gets the second press as well; that must not take the focus from the
  // field which the first click has shown. A later click on empty space does.
  view.doubleClick("who");
  EXPECT_TRUE(view.item("name")->hasActiveFocus());
  view.click(QPoint(300, 250));
  EXPECT_FALSE(view.item("name")->hasActiveFocus());
}
