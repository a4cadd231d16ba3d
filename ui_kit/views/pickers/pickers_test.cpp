/*
 * Tests picker lists through the keyboard, as a person would use them. A small scene writes each
 * signal of the picker into a log string, so a test presses keys and then compares the log or the
 * highlighted row. Before that, the splitting of labels for highlighting is checked by itself; at
 * the end, pickers that open in a popover or a sheet are opened, used and closed.
 */
#include <gtest/gtest.h>

#include "testing/view_driver.h"
#include "ui_kit/utils/search_match.h"
#include "ui_kit/views/dialogs/ui_helpers.h"
#include "ui_kit/views/overlay/create_view.h"

namespace {

// The pieces alternate between plain text and match, beginning with plain text, so a label that
// starts with a match has an empty first piece. Matches ignore case and accents, keep the label's
// own spelling and don't overlap: "aa" is found once in "aaa".
TEST(SearchMatch, CutsALabelWhereTheQueryOccurs) {
  struct {
    const char *label, *query;
    QStringList pieces;
  } const cases[] = {
      {"Interview", "", {"Interview"}},
      {"Interview", "xy", {"Interview"}},
      {"Inn in town", "IN", {"", "In", "n ", "in", " town"}},
      {"aaa", "aa", {"", "aa", "a"}},
      {"Ann Çelik", "celik", {"Ann ", "Çelik", ""}},
  };
  for (const auto& c : cases)
    EXPECT_EQ(highlightSearchMatch(c.label, c.query), c.pieces) << c.label << c.query;
}

// The row that the list holds as current takes the object name "current", so a test can find the
// row that looks chosen without knowing its index.
const QByteArray scene = R"(
import QtQuick
import Orvo.Kit

Rectangle {
    id: root

    property var items: ["Ant", "Bee", "Cat"]
    property string log

    width: 400
    height: 400
    color: Theme.bg1

    SearchPickerList {
        objectName: "picker"
        anchors.fill: parent
        hint: "Search"
        items: root.items
        textOf: item => item
        emptyTitle: "Nothing"
        onSelected: item => root.log += item + ";"
        onCreated: text => root.log += "new " + text + ";"
        onDismissed: root.log += "left;"
        onMovedSideways: step => root.log += step + ";"
        delegate: OrvoText { required property string modelData; text: modelData; objectName: ListView.isCurrentItem ? "current" : "" }
        createDelegate: OrvoText { text: "New" }
    }
}
)";

// Each test gets a fresh scene, with an empty log and nothing highlighted.
struct Pickers : testing::Test {
  ViewDriver view{scene};

  int highlighted() { return view.item("picker")->property("highlightedIndex").toInt(); }
  QString log() { return view.root()->property("log").toString(); }
  void set(const char* name, const QVariant& value) { view.item("picker")->setProperty(name, value); }
};

TEST_F(Pickers, TheArrowKeysChooseAndEnterPicks) {
  // Nothing is highlighted yet, so this must pick nothing; the log further down would show it
  // before "Bee;".
  view.key(Qt::Key_Return);
  // From no highlight, Up goes to the last row, index 2. Down stays there and doesn't wrap, and
  // the next Up leads to index 1, "Bee".
  view.key(Qt::Key_Up);
  EXPECT_EQ(highlighted(), 2);
  view.key(Qt::Key_Down);
  EXPECT_EQ(highlighted(), 2);
  view.key(Qt::Key_Up);
  view.key(Qt::Key_Return);
  EXPECT_EQ(log(), "Bee;");
  // Typing clears the highlight, so Enter picks nothing until an arrow key is used. "Ant" and
  // "Cat" are left, and two steps down reach "Cat".
  view.type("a");
  EXPECT_EQ(highlighted(), -1);
  view.key(Qt::Key_Return);
  view.key(Qt::Key_Down);
  view.key(Qt::Key_Down);
  view.key(Qt::Key_Return);
  EXPECT_EQ(log(), "Bee;Cat;");
  // The highlight stood at index 1 and a single row remains, so it moves to 0.
  view.root()->setProperty("items", QStringList{"Ant"});
  EXPECT_EQ(highlighted(), 0);
  view.key(Qt::Key_Escape);
  EXPECT_EQ(log(), "Bee;Cat;left;");
}

TEST_F(Pickers, TheRowThatLooksChosenIsTheOneThatEnterPicks) {
  const auto looksChosen = [&] {
    // Drawing a frame brings the list's rows up to date before they are looked up.
    view.window().grabWindow();
    return view.find("current") ? view.item("current")->property("text").toString() : QString();
  };
  view.type("a");
  EXPECT_EQ(looksChosen(), "");
  view.key(Qt::Key_Down);
  view.key(Qt::Key_Down);
  EXPECT_EQ(looksChosen(), "Cat");
  // The query "a" is still there and matches all three, so index 1 is "Cat" as before.
  view.root()->setProperty("items", QStringList{"Ant", "Cat", "Rat"});
  EXPECT_EQ(looksChosen(), "Cat");
  // The query is now "ax" and matches nothing. Taking the "x" back brings the rows back, but not
  // the highlight.
  view.type("x");
  EXPECT_EQ(looksChosen(), "");
  view.key(Qt::Key_Backspace);
  EXPECT_EQ(looksChosen(), "");
}

TEST_F(Pickers, OfThousandsOfRowsOnlyThoseInSightAreMade) {
  QStringList many;
  for (int i = 0; i < 5000; i++) many << QString::number(i);
  view.root()->setProperty("items", many);
  // Up goes straight to the last of the 5000 rows, which the list must reach without making those
  // between.
  view.key(Qt::Key_Up);
  ASSERT_TRUE(view.waitUntilInSight("current"));
  EXPECT_EQ(view.item("current")->property("text"), "4999");
  EXPECT_LT(view.item("current")->parentItem()->childItems().size(), 150);
  // A row added behind the current one must not push that out of the window, which is 400 high.
  view.root()->setProperty("items", many << "one more");
  view.window().grabWindow();
  EXPECT_LT(view.middle("current").y(), 400);
}

TEST_F(Pickers, RowsThatAreNotShownYetCannotBePicked) {
  set("loading", true);
  view.key(Qt::Key_Down);
  view.key(Qt::Key_Return);
  EXPECT_EQ(log(), "");
}

TEST_F(Pickers, WhatMatchesNothingCanBeCreated) {
  // The spaces around the query are dropped from the name that is created.
  view.type(" x ");
  view.key(Qt::Key_Down);
  view.key(Qt::Key_Return);
  EXPECT_EQ(log(), "new x;");
  set("pinCreate", true);
  // Three steps back empty the query " x ". The pinned create row is then offered even so, ahead
  // of the items: the first Down reaches it and creates with an empty text, the second goes on to
  // "Ant".
  for (int i = 0; i < 3; i++) view.key(Qt::Key_Backspace);
  view.key(Qt::Key_Down);
  view.key(Qt::Key_Return);
  view.key(Qt::Key_Down);
  view.key(Qt::Key_Return);
  EXPECT_EQ(log(), "new x;new ;Ant;");
}

TEST_F(Pickers, SidewaysKeysBelongToTheFieldWhileItHasTheFocus) {
  set("horizontal", true);
  // The key moves the text cursor here, so nothing is logged. Once Down has highlighted a row,
  // Right and Left are reported as 1 and -1; Up from the first row gives the keys back to the
  // field, and typing works again.
  view.key(Qt::Key_Right);
  EXPECT_EQ(log(), "");
  view.key(Qt::Key_Down);
  EXPECT_EQ(highlighted(), 0);
  view.key(Qt::Key_Right);
  view.key(Qt::Key_Left);
  EXPECT_EQ(log(), "1;-1;");
  view.key(Qt::Key_Up);
  EXPECT_EQ(highlighted(), -1);
  view.type("b");
  EXPECT_EQ(view.item("picker")->property("query"), "b");
}

// The first picker belongs to a button near the top, at y 100, and its rows must appear above 300.
// The second is declared in an item without a size and must come up at the bottom of the window,
// below 500 of 600.
TEST(AdaptivePicker, OpensBelowItsAnchorOrAsASheet) {
  ViewDriver view(R"(
import QtQuick
import Orvo.Kit

Rectangle {
    id: root

    property string picked

    width: 800
    height: 600
    color: Theme.bg0

    component Letters: SearchPickerList {
        id: picker

        items: ["a", "b"]
        textOf: item => item
        onSelected: item => { root.picked += item; UIHelpers.close(picker); }
        onDismissed: UIHelpers.close(picker)
        delegate: Component {
            OrvoText { required property string modelData; text: modelData; objectName: "row" + modelData }
        }
    }

    OrvoButton {
        x: 500
        y: 100
        label: "Move"

        AdaptivePicker { objectName: "beside"; width: 300; Letters {} }
    }
    Item {
        AdaptivePicker { objectName: "nowhere"; width: 300; Letters {} }
    }
}
)");
  const auto pick = [&](const char* name) {
    auto* picker = view.root()->findChild<PickerPopover*>(name);
    picker->show();
    EXPECT_TRUE(view.waitFor([&] { return view.find("rowb"); })) << name;
    // The height is taken while the picker is open, as the row is gone once Enter has picked it.
    const int top = view.middle("rowb").y();
    view.key(Qt::Key_Down);
    view.key(Qt::Key_Down);
    view.key(Qt::Key_Return);
    EXPECT_TRUE(view.waitFor([&] { return !view.find("rowb"); })) << name;
    return top;
  };
  EXPECT_LT(pick("beside"), 300);
  EXPECT_GT(pick("nowhere"), 500);
  EXPECT_EQ(view.root()->property("picked"), "bb");

  // An anchor that is deleted before the picker appears must still lead to the closing callback,
  // or a caller that waits for it would wait forever; the content must not turn up without its
  // anchor.
  auto* anchor = new QQuickItem(view.root());
  bool closed = false;
  UIHelpers::showAdaptivePicker(viewFile("Kit", "OrvoText"), {{"objectName", "orphan"}}, anchor, 300,
                                PickerPopover::TopRight, [&] { closed = true; });
  delete anchor;  // Before the frame that it waits for.
  EXPECT_TRUE(view.waitFor([&] { return closed; }));
  EXPECT_FALSE(view.find("orphan"));
}

}  // namespace
