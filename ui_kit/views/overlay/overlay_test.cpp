/*
 * Drives popovers, menus, dialogs, tooltips and notices as a user would, and checks who gets the
 * click, the wheel, the key and the focus. Placement and the dismissal list are tested by plain
 * calls; the rest loads QML into a ViewDriver and sends it input. Most of those tests share one
 * scene whose counters tell which handler ran. The shown popovers, the OverlayManager and Motion
 * are process-wide, so what a test opens or changes there has to be undone before the next one.
 * Placing and closing may finish after the call that starts them, hence the waits.
 */
#include <gtest/gtest.h>

#include "testing/view_driver.h"
#include "ui_kit/theme/motion.h"
#include "ui_kit/theme/theme.h"
#include "ui_kit/views/menus/action_popover.h"
#include "ui_kit/views/overlay/adaptive_modal.h"
#include "ui_kit/views/overlay/overlay_manager.h"
#include "ui_kit/views/overlay/popover_positioner.h"

namespace {

// The rule behind the rows: keep the preferred side and its gap, go to the opposite side with the
// same gap when there is no room, and line up with the anchor's other edge when the popover would
// stick out sideways.
TEST(PopoverPositioner, StaysInTheWindowAndPrefersItsSide) {
  const QSizeF window(800, 600), popover(200, 100);
  // For "no room below" the popover would end at 560 + 20 + 4 + 100 = 684, past 600, so it goes
  // above with the same gap of 4: 560 - 4 - 100 = 456. For "past the right edge" 700 + 200 is too
  // far, so its right edge meets the anchor's: 750 - 200 = 550.
  struct {
    const char* what;
    QRectF anchor;
    AnchorAlignment alignment;
    QPointF offset, place;
  } const cases[] = {
      {"below", {100, 100, 50, 20}, AnchorAlignment::TopLeft, {0, 4}, {100, 124}},
      {"no room below", {100, 560, 50, 20}, AnchorAlignment::TopLeft, {0, 4}, {100, 456}},
      {"above", {400, 300, 0, 0}, AnchorAlignment::Center, {0, -8}, {300, 192}},
      {"no room above", {400, 50, 0, 0}, AnchorAlignment::Center, {0, -8}, {300, 58}},
      {"past the right edge: ends with the anchor",
       {700, 100, 50, 20},
       AnchorAlignment::TopLeft,
       {0, 4},
       {550, 124}},
      {"past the left edge: begins with the anchor",
       {20, 100, 50, 20},
       AnchorAlignment::TopRight,
       {0, 4},
       {20, 124}},
      {"beside", {100, 100, 50, 20}, AnchorAlignment::CenterRight, {8, -4}, {158, 96}},
      {"no room beside", {600, 100, 50, 20}, AnchorAlignment::CenterRight, {8, -4}, {392, 96}},
      {"never at the edge", {790, 100, 5, 20}, AnchorAlignment::Center, {0, 4}, {584, 124}},
  };
  // The last row fits neither way: centred on 792.5 it would reach 892.5, so it is pushed back
  // until 16 are left at the edge: 800 - 200 - 16 = 584.
  for (const auto& c : cases)
    EXPECT_EQ((PopoverPositioner{c.anchor, c.alignment, c.offset}.position(popover, window)), c.place)
        << c.what;
  // The margin wins over the minimum width: a window of 200 leaves 200 - 2 * 16 = 168, not 300.
  // The height stops at 0.7 of the window, 0.7 * 600 = 420.
  const PopoverPositioner wide{.minimumWidth = 300};
  EXPECT_EQ(wide.width(100, window), 300);
  EXPECT_EQ(wide.width(100, {200, 600}), 168);
  EXPECT_EQ(wide.height(1000, window), 420);
}

// Closing one overlay may take another with it, so dismissAll has to cope with entries that vanish
// while it runs. The first callback drops the handle of the second, which must then be passed
// over.
TEST(OverlayManager, DismissAllClosesTheOldestFirstAndOnlyWhatIsStillOpen) {
  std::string order;
  // Declared before the first push so that its callback can capture it, though it is filled in
  // afterwards.
  OverlayManager::Handle second;
  const auto first = OverlayManager::instance().push([&] {
    order += "1";
    second.reset();
  });
  second = OverlayManager::instance().push([&] { order += "2"; });
  const auto third = OverlayManager::instance().push([&] { order += "3"; });
  OverlayManager::instance().dismissAll();
  // The handles of the first and third are still held here, yet a second round adds nothing: a
  // callback runs once per push.
  OverlayManager::instance().dismissAll();
  EXPECT_EQ(order, "13");
}

// The counters make leaks visible. Both the MouseArea and the TapHandler add to behind, so one
// click that gets through may count twice, while a wheel step counts once; tests therefore ask for
// more than zero after a click. The menu entries add different powers of ten to chosen, so the sum
// tells which ones ran: 1010 is Trash once and Rename once. The groups of "changing" are cut by
// behind, which lets a test alter them while the menu is open.
const QByteArray scene = R"(
import QtQuick
import Orvo.Kit

Rectangle {
    id: root

    property int behind: 0
    property int chosen: 0
    property alias hoveredBehind: hover.hovered

    width: 800
    height: 600
    color: Theme.bg0

    MouseArea {
        anchors.fill: parent
        hoverEnabled: true
        cursorShape: Qt.SizeHorCursor
        onClicked: root.behind++
        onWheel: root.behind++
    }
    Item {
        anchors.fill: parent
        HoverHandler { id: hover }
        TapHandler { onTapped: root.behind++ }
    }
    TextInput {
        objectName: "field"
        x: 400
        y: 20
        width: 200
        text: "some text"
        activeFocusOnTab: true
    }
    OrvoButton {
        id: button

        objectName: "open"
        x: 100
        y: 100
        label: "Open"
        onClicked: popover.toggle()

        PickerPopover {
            id: popover

            objectName: "popover"
            alignment: PickerPopover.TopLeft
            offset: Qt.point(0, 4)

            PopoverBackground {
                Column {
                    OrvoText { objectName: "inside"; text: "Inside" }
                    OrvoButton { objectName: "inner"; label: "Inner"; onClicked: root.chosen++ }
                }
            }
        }
    }
    PickerPopover {
        objectName: "region"
        targetRect: Qt.rect(500, 300, 0, 0)
        minimumWidth: 0
        tapRegion: true

        PopoverBackground {
            Column {
                OrvoText { objectName: "regionText"; text: "Region" }
                OrvoTextField { objectName: "regionField"; hint: "Name" }
            }
        }
    }
    ActionPopover {
        objectName: "changing"
        anchor: button
        groups: [[{ label: "Rename", onTap: () => root.chosen += 1 }, { label: "Delete", onTap: () => root.chosen += 10 }].slice(root.behind)]
    }
    ControlSlider {
        objectName: "slider"
        x: 400
        y: 60
        label: "Volume"
    }
    PageKey { key: Qt.Key_Menu; onPressed: actions.show() }
    ActionPopover {
        id: actions

        objectName: "menu"
        anchor: button
        groups: [[{ label: "Rename", icon: "edit", onTap: () => root.chosen += 10 },
                  { label: "Locked", enabled: false, disabledTooltip: "Sign in first", onTap: () => root.chosen += 100 }],
                 [{ label: "Move to", subItems: [[{ label: "Trash", isDestructive: true, onTap: () => root.chosen += 1000 }]] }],
                 [{ label: "Large", isChecked: true }, { label: "Small" }]]
    }
    AdaptiveModal {
        objectName: "dialog"
        property var answer: "none"
        width: 300
        onClosed: answer => this.answer = answer

        ModalSurface { Column { TextInput { objectName: "dialogInput"; focus: true; activeFocusOnTab: true; text: "a" } } }
    }
    AdaptiveModal {
        objectName: "unsaved"

        ModalSurface {
            function leave() { root.chosen++; }

            Item { objectName: "form" }
        }
    }
}
)";

// GoogleTest builds the fixture anew for each test, so the scene is loaded afresh and both
// counters start at zero.
struct Overlays : testing::Test {
  ViewDriver view{scene};

  // Searches the object tree, not the visible items, so it finds popovers and dialogs that are
  // closed. Null when the name or the type doesn't match.
  template <class Type>
  Type* get(const char* name) {
    return view.root()->findChild<Type*>(name);
  }
  // A property that doesn't exist also reads as 0, so a misspelt name would pass a comparison with
  // zero.
  int number(const char* name) { return view.root()->property(name).toInt(); }
};

// Clicks on the content leave the popover open. The click that closes it is used up by that: on
// the button it must not open the popover again at once, and on free ground it must not reach the
// scene, so behind stays 0 to the end.
TEST_F(Overlays, AClickOutsideAPopoverClosesItAndDoesNothingElse) {
  auto* popover = get<PickerPopover>("popover");
  view.click("open");
  ASSERT_TRUE(popover->isShown());
  view.click("inner");
  view.click("inside");
  EXPECT_TRUE(popover->isShown());
  EXPECT_EQ(number("chosen"), 1);
  view.wheel("inside", {0, 120});
  view.click("open");
  EXPECT_FALSE(popover->isShown());
  view.click("open");
  EXPECT_TRUE(popover->isShown());
  view.click(QPoint(700, 500));
  EXPECT_FALSE(popover->isShown());
  EXPECT_EQ(number("behind"), 0);
  EXPECT_EQ(view.find("inside"), nullptr);
}

// Unlike a click, the wheel isn't used up by the closing. The step over the content stays there;
// the one beside it closes the popover and still arrives at the MouseArea, which counts exactly 1.
TEST_F(Overlays, AWheelTurnedBesideAPopoverClosesItAndScrollsWhatLiesThere) {
  auto* popover = get<PickerPopover>("popover");
  popover->show();
  view.wheel("inside", {0, 120});
  ASSERT_TRUE(popover->isShown());
  EXPECT_EQ(number("behind"), 0);
  view.wheel(QPoint(700, 500), {0, 120});
  EXPECT_FALSE(popover->isShown());
  EXPECT_EQ(number("behind"), 1);
}

// With tapRegion the surface takes the pointer just where its content is. A click beside it
// therefore does two things: it closes the popover and reaches the scene.
TEST_F(Overlays, ATapRegionLeavesTheViewsBehindUsable) {
  auto* popover = get<PickerPopover>("region");
  popover->show();
  view.click("regionText");
  EXPECT_TRUE(popover->isShown());
  EXPECT_EQ(number("behind"), 0);
  popover->updateTargetPosition({300, 300});
  // The new target only asks for a polish; the content moves when that runs, so the test has to
  // wait.
  EXPECT_TRUE(view.waitFor([&] { return view.middle("regionText").x() < 400; }));
  view.click(QPoint(700, 500));
  EXPECT_FALSE(popover->isShown());
  EXPECT_GT(number("behind"), 0);
}

// Tab has to come round to the popover's own field. Were the focus to leave, the letter would land
// in "field", which also takes part in the Tab order.
TEST_F(Overlays, WhoTypesInAPopoverStaysThereWithTab) {
  get<PickerPopover>("region")->show();
  view.item("regionField")->forceActiveFocus();
  view.key(Qt::Key_Tab);
  view.type("a");
  EXPECT_EQ(view.item("regionField")->property("text"), "a");
  EXPECT_EQ(view.item("field")->property("text"), "some text");
}

// The popover is tried beside its parent item and then at a rectangle on that item. The rectangle
// is given in scene coordinates but kept relative to the anchor, so both must move by the same
// (30, 20).
TEST_F(Overlays, APopoverGoesWhereItsAnchorGoes) {
  auto* popover = get<PickerPopover>("popover");
  QQuickItem* anchor = view.item("open");
  for (const bool atAPlace : {false, true}) {
    if (atAPlace) popover->setTargetRect({view.middle("open"), QSizeF(1, 1)});
    popover->show();
    const QPoint before = view.middle("inside");
    anchor->setPosition(anchor->position() + QPointF(30, 20));
    EXPECT_TRUE(view.waitFor([&] { return view.middle("inside") == before + QPoint(30, 20); }));
    popover->dismiss();
    // A closed surface can stay for a moment. Without the wait the next round could find the old
    // "inside" and measure that.
    ASSERT_TRUE(view.waitFor([&] { return !view.find("inside"); }));
  }
}

// Running an entry closes the menu and the submenu together, by pointer, by Tab and Return, or by
// number. A click on the disabled entry neither runs nor closes anything.
TEST_F(Overlays, AMenuRunsItsEntryAfterItHasClosedWithItsSubmenus) {
  auto* menu = get<ActionPopover>("menu");
  menu->show();
  view.click("actionLocked");
  EXPECT_TRUE(menu->isShown());
  view.shoot("menu-dark");
  view.click("actionMove to");
  EXPECT_EQ(PickerPopover::shownCount(), 2);
  view.shoot("menu-submenu-dark");
  view.click("actionTrash");
  EXPECT_EQ(PickerPopover::shownCount(), 0);
  EXPECT_EQ(number("chosen"), 1000);
  menu->show();
  view.key(Qt::Key_Tab);
  view.key(Qt::Key_Return);
  EXPECT_FALSE(menu->isShown());
  EXPECT_EQ(number("chosen"), 1010);
  menu->show();
  // Rename is 1 and "Move to" is 2, so this opens the submenu; the next key picks 1 there, which
  // is Trash: 1010 + 1000 = 2010.
  view.key(Qt::Key_2, Qt::ControlModifier);  // The disabled entry takes no number.
  view.key(Qt::Key_1, Qt::ControlModifier);
  EXPECT_EQ(PickerPopover::shownCount(), 0);
  EXPECT_EQ(number("chosen"), 2010);
}

// The label counts the calls of actions. "Entry 2" can be there on the second opening only if the
// function was asked once per opening, not once for good and not twice.
TEST(BurgerMenu, AsksForItsEntriesWheneverItOpens) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    Item { BurgerMenu {
      property int asked: 0
      actions: () => [[{ label: "Entry " + ++asked }]]
    } })",
                  {}, QSize(400, 300));
  for (const char* entry : {"actionEntry 1", "actionEntry 2"}) {
    view.click("burger");
    view.click(entry);
  }
}

// The menu closes down to what was open below it, and that has to be counted anew at each showing.
// The first time one popover lies below and must survive. The second time none does: with a limit
// of 1 left over, dismissAbove would keep the menu, now the single popover.
TEST_F(Overlays, AMenuClosesWhateverWasOpenWhenItWasLastShown) {
  auto* menu = get<ActionPopover>("menu");
  auto* popover = get<PickerPopover>("region");
  popover->show();
  menu->show();
  view.click("actionRename");
  EXPECT_TRUE(popover->isShown());
  popover->dismiss();
  menu->show();
  view.click("actionRename");
  EXPECT_FALSE(menu->isShown());
}

// The field was clicked, so the last input isn't a key and the opening menu leaves the focus
// alone. Tab then takes it into the menu, and closing has to return it to the field.
TEST_F(Overlays, EscapeClosesTheNewestMenuAndGivesTheFocusBack) {
  view.click("field");
  auto* menu = get<ActionPopover>("menu");
  menu->show();
  EXPECT_TRUE(view.item("field")->hasActiveFocus());
  view.key(Qt::Key_Tab);
  EXPECT_FALSE(view.item("field")->hasActiveFocus());
  view.key(Qt::Key_Escape);
  EXPECT_FALSE(menu->isShown());
  EXPECT_TRUE(view.item("field")->hasActiveFocus());
}

// Opening the dialog closes the popover, and while it is open no F5 may reach the window's key
// handlers. dismissAll must leave it open, since that is meant for popovers and menus.
TEST_F(Overlays, ADialogKeepsKeysAndPointerToItself) {
  int accelerators = 0;
  // Counts presses, not releases, and returns false so that the key travels on to the next
  // handler.
  const auto count = [&](const QKeyEvent& event, bool) {
    accelerators += event.key() == Qt::Key_F5 && event.type() == QEvent::KeyPress;
    return false;
  };
  KeyRouter* keys = WindowServices::of(&view.window()).keys;
  const auto early = keys->addEarly(count), late = keys->addLate(count);
  view.click("field");
  auto* popover = get<PickerPopover>("popover");
  popover->show();
  auto* dialog = get<AdaptiveModal>("dialog");
  dialog->show();
  EXPECT_FALSE(popover->isShown());
  EXPECT_TRUE(view.item("dialogInput")->hasActiveFocus());
  view.key(Qt::Key_F5);
  view.key(Qt::Key_Tab);
  EXPECT_TRUE(view.item("dialogInput")->hasActiveFocus());
  OverlayManager::instance().dismissAll();
  EXPECT_TRUE(dialog->isShown());
  view.click("dialogInput");
  EXPECT_TRUE(dialog->isShown());
  EXPECT_EQ(accelerators, 0);
  view.key(Qt::Key_Escape);
  EXPECT_FALSE(dialog->isShown());
  // Escape closes without an answer, so the "none" set in the scene is replaced by undefined,
  // which arrives here as an invalid QVariant.
  EXPECT_FALSE(dialog->property("answer").isValid());
  EXPECT_TRUE(view.item("field")->hasActiveFocus());
  view.key(Qt::Key_F5);
  // One press counts twice, once in the early handler and once in the late one, which shows that
  // both work again after the dialog.
  EXPECT_EQ(accelerators, 2);
  dialog->show();
  view.click(QPoint(10, 590));
  EXPECT_FALSE(dialog->isShown());
  EXPECT_EQ(number("behind"), 0);
}

// The cursor must match what a click would reach. A tap region changes it over its content alone,
// a dialog over the whole window.
TEST_F(Overlays, ThePointerDoesntTellOfWhatLiesBehindADialogOrAPopover) {
  const auto cursorAt = [&](QPoint place) {
    // Comes from one pixel away, so that there is a real move even when the pointer already stands
    // at the place.
    view.hover(place - QPoint(1, 1));
    view.hover(place);
    return view.window().cursor().shape();
  };
  const QPoint free(700, 500);
  EXPECT_EQ(cursorAt(free), Qt::SizeHorCursor);
  get<PickerPopover>("region")->show();
  EXPECT_EQ(cursorAt(free), Qt::SizeHorCursor) << "it is still within reach";
  EXPECT_EQ(cursorAt(view.middle("regionText")), Qt::ArrowCursor);
  EXPECT_EQ(cursorAt(free), Qt::SizeHorCursor);
  get<AdaptiveModal>("dialog")->show();
  // Read without a hover first: the cursor has to change because the dialog opened, with the
  // pointer still.
  EXPECT_EQ(view.window().cursor().shape(), Qt::ArrowCursor) << "also for who doesn't move";
  EXPECT_EQ(cursorAt(free), Qt::ArrowCursor);
  get<AdaptiveModal>("dialog")->close();
  EXPECT_EQ(cursorAt(free), Qt::SizeHorCursor);
}

// Setting behind to 1 cuts Rename out of the groups and leaves Delete in first place. The open
// menu must still run the entry that was clicked, adding 1, and not whatever now has its index,
// which would add 10.
TEST_F(Overlays, AnEntryRunsWhatItSaysThoughTheGroupsChangedUnderTheMenu) {
  get<ActionPopover>("changing")->show();
  view.root()->setProperty("behind", 1);
  view.click("actionRename");
  EXPECT_EQ(number("chosen"), 1);
}

// One popover lay below the menu when it opened and is gone when the entry is clicked. Closing
// down to a count of one would then leave the menu open. The second half checks that a menu takes
// its submenu along when it is dismissed.
TEST_F(Overlays, AMenuClosesAlsoWhenWhatLayBelowItIsGone) {
  auto* menu = get<ActionPopover>("menu");
  get<PickerPopover>("region")->show();
  menu->show();
  get<PickerPopover>("region")->dismiss();
  view.click("actionRename");
  EXPECT_FALSE(menu->isShown());
  menu->show();
  view.click("actionMove to");
  menu->dismiss();
  EXPECT_EQ(PickerPopover::shownCount(), 0);
}

// The submenu's surface catches clicks everywhere but on the menu it was opened from, so Rename
// there can still be clicked, and both close. A click on free ground closes both and runs nothing.
TEST_F(Overlays, AMenuStaysUsableBesideItsSubmenu) {
  get<ActionPopover>("menu")->show();
  view.click("actionMove to");
  view.click("actionRename");
  EXPECT_EQ(PickerPopover::shownCount(), 0);
  EXPECT_EQ(number("chosen"), 10);
  get<ActionPopover>("menu")->show();
  view.click("actionMove to");
  view.click(QPoint(5, 5));
  EXPECT_EQ(PickerPopover::shownCount(), 0);
  EXPECT_EQ(number("chosen"), 10);
}

TEST_F(Overlays, TabGoesRoundAMenuAndTheFocusComesBackFromItsSubmenu) {
  view.click("field");
  get<ActionPopover>("menu")->show();
  // With the focus still in the field, going backwards enters the menu at its last entry; the next
  // Tab goes round to the first.
  view.key(Qt::Key_Backtab, Qt::ShiftModifier);
  EXPECT_TRUE(view.item("actionSmall")->hasActiveFocus());
  view.key(Qt::Key_Tab);
  view.key(Qt::Key_Tab);  // Over the disabled entry.
  view.key(Qt::Key_Return);
  // The submenu was opened by a key, so Trash already has the focus. As the single entry it gets
  // it again from Tab.
  view.key(Qt::Key_Tab);
  view.key(Qt::Key_Return);
  EXPECT_EQ(number("chosen"), 1000);
  EXPECT_TRUE(view.item("field")->hasActiveFocus());
}

// The focus is followed through a menu and its submenu and back to the slider, whose own use of
// the arrows mustn't get in the way.
TEST_F(Overlays, TheArrowKeysGoThroughWhatIsOpen) {
  const auto focused = [&] {
    // Reads the accessible name, so one check serves for entries, buttons and the slider, and
    // confirms that they have a name.
    return QAccessible::queryAccessibleInterface(view.window().activeFocusItem())->text(QAccessible::Name);
  };
  view.item("slider")->forceActiveFocus();
  // Down passes over the disabled entry, and Up on the first one stays there instead of going
  // round as Tab does. Return opens the submenu with its entry focused, and Escape closes one
  // level at a time.
  struct {
    Qt::Key key;
    const char* focused;
  } const steps[] = {{Qt::Key_Menu, "Rename"},    {Qt::Key_Down, "Move to"}, {Qt::Key_Up, "Rename"},
                     {Qt::Key_Up, "Rename"},      {Qt::Key_Down, "Move to"}, {Qt::Key_Return, "Trash"},
                     {Qt::Key_Escape, "Move to"}, {Qt::Key_Escape, "Volume"}};
  for (const auto& step : steps) {
    view.key(step.key);
    EXPECT_EQ(focused(), step.focused) << &step - steps;
  }
  get<PickerPopover>("popover")->show();
  // A popover that isn't a menu leaves the focus where it is, even when opened after a key; the
  // first arrow key brings it in.
  EXPECT_EQ(focused(), "Volume") << "no menu";
  view.key(Qt::Key_Down);
  EXPECT_EQ(focused(), "Inner");
  view.shoot("popover-focus");
  view.key(Qt::Key_Space);
  EXPECT_EQ(number("chosen"), 1);
}

// The tooltip is first shown for the button, then the menu opens, then the tooltip is needed over
// the menu. It must lie on top and have the size of the new, shorter text, which its centre gives
// away.
TEST_F(Overlays, ATooltipLiesAboveWhatOpenedAfterItWasFirstShown) {
  const auto explain = [&](const char* name) {
    // Leaves for the corner first, so that hovering the item is an entry even if the pointer was
    // there before.
    QTest::mouseMove(&view.window(), {5, 5});
    view.hover(name);
    return view.waitFor([&] { return view.find("tooltip") && view.item("tooltip")->isVisible(); });
  };
  view.item("open")->setProperty("tooltip", "A text that is much longer than the next one");
  ASSERT_TRUE(explain("open"));
  get<ActionPopover>("menu")->show();
  ASSERT_TRUE(explain("actionLocked"));
  EXPECT_NEAR(view.middle("tooltip").x(), view.middle("actionLocked").x(), 1);
  // A spot near the tooltip's edge. Its colour in the grabbed picture shows that the tooltip is
  // really painted above the menu, which visibility alone wouldn't.
  const QPoint padding = view.item("tooltip")->mapToScene({8, 16}).toPoint();
  EXPECT_EQ(view.window().grabWindow().pixelColor(padding), Theme::instance().bg2());
}

TEST_F(Overlays, NoKeyFindsItsWayBehindADialog) {
  get<AdaptiveModal>("dialog")->show();
  view.click(view.middle("dialogInput") + QPoint(0, 20));  // On the dialog, beside its field.
  view.key(Qt::Key_Tab);
  EXPECT_TRUE(view.item("dialogInput")->hasActiveFocus());
  // Even with the focus forced onto an item behind the dialog, typing must not change it.
  view.item("field")->forceActiveFocus();
  view.type("b");
  EXPECT_EQ(view.item("field")->property("text"), "some text");
  QTest::mouseMove(&view.window(), {20, 20});
  EXPECT_FALSE(view.root()->property("hoveredBehind").toBool());
}

// A popover that comes up later is stacked under the open dialog. It is moved until both input
// fields have the same middle, so the click and the letter show which one is on top.
TEST_F(Overlays, WhatComesUpBehindADialogLiesBelowIt) {
  get<AdaptiveModal>("dialog")->show();
  auto* popover = get<PickerPopover>("region");
  popover->show();
  const QPoint field = view.middle("dialogInput");
  popover->updateTargetPosition(popover->targetRect().topLeft() + field - view.middle("regionField"));
  ASSERT_TRUE(view.waitFor([&] { return view.middle("regionField") == field; }));
  view.click(field);
  view.type("b");
  EXPECT_EQ(view.item("regionField")->property("text"), "");
  view.key(Qt::Key_Escape);
  EXPECT_FALSE(get<AdaptiveModal>("dialog")->isShown());
}

// A leave function on the ModalSurface takes the place of closing: Escape and the click outside
// each call it, which makes 2, and the dialog stays.
TEST_F(Overlays, ADialogWithSomethingToLoseIsAskedBeforeItIsLeft) {
  auto* dialog = get<AdaptiveModal>("unsaved");
  dialog->show();
  view.key(Qt::Key_Escape);
  view.click(QPoint(10, 590));
  EXPECT_EQ(number("chosen"), 2);
  EXPECT_TRUE(dialog->isShown());
}

TEST_F(Overlays, ADialogGoesWithTheViewThatDeclaredIt) {
  get<AdaptiveModal>("dialog")->show();
  // The content belongs to the overlay layer's side of the scene, so it has to be taken down when
  // its declaring object dies.
  delete get<AdaptiveModal>("dialog");
  EXPECT_TRUE(view.waitFor([&] { return !view.find("dialogInput"); }));
}

TEST_F(Overlays, ANoticeTakesThePointerThatIsOnIt) {
  // Motion is shared by the whole process and is put back below. The check in between is an
  // EXPECT, since a failing ASSERT would leave the test before that.
  Motion::instance().setReduced(true);
  OrvoToast::show("Saved");
  EXPECT_TRUE(view.waitFor([&] { return view.find("orvo-toast-close"); }));
  Motion::instance().setReduced(false);
  // 100 to the left of the close button is still the notice, which must take the click. Away from
  // it the scene is free, as the last click shows.
  view.click(view.middle("orvo-toast-close") - QPoint(100, 0));
  EXPECT_EQ(number("behind"), 0);
  view.click(QPoint(700, 500));
  EXPECT_GT(number("behind"), 0);
}

}  // namespace

// An item without a parent item has no window but is still alive, so its destruction can't be what
// hides the tooltip.
TEST(Tooltip, GoesWithAPartThatLeavesTheWindow) {
  ViewDriver view(R"(
import QtQuick
import Orvo.Kit
Item {
    width: 300; height: 200
    HoverTip { objectName: "part"; width: 100; height: 100; text: "Explained" }
})");
  view.hover("part");
  ASSERT_TRUE(view.waitFor([&] { return view.find("tooltip") && view.item("tooltip")->isVisible(); }));
  view.item("part")->setParentItem(nullptr);  // As a row that a list has taken away, until it is deleted.
  view.hover(QPoint(200, 150));
  EXPECT_FALSE(view.item("tooltip")->isVisible());
}

TEST(Tooltip, FollowsTheTextOfThePartBelowThePointer) {
  ViewDriver view(R"(
import QtQuick
import Orvo.Kit
Item {
    width: 300; height: 200
    HoverTip { objectName: "part"; width: 100; height: 100; text: "Saving" }
})");
  view.hover("part");
  // Looks the tooltip up anew in each round, as it may not exist yet. The text changes with the
  // pointer at rest, so no move helps the update along.
  const auto says = [&](const char* text) {
    return view.waitFor([&] {
      const QQuickItem* tooltip = view.find("tooltip");
      return tooltip && tooltip->isVisible() && tooltip->property("text") == text;
    });
  };
  ASSERT_TRUE(says("Saving"));
  view.item("part")->setProperty("text", "Saved");
  EXPECT_TRUE(says("Saved"));
}

TEST(Tooltip, StandsBesideThePartOfAPaintedItemThatItExplains) {
  ViewDriver view("import QtQuick\nItem { width: 400; height: 300; objectName: \"painted\" }");
  OverlayLayer& overlay = *WindowServices::of(&view.window()).overlay;
  // The first place has its middle at x = 50 and its top at 100, so the tooltip must be centred on
  // 50 and end at 92, a gap of 8. The item fills the scene from its origin, which makes its
  // coordinates those of the window.
  for (const QRectF place : {QRectF(20, 100, 60, 20), QRectF(300, 200, 60, 20)}) {
    overlay.pointerRests(view.item("painted"), {.text = "1.2s", .above = true, .place = place, .wait = 1});
    ASSERT_TRUE(view.waitFor([&] { return view.find("tooltip") && view.item("tooltip")->isVisible(); }));
    const QQuickItem* tooltip = view.item("tooltip");
    EXPECT_NEAR(tooltip->x() + tooltip->width() / 2, place.center().x(), 1);
    EXPECT_EQ(tooltip->y() + tooltip->height(), place.top() - 8);
  }
}

TEST(Tooltip, WrapsALongTextAfterAShortOne) {
  ViewDriver view("import QtQuick\nItem { width: 400; height: 300; objectName: \"painted\" }");
  OverlayLayer& overlay = *WindowServices::of(&view.window()).overlay;
  const auto explain = [&](const QString& text, QRectF place, double maxWidth) {
    overlay.pointerRests(view.item("painted"),
                         {.text = text, .maxWidth = maxWidth, .place = place, .wait = 1});
    return view.waitFor(
        [&] { return view.find("tooltip") && view.item("tooltip")->property("text") == text; });
  };
  // The short text gives the height of one line and leaves its size in the tooltip, which the long
  // text then has to overcome.
  ASSERT_TRUE(explain("Undo", {20, 100, 60, 20}, 0));
  const double line = view.item("tooltip")->height();
  ASSERT_TRUE(explain("A text that needs more than one line of this width", {20, 200, 60, 20}, 100));
  // The limit of 100 holds for the text; another 32 go to the room beside it.
  EXPECT_EQ(view.item("tooltip")->width(), 132);
  EXPECT_GT(view.item("tooltip")->height(), 1.5 * line);
}

// The first click opens the dialog and the second press of the double click falls on the spot of
// the button, outside the content. It must not count as a click outside, whereas a separate click
// afterwards does.
TEST(AdaptiveModal, StaysOpenAfterTheSecondPressOfTheDoubleClickThatOpenedIt) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    Item {
      width: 800; height: 600
      OrvoButton { objectName: "ask"; label: "Delete"; onClicked: question.show() }
      AdaptiveModal { id: question; objectName: "question"; width: 300; ModalSurface { Item { implicitHeight: 40 } } }
    })");
  view.doubleClick("ask");
  EXPECT_TRUE(view.root()->findChild<AdaptiveModal*>("question")->isShown());
  view.click(QPoint(5, 590));
  EXPECT_FALSE(view.root()->findChild<AdaptiveModal*>("question")->isShown());
}

// The dialog passes keys to the Flickable though nothing in it was focused by the test. Its
// content of 1000 in a view of 200 can scroll to 800 at most, where End has to stop.
TEST(AdaptiveModal, ScrollsByKey) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    Item {
      width: 800; height: 600
      AdaptiveModal {
        objectName: "card"
        width: 300
        ModalSurface {
          Flickable {
            id: page
            objectName: "page"; implicitHeight: 200; contentHeight: 1000
            OrvoScrollbar { view: page }
          }
        }
      }
    })");
  view.root()->findChild<AdaptiveModal*>("card")->show();
  // Reads the position right after the key, so the scrolling has to be done by then.
  const auto after = [&](Qt::Key key) {
    view.key(key);
    return view.item("page")->property("contentY").toInt();
  };
  EXPECT_EQ(after(Qt::Key_Down), 100);
  EXPECT_EQ(after(Qt::Key_End), 800);
  EXPECT_LT(after(Qt::Key_PageUp), 800);
  EXPECT_EQ(after(Qt::Key_Home), 0);
}
