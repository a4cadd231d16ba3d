/*
 * Loads small QML scenes with the icon switch, the cross-fade and the section header of the
 * effects panel, then checks what clicks, property changes and hovering do to them. What may take
 * time to settle is polled with waitFor().
 */
#include "testing/view_driver.h"

namespace {

/// An icon switch between "a" and "b" that remembers what was asked for.
QByteArray switchWith(const char* settings) {
  // The settings become the last lines of the switch's body, and the tail closes both the switch
  // and the item around it. The handler records each request without writing `value`.
  return QByteArray(R"(import QtQuick
import Orvo.EditorFrame
Item {
    width: 300; height: 100
    property var asked: []
    EffectsIconSwitch {
        objectName: "switch"
        y: 40
        first: ({value: "a", icon: "plus", label: "A"})
        second: ({value: "b", icon: "minus", label: "B"})
        onChanged: value => parent.asked = [...parent.asked, value]
        )") +
         settings + "\n}}";
}

}  // namespace

// Clicks A and then B in each case. With "a" chosen only "b" is asked for; with neither chosen
// both are, in the order of the clicks; a disabled switch asks for nothing.
TEST(EffectsIconSwitch, AsksOnlyForTheOptionThatIsNotChosen) {
  const struct {
    const char* settings;
    QStringList asked;
  } cases[] = {{"value: \"a\"", {"b"}},
               {"value: \"b\"", {"a"}},
               {"value: \"neither\"", {"a", "b"}},
               {"value: \"a\"; enabled: false", {}}};
  for (const auto& [settings, asked] : cases) {
    // A new scene for each case, so `asked` starts out empty.
    ViewDriver view(switchWith(settings));
    view.click("optionA");
    view.click("optionB");
    EXPECT_EQ(view.root()->property("asked").toStringList(), asked) << settings;
  }
}

TEST(EffectsCrossFade, TheOtherViewTakesTheFirstOnesPlaceAndHeight) {
  ViewDriver view(R"(import QtQuick
import Orvo.EditorFrame
Item {
    width: 300; height: 200
    EffectsCrossFade {
        objectName: "fade"
        width: 300
        showsSecond: false
        first: Item { objectName: "first"; implicitHeight: 40 }
        second: Item { objectName: "second"; implicitHeight: 90 }
    }
})");
  QQuickItem* fade = view.item("fade");
  EXPECT_EQ(fade->implicitHeight(), 40);
  // The hidden view isn't there until it is asked for.
  EXPECT_FALSE(view.find("second"));
  fade->setProperty("showsSecond", true);
  // Both are polled together: the change is over when the height is the second view's 90 and the
  // first view is gone.
  EXPECT_TRUE(view.waitFor([&] { return fade->implicitHeight() == 90 && !view.find("first"); }));
  // The second view sets no width of its own, so 300 must come from the fade.
  EXPECT_EQ(view.item("second")->width(), 300);
}

TEST(EffectsSectionHeader, LightsUpOnlyWhenItHasSomethingToExplain) {
  for (const bool described : {true, false}) {
    ViewDriver view(QStringLiteral(R"(import QtQuick
import Orvo.EditorFrame
Item {
    width: 400; height: 200
    EffectsSectionHeader {
        objectName: "header"
        y: 120; width: 300
        icon: "wind"; title: "Breaths"; expandTitle: true; description: "%1"
    }
})")
                        .arg(described ? "Quietens them" : "")
                        .toUtf8());
    // Both cases are hovered; only the description differs.
    view.hover("header");
    if (!described) {
      EXPECT_FALSE(view.find("effectsCue"));
      continue;
    }
    EXPECT_TRUE(view.waitFor([&] { return view.find("effectsCue"); }));
    EXPECT_TRUE(view.waitFor([&] { return view.find("tooltip") && view.item("tooltip")->isVisible(); }));
    EXPECT_LT(view.item("tooltip")->y(), 120);  // Above it.
  }
}
