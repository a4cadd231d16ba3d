/*
 * Checks that the controls report a wish without changing their own value, and that a busy one
 * stays silent.
 */
#include <gtest/gtest.h>

#include "testing/view_driver.h"

TEST(Switches, OnlyAskForAChangeAndNotWhileTheyAreBusy) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    Column {
      id: root
      property string told
      OrvoSwitch { objectName: "switch"; value: true; onChanged: value => root.told += value + " " }
      OrvoCheckbox { objectName: "box"; value: true; label: "Once"; onChanged: value => root.told += value + " " }
      OrvoAutoToggle { objectName: "auto"; value: false; onClicked: { root.told += "auto "; busy = true } }
    })",
                  {}, QSize(200, 100));
  // The switch says "false" twice because its value stays true; the second click on "auto" finds
  // it busy.
  for (const char* control : {"switch", "switch", "box", "auto", "auto"}) view.click(control);
  EXPECT_EQ(view.root()->property("told"), "false false false auto ");
}
