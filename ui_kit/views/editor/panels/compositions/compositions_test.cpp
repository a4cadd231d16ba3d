/*
 * Checks the list of compositions and a single card by driving real QML with clicks, keys and
 * hovering. `show` fills the list with made-up compositions, and what the list tells ends up as
 * text in the root's `said`, which the tests read back. Each message replaces the one before, so
 * an expectation is about the last thing told.
 */
#include "testing/view_driver.h"
#include "ui_kit/views/editor/model/page/editor_composition.h"

struct Compositions : testing::Test {
  void show(int count) {
    QVariantList compositions;
    for (int i = 0; i < count; i++)
      compositions << QVariant::fromValue(
          EditorComposition{QString::number(i), QStringLiteral("Version %1").arg(i), 59.9, i == 0});
    view = std::make_unique<ViewDriver>(R"(
import QtQuick
import Orvo.Kit
import Orvo.EditorPanels
Rectangle {
    id: root
    required property var compositions
    property string said
    width: 420
    height: 560
    color: Theme.bg0
    NameQuestion {
        id: newName
        onAnswered: (id, name) => root.said = "rename " + id + " " + name
    }
    PickerPopoverContent {
        x: 30; y: 40
        contentWidth: 300
        width: 300
        height: implicitHeight
        CompositionDropdownContent {
            objectName: "list"
            compositions: root.compositions
            currentId: "1"
            onSelected: composition => root.said = "select " + composition.id
            onRenameRequested: (id, name) => newName.ask(id, name)
            onDeleted: id => root.said = "delete " + id
            onDismissed: root.said = "dismiss"
        }
    }
})",
                                        QVariantMap{{"compositions", compositions}});
  }
  QString said() const { return view->root()->property("said").toString(); }
  std::unique_ptr<ViewDriver> view;
};

TEST_F(Compositions, AreChosenRenamedAndDeletedByTheirId) {
  show(3);
  EXPECT_FALSE(view->item("list")->property("showSearchField").toBool());
  view->click("composition2");
  // A "dismiss" told after the choice would have replaced this text.
  EXPECT_EQ(said(), "select 2");
  view->rightClick("composition2");
  view->shoot("compositions");
  view->click("actionDelete");
  EXPECT_EQ(said(), "delete 2");
  view->rightClick("composition2");
  view->click("actionRename");
  view->middle("dialogField");
  view->type("  Short ");
  view->key(Qt::Key_Return);
  // The name comes back without the blanks around it. This has to wait, as NameQuestion answers
  // from a coroutine after the dialog has given its result.
  EXPECT_TRUE(view->waitFor([&] { return said() == "rename 2 Short"; })) << said().toStdString();
  // Composition 0 was built with `i == 0` true, and its menu offers neither renaming nor deleting.
  view->rightClick("composition0");
  view->middle("actionDuplicate");
  EXPECT_FALSE(view->find("actionRename"));
  EXPECT_FALSE(view->find("actionDelete"));
}

TEST_F(Compositions, AreSearchedWhenThereAreMany) {
  // Nine compositions bring up the search field; the three above did not.
  show(9);
  EXPECT_TRUE(view->item("list")->property("showSearchField").toBool());
  // A point 20 pixels below the upper edge of the list, where the click puts the cursor into the
  // search field.
  view->click(view->middle("list") - QPoint(0, int(view->item("list")->height() / 2) - 20));
  view->type("VERSION 7");
  // The keys must wait until the filter has taken "Version 6" away, or they would move through the
  // full list. Capitals make no difference to the search.
  EXPECT_TRUE(view->waitFor([&] { return !view->find("composition6"); }));
  view->key(Qt::Key_Down);
  view->key(Qt::Key_Return);
  EXPECT_EQ(said(), "select 7");
}

TEST_F(Compositions, SayExactlyWhenTheyWereEdited) {
  view = std::make_unique<ViewDriver>("EditorPanels", "CompositionCard",
                                      QVariantMap{{"title", "Short"},
                                                  {"editedAt", QDateTime({2024, 3, 5}, {14, 7})},
                                                  {"showPlayButton", true},
                                                  {"durationSeconds", 59.9}},
                                      QSize(360, 80));
  EXPECT_EQ(view->item("editedAt")->property("text"), "Mar 5, 2024");
  // 59.9 seconds are cut to 59, not rounded up to a minute.
  EXPECT_EQ(view->item("playComposition")->property("label"), "00:59");
  view->hover("editedAt");
  EXPECT_TRUE(view->waitFor([&] { return view->find("tooltip") && view->item("tooltip")->isVisible(); }));
  EXPECT_EQ(view->item("tooltip")->property("text"), "Tuesday, March 5, 2024 at 14:07");
  EXPECT_TRUE(view->root()->property("active").toBool()) << "the card is still under the pointer";
}
