/*
 * Drives real cards and rows in a window with pointer and keys, and checks menus, clicks, layout
 * and fills through their QML properties. The Cards fixture serves the tests on menus and counts,
 * while the others build a view of their own. Handlers in the QML append to a "told" string, so a
 * test sees both which handlers ran and how often. Changes that may take some frames are awaited
 * with waitFor rather than checked at once.
 */
#include <gtest/gtest.h>

#include "testing/view_driver.h"
#include "ui_kit/theme/theme.h"

// "made" counts the calls of the actions function of the first card, which shows when its entries
// are built. "told" collects what clicks and menu entries report.
struct Cards : testing::Test {
  ViewDriver view{R"(
    import QtQuick
    import Orvo.Kit
    Column {
      id: root
      property int made: 0
      property string told
      spacing: 20
      BaseCard {
        objectName: "card"
        width: 300; title: "One"
        actions: () => { root.made++; return [[{ label: "Rename", onTap: () => root.told += "renamed" }]] }
        showActionsButton: true
        onClicked: root.told += "clicked"
      }
      BaseCard { objectName: "plain"; width: 300; title: "Two"; onClicked: root.told += "clicked" }
      BaseListItem { objectName: "row"; width: 300; title: "Three"; count: 4; actions: [[{ label: "Rename" }]] }
      BaseListItem { objectName: "empty"; width: 300; title: "Four"; count: 0 }
    })",
                  {},
                  QSize(500, 400)};
  QString told() const { return view.root()->property("told").toString(); }
  bool isActive() const { return view.item("card")->property("active").toBool(); }
};

TEST_F(Cards, TheMenuIsMadeWhenItOpensAndKeepsTheCardLit) {
  view.hover("card");
  ASSERT_TRUE(view.waitFor([&] { return view.find("actions") != nullptr; }));
  // Showing the button must not call the function: isOffered only checks that it is callable. The
  // right click below then calls it exactly once.
  EXPECT_EQ(view.root()->property("made").toInt(), 0);
  view.rightClick("card");
  EXPECT_EQ(view.root()->property("made").toInt(), 1);
  // Moves the pointer off the card. From here on only the open menu keeps it active, until Escape
  // closes it.
  QTest::mouseMove(&view.window(), QPoint(490, 390));
  QTest::qWait(50);
  EXPECT_TRUE(isActive());
  view.key(Qt::Key_Escape);
  EXPECT_TRUE(view.waitFor([&] { return !isActive(); }));
  EXPECT_EQ(told(), "");
}

TEST_F(Cards, TheButtonUnderThePointerOpensTheMenuAndIsNoClickOnTheCard) {
  view.hover("card");
  // Existing is not enough: the button's parent starts at x 0, and a position above 0 shows that
  // the card has placed it.
  ASSERT_TRUE(
      view.waitFor([&] { return view.find("actions") && view.item("actions")->parentItem()->x() > 0; }));
  QTest::qWait(200);
  view.click("actions");
  EXPECT_TRUE(isActive());
  EXPECT_EQ(told(), "");
}

TEST(BaseCard, WhatStandsBesideTheMenuButtonStaysWhereThePointerFoundIt) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    BaseCard {
      title: "Draft"
      actions: () => [[{ label: "Rename" }]]
      showActionsButton: true
      trailing: OrvoButton { objectName: "play"; label: "Play" }
    })");
  // Taken before the pointer comes, while the card has not yet made its menu button.
  const QPoint before = view.middle("play");
  view.hover("play");
  ASSERT_TRUE(
      view.waitFor([&] { return view.find("actions") && view.item("actions")->parentItem()->x() > 0; }));
  // Waits until the button's surroundings no longer clip, so that the position is compared after
  // the button has come in and not halfway.
  EXPECT_TRUE(view.waitFor([&] { return !view.item("actions")->parentItem()->parentItem()->clip(); }));
  EXPECT_EQ(view.middle("play"), before);
}

TEST_F(Cards, ACardWithoutActionsHasNoMenu) {
  view.rightClick("plain");
  EXPECT_FALSE(view.item("plain")->property("active").toBool() &&
               !view.item("plain")->property("hovered").toBool());
  view.click("plain");
  EXPECT_EQ(told(), "clicked");
}

TEST_F(Cards, TheMenuButtonTakesThePlaceOfARowsCount) {
  // Looks at the visibility of the count item itself, since the row hides it rather than emptying
  // its text.
  const auto shows = [&](const char* row) {
    return view.item(row)->findChild<QQuickItem*>("count")->isVisible();
  };
  EXPECT_TRUE(shows("row"));
  EXPECT_FALSE(shows("empty"));
  view.hover("row");
  EXPECT_TRUE(view.waitFor([&] { return !shows("row"); }));
}

// The second subtitle is 20 high only if it is wider than 100, else 40. Equal heights therefore
// prove that the card gave the subtitle its width before it measured the height.
TEST(BaseCard, IsAsHighAsItsTextIsInItsWidth) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    Column {
      BaseCard { objectName: "fixed"; width: 300; title: "One"; subtitle: Item { width: 10; height: 20 } }
      BaseCard {
        objectName: "wraps"; width: 300; title: "One"
        subtitle: Item { width: parent ? parent.width : 0; height: width > 100 ? 20 : 40 }
      }
    })",
                  {}, QSize(300, 200));
  EXPECT_EQ(view.item("wraps")->height(), view.item("fixed")->height());
}

TEST(BaseCard, ItsFillSaysWhatItIs) {
  // The card lies away from the window's corner, so that the point (5, 5) used below is off it.
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    Item { BaseCard { objectName: "card"; x: 100; y: 100; width: 100; title: "One"; backgroundColor: Theme.bg1 } })",
                  {}, QSize(300, 200));
  const Theme& theme = Theme::instance();
  // Selection and highlight give the tint outside selection mode. Within it a selected card stays
  // transparent until hovered, while a highlighted one has the hover fill without a pointer. That
  // fill starts from bg1 here and is expected to be bg2.
  const struct {
    bool selected, highlighted, selectionMode, hovered;
    QColor fill;
  } cases[] = {{false, false, false, false, Qt::transparent}, {false, false, false, true, theme.bg2()},
               {true, false, false, true, theme.brandTint()}, {false, true, false, false, theme.brandTint()},
               {true, false, true, false, Qt::transparent},   {true, false, true, true, theme.bg2()},
               {false, true, true, false, theme.bg2()}};
  QQuickItem* card = view.item("card");
  for (const auto& c : cases) {
    card->setProperty("isSelected", c.selected);
    card->setProperty("isHighlighted", c.highlighted);
    card->setProperty("selectionMode", c.selectionMode);
    QTest::mouseMove(&view.window(), c.hovered ? view.middle("card") : QPoint(5, 5));
    // Adds the index of the failing case to the message.
    EXPECT_EQ(card->property("fill"), c.fill) << &c - cases;
  }
}

TEST(ContactCard, HasRoomForAJobThatIsToldLater) {
  ViewDriver view(R"(
    import Orvo.Kit
    ContactCard { fullName: "Ada Lovelace" })");
  // The title's y shows the layout: a second line of text pushes the title up from the middle, and
  // clearing the job must bring it back to exactly the first value.
  const auto top = [&] { return view.root()->property("titleItem").value<QQuickItem*>()->y(); };
  const double alone = top();
  view.root()->setProperty("jobTitle", "Mathematician");
  EXPECT_TRUE(view.waitFor([&] { return top() < alone; }));
  view.root()->setProperty("jobTitle", "");
  EXPECT_TRUE(view.waitFor([&] { return top() == alone; }));
}

TEST(ContactCard, AClickOnTheRoleIsNoneOnTheCard) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    ContactCard {
      property string told
      fullName: "Ada Lovelace"; showRole: true
      onClicked: told += "card "
      onRoleToggled: told += "role "
    })");
  view.click("role");
  view.click(QPoint(30, 30));
  // The whole string is compared, so a click on the role that also reached the card would show up
  // as an extra "card ".
  EXPECT_EQ(view.root()->property("told"), "role card ");
}
