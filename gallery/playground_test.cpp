/*
 * Drives one page of controls with pointer and key events and checks how they get along in a
 * single window: popover, long list, inline text and key handlers. The fixture fills a list of
 * 10000 rows and opens the page on it anew for each test. The theme is one shared instance, so the
 * test that changes it also sets it back.
 */
#include <gtest/gtest.h>

#include "gallery/state/recording_rows.h"
#include "testing/view_driver.h"
#include "ui_kit/theme/theme.h"
#include "ui_kit/views/overlay/picker_popover.h"

// Controls side by side in one window, as a screen has them.
struct Playground : testing::Test {
  RecordingList list;
  // Declared after the list so that it is destroyed first: the page holds a pointer to the list.
  std::unique_ptr<ViewDriver> view;

  // Ids start at 2^60, above the 2^53 up to which a double holds every integer, so neighbouring
  // rows would get equal ids if one ever passed through a double.
  void SetUp() override {
    std::vector<RecordingRow> rows;
    for (int i = 0; i < 10000; i++)
      rows.push_back(
          {quint64(i) + (1ull << 60), QString("Recording %1").arg(i), "3:05", RecordingState(i % 3)});
    list.assign(rows);
    view = std::make_unique<ViewDriver>("Gallery", "PlaygroundPage",
                                        QVariantMap{{"recordings", QVariant::fromValue(&list)}});
  }
};

TEST_F(Playground, Pictures) {
  view->shoot("playground-dark");
  view->hover("button11");
  QTest::qWait(400);
  view->shoot("playground-tooltip-dark");
  Theme::instance().setDark(false);
  view->click("more");
  view->shoot("playground-popover-light");
  Theme::instance().setDark(true);
}

TEST_F(Playground, AClickOutsideClosesThePopoverAndASecondClickOnItsButtonToo) {
  auto* menu = view->root()->findChild<PickerPopover*>("menu");
  view->click("more");
  ASSERT_TRUE(menu->isShown());
  view->click("inMenu");
  EXPECT_TRUE(menu->isShown());
  view->click("more");
  EXPECT_FALSE(menu->isShown());
  view->click("more");
  EXPECT_TRUE(menu->isShown());
  view->click(QPoint(5, 5));
  EXPECT_FALSE(menu->isShown());
}

TEST_F(Playground, AClickOnThePopoverDoesNotReachTheTextBehindIt) {
  const QPoint behind = view->middle("track");
  view->click("more");
  // Sent to the window and not to an item, so whatever lies on top at that point gets it. A double
  // click that reached the text would start editing, as it does in the test of inline text.
  QTest::mouseDClick(&view->window(), Qt::LeftButton, {}, QPoint(110, behind.y()));
  EXPECT_FALSE(view->item("track")->property("editing").toBool());
}

TEST_F(Playground, TheListShowsANewOrderAndKeepsItsPlace) {
  auto* shown = view->item("list");
  shown->setProperty("contentY", 44 * 5000);
  std::vector<RecordingRow> rows = list.rows();
  std::reverse(rows.begin(), rows.end());
  rows.push_back({7, "last", "1:00"});
  list.assign(rows);
  EXPECT_EQ(list.rows(), rows);
  QMetaObject::invokeMethod(shown, "forceLayout");  // What a ListView does with the next frame.
  EXPECT_EQ(shown->property("contentY").toInt(), 44 * 5000);
  EXPECT_EQ(shown->property("count").toInt(), 10001);
  QQuickItem* cell = nullptr;
  // Gives null for a row that has no item at the moment, hence the check before the cell is read.
  QMetaObject::invokeMethod(shown, "itemAtIndex", Q_RETURN_ARG(QQuickItem*, cell), Q_ARG(int, 5002));
  ASSERT_TRUE(cell);
  // After the reversal index i holds recording 9999 - i, so 5002 shows 9999 - 5002 = 4997.
  EXPECT_EQ(cell->property("row").value<RecordingRow>().title, "Recording 4997");
}

TEST_F(Playground, InlineTextCommitsWhenTheUserClicksElsewhere) {
  view->click("title");
  view->key(Qt::Key_End);
  view->type("!");
  // Typing alone leaves the stored text as it was; the click elsewhere commits it.
  EXPECT_EQ(view->item("title")->property("stored"), "A title to edit");
  view->click(QPoint(880, 590));
  EXPECT_EQ(view->item("title")->property("stored"), "A title to edit!");

  view->doubleClick("track");
  ASSERT_TRUE(view->item("track")->property("editing").toBool());
  view->type("Host");
  view->shoot("playground-editing-dark");
  view->key(Qt::Key_Return);
  EXPECT_EQ(view->item("track")->property("stored"), "Host");
  EXPECT_FALSE(view->item("track")->property("editing").toBool());
}

TEST_F(Playground, AMenuKeyIsHeardUnlessTheUserTypes) {
  int heard = 0;
  auto registration =
      WindowServices::of(&view->window()).keys->addLate([&](const QKeyEvent& key, bool typing) {
        // Counts presses and not releases, so one stroke of the key adds one. The second Space
        // goes into the title and adds nothing.
        heard += key.type() == QEvent::KeyPress && key.key() == Qt::Key_Space && !typing;
        return false;
      });
  view->key(Qt::Key_Space);
  view->click("title");
  view->key(Qt::Key_Space);
  EXPECT_EQ(heard, 1);
}
