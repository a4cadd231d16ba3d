/*
 * Loads small QML scenes with a PopoverToolbar and drives them by click, key and wheel. The scenes
 * write what happened into a string property of their root, which the tests compare at the end;
 * sizes and places are read from the items themselves.
 */
#include <gtest/gtest.h>

#include "testing/view_driver.h"

// "Cut" is disabled but still holds number 1, so Ctrl+1 does nothing and Ctrl+2 runs "Volume". One
// click and one key on "Volume" give "vv".
TEST(PopoverToolbar, ItsItemsRunByClickAndByNumberUnlessTheyAreDisabled) {
  for (const char* layout : {"Horizontal", "Vertical"}) {
    SCOPED_TRACE(layout);
    // The scene is put together around the layout's name, so both layouts run the same checks.
    ViewDriver view(QByteArray(R"(
      import QtQuick
      import Orvo.Kit
      Item {
          id: root
          property string run
          width: 500; height: 300
          PopoverToolbar {
              objectName: "bar"
              x: 20; y: 100
              enableIndexKeys: true
              layout: PopoverToolbarLayout.)") +
                    layout + R"(
              items: [
                  PopoverToolbarItem { key: "cut"; label: "Cut"; icon: "cut"; enabled: false; onTriggered: root.run += "c" },
                  PopoverToolbarItem {
                      key: "volume"; label: "Volume"; icon: "volume_full"; onTriggered: root.run += "v"
                      attachmentShown: root.run !== ""
                      attachment: Rectangle { objectName: "panel"; implicitWidth: 100; implicitHeight: 42 }
                  }
              ]
          }
      })");
    view.click("cut");
    view.click("volume");
    view.key(Qt::Key_1, Qt::ControlModifier);
    view.key(Qt::Key_2, Qt::ControlModifier);
    EXPECT_EQ(view.root()->property("run"), "vv");
    // The place of the attachment is checked for the pill only.
    if (QString(layout) == "Vertical") continue;
    const QQuickItem *panel = view.item("panel"), *button = view.item("volume");
    // The panel is 42 high, so the point at y = 42 is its lower edge, which must end 8 above the
    // button. It is shown because `run` is no longer empty after the first action.
    EXPECT_EQ(panel->mapToScene({0, 42}).y(), button->mapToScene({0, 0}).y() - 8);
  }
}

// The bar lies inside a MouseArea that notes presses and wheel turns. Whatever the bar let through
// would end up in `told`.
TEST(PopoverToolbar, NothingReachesTheViewsBehindIt) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    MouseArea {
        property string told
        width: 300; height: 200
        onPressed: told += "pressed "
        onWheel: told += "wheel "
        PopoverToolbar { objectName: "bar"; y: 100; items: PopoverToolbarItem { label: "Cut"; icon: "cut" } }
    })");
  // The bar starts at y = 100, so this presses two pixels below its upper edge, halfway across,
  // and not in its middle.
  view.click(QPoint(view.middle("bar").x(), 102));
  view.wheel("bar", {0, 120});
  EXPECT_EQ(view.root()->property("told"), "");
}

// "Change speaker" is the longest label and disappears with its item, but minWidthLabels still
// names it, so the card must stay as wide.
TEST(PopoverToolbar, ACardKeepsItsWidthWhenItsItemsChange) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    Item {
        width: 300; height: 200
        PopoverToolbar {
            objectName: "bar"
            layout: PopoverToolbarLayout.Vertical
            minWidthLabels: ["Change speaker", "Adjust"]
            property bool known: true
            items: known ? [change, adjust] : [adjust]
            PopoverToolbarItem { id: change; label: "Change speaker"; icon: "edit" }
            PopoverToolbarItem { id: adjust; label: "Adjust"; icon: "edit" }
        }
    })");
  const QSizeF before = view.item("bar")->size();
  view.item("bar")->setProperty("known", false);
  // The smaller height shows that the new items have been laid out. Comparing the width before
  // that would pass without testing anything.
  EXPECT_TRUE(view.waitFor([&] { return view.item("bar")->height() < before.height(); }));
  EXPECT_EQ(view.item("bar")->width(), before.width());
}
