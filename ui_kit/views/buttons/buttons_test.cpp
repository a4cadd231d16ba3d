/*
 * Checks buttons on two levels. Shape, look and shortcuts are tested as plain functions from a
 * style or text to a result, without a window. The button and its tooltip are tested in a view
 * built from QML, driven by mouse and properties, where waitFor() gives the tooltip time to come
 * or go.
 */
#include <gtest/gtest.h>

#include <QAccessible>

#include "testing/view_driver.h"
#include "ui_kit/theme/theme.h"
#include "ui_kit/views/buttons/button_look.h"
#include "ui_kit/views/buttons/orvo_shortcut.h"

TEST(ButtonShape, FollowsSizeAndContent) {
  const ButtonStyle iconOnly{.hasLabel = false, .hasIcon = true};
  // The style is taken by value, so each case starts from the same one and changes it alone.
  const auto with = [](ButtonStyle style, auto change) {
    change(style);
    return buttonShape(style);
  };
  EXPECT_EQ(buttonShape(iconOnly).height, 36);
  EXPECT_EQ(with(iconOnly, [](auto& s) { s.buttonSize = ButtonSize::Small; }).height, 24);
  EXPECT_EQ(with(iconOnly, [](auto& s) { s.buttonSize = ButtonSize::Small, s.keepFullHeight = true; }).height,
            32);
  // Compact outweighs the size: even a Large button comes to 24, the height of the Small one
  // above.
  EXPECT_EQ(with(iconOnly, [](auto& s) { s.buttonSize = ButtonSize::Large, s.compact = true; }).height, 24);
  const ButtonStyle both{.hasIcon = true};
  EXPECT_EQ(buttonShape(both), (ButtonShape{false, 36, 20, 24, 24, 24, 8}));
  // Against the line before, only the last two numbers move: 24 to 30 and 8 to 4.
  EXPECT_EQ(with(both, [](auto& s) { s.fullWidth = true; }), (ButtonShape{false, 36, 20, 24, 24, 30, 4}));
  EXPECT_TRUE(with(both, [](auto& s) { s.variant = ButtonVariant::Ghost; }).plain);
  // A ghost with icon and label loses its box, and ghostChip alone brings it back.
  EXPECT_FALSE(with(both, [](auto& s) { s.variant = ButtonVariant::Ghost, s.ghostChip = true; }).plain);
}

TEST(ButtonLook, TheFirstColorFamilyWinsAndOwnColorsHoldAtRest) {
  const AppColorsExt roles = AppColorsExt::forBrightness(true);
  // Two families are set at once, so the colour expected below shows that destructive is asked
  // before ai.
  const ButtonStyle both{.destructive = true, .ai = true};
  EXPECT_EQ(buttonLook(both, PointerState::Rest, roles).background.rgba(), 0xFFB7353A);
  // The gradient variant goes before the families: its ground is bg1 although destructive is set.
  const ButtonStyle gradient{.variant = ButtonVariant::AiGradientOutlined, .destructive = true};
  EXPECT_EQ(buttonLook(gradient, PointerState::Rest, roles).background, roles.bg1);
  const ButtonStyle own{.backgroundColor = Qt::yellow};
  EXPECT_EQ(buttonLook(own, PointerState::Rest, roles).background, QColor(Qt::yellow));
  // Under the pointer the own colour gives way to the usual hover colour.
  EXPECT_EQ(buttonLook(own, PointerState::Hovered, roles).background, roles.accentShade);
}

TEST(OrvoShortcut, IsReadAndShownInOneOrder) {
  // Shift is named before alt here and shown after it, so the order comes from display(), which
  // also turns the label into a capital.
  const OrvoShortcut all{.label = "z", .primary = true, .shift = true, .alt = true};
  EXPECT_EQ(all.display(), "Ctrl+Alt+Shift+Z");
  EXPECT_EQ(OrvoShortcuts::of("Ctrl+Shift+N"), (OrvoShortcut{.label = "N", .primary = true, .shift = true}));
  // The second plus is the key itself. Splitting at every plus would leave no label.
  EXPECT_EQ(OrvoShortcuts::of("Ctrl++"), (OrvoShortcut{.label = "+", .primary = true}));
  EXPECT_EQ(OrvoShortcuts::of("Space").display(), "Space");
}

TEST(OrvoButton, TakesNoClickWhileDisabledOrLoadingAndStillExplainsItself) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    Item {
        id: root
        property int clicks: 0
        property int behind: 0
        width: 400; height: 200
        TapHandler { onTapped: root.behind++ }
        OrvoButton {
            objectName: "button"
            x: 100; y: 60
            label: "Export"
            tooltip: "Nothing to export"
            onClicked: root.clicks++
        }
    })");
  const auto clicks = [&] { return view.root()->property("clicks").toInt(); };
  // Fetched once and kept, so the last check of its state shows that the state is worked out on
  // each query.
  const QAccessibleInterface* told = QAccessible::queryAccessibleInterface(view.item("button"));
  EXPECT_EQ(told->text(QAccessible::Name), "Export");
  EXPECT_FALSE(told->state().disabled);
  view.click("button");
  EXPECT_EQ(clicks(), 1);
  view.item("button")->setProperty("loading", true);
  view.click("button");
  // Loading is taken back before the button is made unusable, so each of the two has to stop a
  // click by itself.
  view.item("button")->setProperty("loading", false);
  view.item("button")->setProperty("usable", false);
  view.click("button");
  EXPECT_EQ(clicks(), 1);
  EXPECT_TRUE(told->state().disabled);
  // The pointer first goes to a spot outside the button, so that hovering is a fresh entry.
  QTest::mouseMove(&view.window(), {5, 5});
  view.hover("button");
  EXPECT_TRUE(view.waitFor([&] { return view.find("tooltip") && view.find("tooltip")->isVisible(); }));
}

TEST(Tooltip, GoesWithTheButtonThatItExplains) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    Item {
        id: root
        property bool there: true
        width: 400; height: 200
        Repeater {
            model: root.there ? 1 : 0
            OrvoButton { objectName: "button"; x: 100; y: 60; label: "Export"; tooltip: "Save as a file" }
        }
    })");
  const auto isShown = [&] { return view.find("tooltip") && view.find("tooltip")->isVisible(); };
  QTest::mouseMove(&view.window(), {5, 5});
  view.hover("button");
  ASSERT_TRUE(view.waitFor(isShown));
  // The model drops to 0 and the Repeater removes the button while the pointer still rests on it,
  // so the tooltip can't count on the pointer leaving.
  view.root()->setProperty("there", false);
  EXPECT_TRUE(view.waitFor([&] { return !isShown(); }, 500));
}
