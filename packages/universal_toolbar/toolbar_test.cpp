/*
 * Drives the menu bar in a window with mouse and keys, and checks which commands ran, how many
 * menus are open and where the focus stands. The fixture gives UniversalToolbar, which the tests
 * share, menus whose commands write their names to `ran`, and clears it again at the end. A test
 * that needs other menus changes `canUndo` or `recent` and calls configure() again, as an
 * application would.
 */
#include <gtest/gtest.h>

#include "packages/universal_toolbar/toolbar_cascade.h"
#include "packages/universal_toolbar/universal_toolbar.h"
#include "testing/view_driver.h"
#include "ui_kit/theme/theme.h"
#include "ui_kit/views/overlay/create_view.h"
#include "ui_kit/window/speech.h"

namespace {

// The commands in the menus hold a pointer to this fixture, so the menus must not outlive it.
struct Toolbar : testing::Test {
  QStringList ran;
  bool canUndo = false;
  // Has both an escaped ampersand and characters that styled text would take for markup.
  QString recent = "Q&&A <live>";
  // Only its address counts: it tells configure() whose commands these are.
  int owner = 0;

  // Keeps the bare pointer, so pass a string literal, which is still there when the command runs.
  std::function<void()> note(const char* what) {
    return [this, what] { ran << what; };
  }
  // Built anew at each call from the current `canUndo` and `recent`. Import, New Folder and Bigger
  // have bound accelerators, the others only show theirs. New Folder has no command, and two
  // submenus are empty in different ways: one without groups, one with a group that has no
  // entries.
  ToolbarMenus menus() {
    return {
        {"&File",
         {{{ToolbarAction{"&Import…", ToolbarAccelerator{Qt::Key_O, true}, note("import"), true},
            ToolbarAction{"&New Folder", ToolbarAccelerator{Qt::Key_N, true, true}, nullptr, true}}},
          {{ToolbarSubmenu{"Open &Recent", {{{ToolbarAction{recent, {}, note("recent")}}}}},
            ToolbarSubmenu{"Empty", {}}}},
          {{ToolbarSubmenu{"Also empty", {{}}}}},
          {{ToolbarAction{"E&xit", ToolbarAccelerator{Qt::Key_F4, false, false, true}, note("exit")}}}}},
        {"&Edit",
         {{{ToolbarAction{"&Undo", ToolbarAccelerator{Qt::Key_Z, true}, canUndo ? note("undo") : nullptr},
            ToolbarAction{"&Copy", ToolbarAccelerator{Qt::Key_C, true}, note("copy")}}}}},
        {"&View",
         {{{ToolbarAction{"&Bigger", ToolbarAccelerator{Qt::Key_Plus, true}, note("bigger"), true}}}}},
    };
  }
  ViewDriver view{QByteArray(R"(
      import QtQuick
      import Orvo.Kit
      import Orvo.Toolbar
      Rectangle {
        width: 600; height: 400; color: Theme.bg0
        UniversalToolbarBar { objectName: "bar"; width: parent.width }
        OrvoTextField { objectName: "field"; x: 300; y: 200; width: 200; text: "words"; hint: "Words" }
      })")};

  Toolbar() {
    configure();
    // Until the bar is laid out, the titles all stand at 0 and a click could meet the wrong one.
    view.waitFor([this] { return view.item("toolbarTitle1")->x() > 0; });
    QTest::mouseMove(&view.window(), {50, 350});  // Away from where the last test left it.
  }
  // The instance lives on after the test, with commands that point into this fixture.
  ~Toolbar() override { UniversalToolbar::instance().clear(); }
  void configure() { UniversalToolbar::instance().configure(menus(), &owner, &view.window()); }
  // Entries count from 0 across the groups, so item 0 stands for a menu being open at all.
  bool isOpen(int item = 0) { return view.find(QString("toolbarItem%1").arg(item)); }
};

}  // namespace

TEST(ToolbarMenu, SignsLabelsAndNesting) {
  EXPECT_EQ(toolbarStructureSignature({{"&View", {{{ToolbarAction{"&Full Screen"}}}}}}),
            "m:&View{[a:&Full Screen;]}");
  // "&&" becomes one ampersand, the "b" after the single "&" is the access key, and the angle
  // brackets are escaped so that they show as text.
  EXPECT_EQ(ToolbarLabel("Q&&A <&b>").styled(true), "Q&amp;A &lt;<u>b</u>&gt;");
}

TEST_F(Toolbar, AClickOpensAMenuAndThePointerTheNextOne) {
  view.click("toolbarTitle0");
  // Import, New Folder, Open Recent and Exit make 0 to 3. Had the two empty submenus been kept,
  // Exit would be item 5.
  ASSERT_TRUE(isOpen(3));
  EXPECT_FALSE(isOpen(4));  // Menus without entries are left out.
  view.hover("toolbarItem2");
  // The submenu is the second popover. Resting on its entry opens it but must not run anything.
  ASSERT_TRUE(view.waitFor([&] { return ran.isEmpty() && PickerPopover::shownCount() == 2; }));
  for (const bool dark : {false, true}) {
    Theme::instance().setDark(dark);
    view.shoot(dark ? "menu_bar_dark" : "menu_bar_light");
    const QPoint inMenu = view.item("toolbarItem0")->mapToScene({6, 6}).toPoint();
    EXPECT_EQ(view.window().grabWindow().pixelColor(inMenu), Theme::instance().bg1());
  }
  // The File menu and its submenu both go, and Edit takes their place: 2 popovers become 1.
  view.hover("toolbarTitle1");
  EXPECT_EQ(PickerPopover::shownCount(), 1);
  view.click("toolbarItem0");  // Undo is disabled.
  EXPECT_TRUE(isOpen());
  view.click("toolbarItem1");
  EXPECT_EQ(ran, QStringList("copy"));
  EXPECT_EQ(PickerPopover::shownCount(), 0);
}

TEST_F(Toolbar, TheKeyboardReachesEveryEntry) {
  view.key(Qt::Key_F, Qt::AltModifier);
  // The access key alone opens the submenu; Return then runs its first entry.
  view.key(Qt::Key_R);
  EXPECT_EQ(PickerPopover::shownCount(), 2);
  view.key(Qt::Key_Return);
  EXPECT_EQ(ran, QStringList("recent"));
  view.key(Qt::Key_E, Qt::AltModifier);
  // Left moves from Edit to the File menu, where "x" is the access key of Exit.
  view.key(Qt::Key_Left);
  view.key(Qt::Key_X);
  EXPECT_EQ(ran, QStringList({"recent", "exit"}));
  view.key(Qt::Key_F, Qt::AltModifier);
  view.key(Qt::Key_Escape);
  EXPECT_EQ(PickerPopover::shownCount(), 0);
}

TEST_F(Toolbar, ScreenReadersHearWhereTheKeysStandAndWhereTheyReturnTo) {
  const Speech& speech = Speech::instance();
  QAccessible::setActive(true);
  // Gives the focus a place to return to: Escape must end at this field, which is announced by its
  // hint, "Words".
  view.click("field");
  view.key(Qt::Key_F, Qt::AltModifier);
  QStringList heard;
  // Down passes over New Folder, which is disabled, to Open Recent. Right enters the submenu, Left
  // leaves it.
  for (const auto key : {Qt::Key_Down, Qt::Key_Right, Qt::Key_Left, Qt::Key_Escape}) {
    view.key(key);
    heard << QAccessible::queryAccessibleInterface(speech.told())->text(QAccessible::Name);
  }
  EXPECT_EQ(heard.join(", ").toStdString(), "Open Recent, Q&A <live>, Open Recent, Words");
  QAccessible::setActive(false);
}

TEST_F(Toolbar, AnOpenMenuHasTheKeysBeforeThePageBelow) {
  int ofPage = 0;
  // Claims whatever key reaches it, but counts presses only, since releases come through here as
  // well. A count of 0 thus shows that the open menu was asked first, and the 1 at the end that
  // the page has its keys back.
  const auto page =
      WindowServices::of(&view.window()).keys->addEarly([&ofPage](const QKeyEvent& event, bool) {
        ofPage += event.type() == QEvent::KeyPress;
        return true;
      });
  view.click("toolbarTitle0");
  view.key(Qt::Key_Right);
  // Undo is disabled, so Copy is the entry that Space runs.
  view.key(Qt::Key_Down);
  view.key(Qt::Key_Space);
  EXPECT_EQ(ran, QStringList("copy"));
  view.click("toolbarTitle0");
  view.key(Qt::Key_Escape);
  EXPECT_EQ(PickerPopover::shownCount(), 0);
  EXPECT_EQ(ofPage, 0);
  view.key(Qt::Key_Space);
  EXPECT_EQ(ofPage, 1);
}

TEST_F(Toolbar, ADialogLeavesTheWindowItsOwnKeys) {
  ToolbarMenus menus = this->menus();
  menus.push_back({"&View",
                   {{{ToolbarAction{.label = "&Full Screen",
                                    .accelerator = ToolbarAccelerator{Qt::Key_F11},
                                    .onSelected = note("full screen"),
                                    .bindAccelerator = true,
                                    .isOfWindow = true}}}}});
  UniversalToolbar::instance().configure(menus, &owner, &view.window());
  // Stands in for an open dialog. Ctrl+O is bound too but doesn't concern the window, so only F11
  // gets past the wall.
  const auto dialog = WindowServices::of(&view.window()).keys->addWall();
  view.key(Qt::Key_O, Qt::ControlModifier);
  view.key(Qt::Key_F11);
  EXPECT_EQ(ran, QStringList("full screen"));
}

TEST_F(Toolbar, AcceleratorsWorkAnywhereWithExactlyTheirKeys) {
  PickerPopover open;  // About what was there before the command.
  open.setAnchor(view.item("field"));
  open.setContent(viewFile("Kit", "OrvoText"), {});
  open.show();
  ASSERT_TRUE(open.isShown());
  // Running a command by its accelerator also dismisses open popovers.
  view.key(Qt::Key_O, Qt::ControlModifier);
  EXPECT_FALSE(open.isShown());
  view.key(Qt::Key_O, Qt::ControlModifier | Qt::ShiftModifier);
  view.key(Qt::Key_N, Qt::ControlModifier | Qt::ShiftModifier);     // Has no command now.
  view.key(Qt::Key_C, Qt::ControlModifier);                         // Only shown.
  view.key(Qt::Key_Plus, Qt::ControlModifier | Qt::ShiftModifier);  // Where a plus takes Shift.
  EXPECT_EQ(ran, QStringList({"import", "bigger"}));
  UniversalToolbar::instance().setFullscreen(true);
  EXPECT_EQ(view.item("bar")->implicitHeight(), 0);
  // The bar has no height now, yet its accelerators go on working: Import runs a second time, the
  // third command in all.
  view.key(Qt::Key_O, Qt::ControlModifier);
  EXPECT_EQ(ran.size(), 3);
  // clear() leaves this state alone, and the next test uses the same instance.
  UniversalToolbar::instance().setFullscreen(false);
}

TEST_F(Toolbar, AnOpenMenuClosesWhenItHoldsOtherEntriesOnly) {
  view.click("toolbarTitle1");
  // Enabling Undo changes neither labels nor nesting, so the open menu stays and its first entry
  // becomes usable.
  canUndo = true;
  configure();
  ASSERT_TRUE(view.waitFor([&] { return view.item("toolbarItem1")->y() > 0; }));
  view.click("toolbarItem0");
  EXPECT_EQ(ran, QStringList("undo"));
  view.click("toolbarTitle1");
  // A new label changes the structure, which closes the menu at once.
  recent = "Another";
  configure();
  EXPECT_EQ(PickerPopover::shownCount(), 0);
  view.click("toolbarTitle1");  // And an open one ends with the window.
}

TEST_F(Toolbar, TheTextFieldKeepsItsFocusAndSelection) {
  view.click("field");
  view.key(Qt::Key_A, Qt::ControlModifier);
  // The item inside the field that holds the text and its selection, not the field itself.
  const QQuickItem* text = view.window().activeFocusItem();
  ASSERT_EQ(text->property("selectedText"), "words");
  view.click("toolbarTitle1");
  view.click("toolbarItem1");
  EXPECT_EQ(toolbarActionTarget(), text);
  EXPECT_EQ(text->property("selectedText"), "words");
}
