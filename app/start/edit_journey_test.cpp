#include "app/start/testing/window_journey.h"
#include "app/state/editing/text/corrections.h"
#include "app/testing/notices.h"

namespace in_the_window {

TEST_F(Journey, Edit) {
  speakToFile("Welcome to the program. Today we talk about the history of the city.",
              folder.path("talk.m4a"));
  openWindow();
  ASSERT_TRUE(createAccount());
  drop(folder.path("talk.m4a"), QPoint(900, 400));
  ASSERT_TRUE(says("title", "talk"));
  ASSERT_TRUE(shows("edit"));
  shootBoth("details");
  // What plays on the recording's page is silent in the editor.
  view->click("playComposition");
  ASSERT_TRUE(view->waitFor([&] { return view->item("playComposition")->property("isPlaying").toBool(); }));
  ASSERT_TRUE(edits());
  const auto pauses = [&] {
    return openEditor()->player()->isReady() && !openEditor()->player()->isActive();
  };
  EXPECT_TRUE(view->waitFor(pauses));
  EXPECT_TRUE(reads("history"));
  shootAtAllSizes("editor");

  // A click goes there, and Space plays from there.
  view->click(at(wordAt("program")));
  EditorViewArea* editor = openEditor();
  ASSERT_TRUE(view->waitFor([&] { return editor->player() && editor->player()->position() > 0.3; }));
  const double next = Seconds(surface()->transcript().word(wordAt("talk")).start).count();
  view->key(Qt::Key_Space);
  EXPECT_TRUE(view->waitFor([&] { return editor->player()->position() > next; }, 20'000));
  view->key(Qt::Key_Space);
  EXPECT_TRUE(view->waitFor([&] { return !editor->player()->isActive(); }));
  // Keys don't go back to the click: playback has left that word.
  for (const Qt::Key key : {Qt::Key_Backspace, Qt::Key_Delete}) view->key(key);

  // Each Backspace takes the next word before the click, once the playhead is there again.
  bool isThere = false;
  const auto goesThere = [&] { return view->waitFor([&] { return std::exchange(isThere, false); }, 20'000); };
  const auto seeks =
      QObject::connect(editor->property("transcript").value<TranscriptViewerDelegate*>(),
                       &TranscriptViewerDelegate::seeked, view->root(), [&isThere] { isThere = true; });
  view->click(at(wordAt("city")));
  for (const char* left : {"history of city", "history city", "the city"}) {
    ASSERT_TRUE(goesThere());
    view->key(Qt::Key_Backspace);
    EXPECT_TRUE(reads(left)) << text().toStdString();
  }
  ASSERT_TRUE(goesThere());
  QObject::disconnect(seeks);
  for (const char* back : {"history city", "history of city", "history of the city"}) {
    view->click("undo");
    EXPECT_TRUE(reads(back)) << text().toStdString();
  }
  EXPECT_TRUE(reads("Welcome to the program")) << text().toStdString();

  view->doubleClick(at(wordAt("history")));
  view->key(Qt::Key_Delete);
  EXPECT_TRUE(reads("history", false));
  view->click("undo");
  EXPECT_TRUE(reads("history"));
  // One edits on while the sound is listened to.
  BusyMark listening = editing().session().busy().mark(BusyReason::preparingPlosiveRepair);
  ASSERT_TRUE(view->waitFor([&] { return notices().contains("Applying plosive repair"); }));
  view->doubleClick(at(wordAt("talk")));
  view->key(Qt::Key_Delete);
  EXPECT_TRUE(reads("talk", false));
  listening.end();
  shootBoth("edited");

  // A correction that is still being spoken is the newest thing that one did.
  Corrections& corrections = editing().corrections();
  const auto history = quint64(surface()->transcript().word(wordAt("history")).stateIndex);
  auto spoken = corrections.replaceAtIndices(editing().scope(), {history}, "past");
  view->key(Qt::Key_Z, Qt::ControlModifier);
  resultOf(std::move(spoken));
  EXPECT_TRUE(reads("history") && reads("talk", false) && reads("past", false)) << text().toStdString();

  // What one cuts meanwhile goes back and forth without it.
  spoken = corrections.replaceAtIndices(editing().scope(), {history}, "past");
  view->doubleClick(at(wordAt("city")));
  view->key(Qt::Key_Delete);
  EXPECT_TRUE(reads("city", false));
  view->key(Qt::Key_Z, Qt::ControlModifier);
  EXPECT_TRUE(reads("city"));
  view->key(Qt::Key_Z, Qt::ControlModifier | Qt::ShiftModifier);
  EXPECT_TRUE(reads("city", false));
  EXPECT_EQ(resultOf(std::move(spoken)).result, EditResult::Applied);
  EXPECT_TRUE(reads("past"));
  for (const char* back : {"city", "history"}) {
    view->key(Qt::Key_Z, Qt::ControlModifier);
    EXPECT_TRUE(reads(back)) << text().toStdString();
  }
  EXPECT_TRUE(reads("past", false));

  ASSERT_TRUE(view->waitFor([&] { return isFree(view->find("help")); }, 20'000));
  view->click("help");
  ASSERT_TRUE(shows("actionGuided Tour"));
  view->click("actionGuided Tour");
  ASSERT_TRUE(shows("coachMark"));
  shootBoth("editor-tour");
  view->click("coachMarkSkip");

  // Who opens something from the search leaves the editor, and loses nothing.
  view->key(Qt::Key_P, Qt::ControlModifier);
  ASSERT_TRUE(says("foundHeading", "Recent"));
  view->key(Qt::Key_Down);
  view->key(Qt::Key_Return);
  ASSERT_TRUE(view->waitFor([&] { return !view->find("viewer"); }, 20'000));
  ASSERT_TRUE(edits());
  EXPECT_TRUE(reads("history") && reads("talk", false));

  // Another edit, and the program ends.
  view->doubleClick(at(wordAt("city")));
  view->key(Qt::Key_Delete);
  EXPECT_TRUE(reads("city", false));
  leaveEditor();
  resultOf(QuitSaveFlusher::instance().flushAll());
  closeWindow();
  backend.reset();
  startProgram();
  openWindow();
  ASSERT_TRUE(edits());
  EXPECT_TRUE(reads("history") && reads("talk", false) && reads("city", false));
  // The window closes over the open editor.
}

}  // namespace in_the_window
