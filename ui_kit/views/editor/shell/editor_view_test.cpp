#include "ui_kit/views/dialogs/ui_helpers.h"
#include "ui_kit/views/editor/shell/testing/shown_editor.h"

namespace {

struct Editor : ShownEditor {};

}  // namespace

TEST_F(Editor, Pictures) {
  open();
  shoot("editor");
  view->key(Qt::Key_Slash, Qt::ControlModifier);
  shoot("editor-shortcuts");
}

TEST_F(Editor, KeysWorkOnTheTextUnlessOneTypes) {
  open();
  view->key(Qt::Key_A, Qt::ControlModifier);
  EXPECT_TRUE(editor->viewer()->selectedTime().value());
  document.undoable = true;
  view->click("openSearch");
  ASSERT_TRUE(view->waitFor([&] { return isTyping(&view->window()); }));
  view->type("th");
  view->key(Qt::Key_Backspace);
  EXPECT_EQ(transcript.text(), "ann: one two three bob: four five");
  EXPECT_EQ(editor->search()->query(), "t");
  // What the search gives up comes back to the text.
  view->key(Qt::Key_Escape);
  ASSERT_TRUE(
      view->waitFor([&] { return editor->property("region").value<QQuickItem*>()->hasActiveFocus(); }));
  view->key(Qt::Key_Z, Qt::ControlModifier);
  EXPECT_TRUE(document.log.calls.contains("undo"));
}

TEST_F(Editor, ARangeOfTheTimelineTakesTheWordsPlaceAndIsDeletedFirst) {
  open();
  view->key(Qt::Key_A, Qt::ControlModifier);
  timeline.selectRange(TimeRange{Seconds(10), Seconds(20)});
  EXPECT_FALSE(editor->viewer()->selectedTime().value());
  EXPECT_EQ(timeline.range.value(), (TimeRange{Seconds(10), Seconds(20)}));
  view->key(Qt::Key_Delete);
  EXPECT_TRUE(timeline.log.calls.contains("cutTimeRange 10-20"));
  EXPECT_FALSE(timeline.range.value());
  view->key(Qt::Key_A, Qt::ControlModifier);
  view->key(Qt::Key_Left);  // A caret.
  timeline.selectRange(TimeRange{Seconds(10), Seconds(20)});
  view->key(Qt::Key_Delete);
  EXPECT_EQ(transcript.text(), "ann: one two three bob: four five");
}

TEST_F(Editor, OpensWithRoomForAllLanes) {
  timeline.noise = true;
  timeline.holdsContacts.emplace();  // As in an account's database, they come later.
  open();
  EXPECT_TRUE(view->waitFor([&] { return editor->lanes()->height() == 146 + 32 + 16; }));
  timeline.holdsContacts->set();
}

TEST_F(Editor, LeavesOnceAndAfterTheSave) {
  open();
  int left = 0;
  QObject::connect(editor, &EditorViewArea::exited, editor, [&] { left++; });
  document.log.hold.emplace();
  view->click("back");
  view->click("back");
  EXPECT_EQ(document.log.calls.count("save"), 1);
  EXPECT_EQ(left, 0);
  document.log.hold->set();
  EXPECT_TRUE(view->waitFor([&] { return left == 1; }));
}

TEST_F(Editor, TheBusyNoticeKeepsTheMouseAwayUntilItIsClosed) {
  open();
  document.undoable = true;
  Q_EMIT document.historyChanged();
  notices.notice = {.shown = true, .label = "Scanning", .canCancel = true};
  Q_EMIT notices.busyChanged();
  shoot("editor-busy");
  view->click("undo");
  EXPECT_FALSE(document.log.calls.contains("undo"));
  view->click("loadingToastClose");
  EXPECT_EQ(notices.log.take(), QStringList{"cancel"});
  view->click("undo");
  EXPECT_TRUE(document.log.calls.contains("undo"));
}

TEST_F(Editor, ADeletedCompositionIsAskedForFirst) {
  compositions.all << EditorComposition{"7", "Teaser"};
  open();
  auto no = UIHelpers::answerWith([](const QString&) { return "Cancel"; });
  editor->deleteComposition("7");
  EXPECT_FALSE(compositions.log.calls.contains("remove 7"));
  no.reset();
  const auto yes = UIHelpers::answerWith([](const QString&) { return "Delete"; });
  editor->deleteComposition("7");
  EXPECT_TRUE(view->waitFor([&] { return compositions.log.calls.contains("remove 7"); }));
}

TEST_F(Editor, EscapeClosesTheChoiceOfCompositions) {
  open();
  view->click("composition");
  ASSERT_TRUE(view->waitFor([&] { return view->find("composition" + compositions.active); }));
  view->key(Qt::Key_Escape);
  EXPECT_TRUE(view->waitFor([&] { return !view->find("composition" + compositions.active); }));
}

TEST_F(Editor, CanBeClosedAtAnyMomentAndOpenedAgain) {
  open();
  QQmlComponent component(view->window().engine(), QUrl("qrc:/qt/qml/Orvo/EditorShell/EditorView.qml"));
  const QVariantMap inputs{
      {"document", QVariant::fromValue(&document)}, {"compositions", QVariant::fromValue(&compositions)},
      {"notices", QVariant::fromValue(&notices)},   {"sync", QVariant::fromValue(&sync)},
      {"host", QVariant::fromValue(&host)},         {"transcript", QVariant::fromValue(&transcript)},
      {"timeline", QVariant::fromValue(&timeline)}};
  for (int i = 0; i < 6; i++) {
    std::unique_ptr<EditorViewArea> again(
        qobject_cast<EditorViewArea*>(component.createWithInitialProperties(inputs)));
    again->setSize({1300, 768});
    again->setParentItem(view->window().contentItem());
    if (i % 2 == 0) ASSERT_TRUE(view->waitFor([&] { return again->lanes() != nullptr; }));
    view->window().grabWindow();
    again.reset();
    view->window().grabWindow();
  }
}
