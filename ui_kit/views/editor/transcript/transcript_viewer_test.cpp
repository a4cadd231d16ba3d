/*
 * Drives the whole transcript viewer as a person would, with clicks, keys and the wheel in a real
 * window, and checks what reaches the delegate and what is seen. The fixture holds a fake delegate
 * that logs its calls as text and makes transcripts from a short notation, in which words are
 * counted from 0 across speakers. Tests set the delegate's state, open the viewer, act, and then
 * wait for a condition, since scrolling and edits take several frames. An event in the delegate's
 * log can hold an edit so that something else happens while it runs.
 */
#include <QSignalSpy>

#include "testing/spoken_texts.h"
#include "testing/view_driver.h"
#include "ui_kit/theme/theme.h"
#include "ui_kit/views/editor/transcript/editor_transcript_viewer_area.h"
#include "ui_kit/views/editor/transcript/testing/editing_delegate.h"

using namespace std::chrono_literals;

namespace {

struct Viewer : testing::Test {
  EditingDelegate delegate;
  EditorScrollSync sync;
  std::unique_ptr<ViewDriver> view;
  EditorTranscriptViewerArea* viewer = nullptr;

  // The text is shown before the view is made, so the viewer starts with a transcript. State that
  // must be there from the start, such as the playhead, is set before this call.
  void open(const QString& text, QSize size = {900, 600}) {
    delegate.show(text);
    view = std::make_unique<ViewDriver>("EditorTranscript", "EditorTranscriptViewer",
                                        QVariantMap{{"delegate", QVariant::fromValue(&delegate)},
                                                    {"scrollSync", QVariant::fromValue(&sync)},
                                                    {"editorReady", true}},
                                        size);
    viewer = qobject_cast<EditorTranscriptViewerArea*>(view->root());
  }
  TranscriptSurface& surface() { return *viewer->property("surface").value<TranscriptSurface*>(); }
  // The middle of a word in the window as it lies now. Ask again after scrolling, since the point
  // moves with the text.
  QPoint at(int word) {
    return surface().mapToScene(surface().fromColumn(surface().flow().wordRect(word)).center()).toPoint();
  }
  /// Draws frames until nothing scrolls any more.
  bool isAt(std::function<bool()> there) { return view->waitFor(there); }
};

}  // namespace

TEST_F(Viewer, AClickedWordIsWhereThePlayheadGoes) {
  open("ann: one two bob: three");
  // Words are counted on through the speakers: 0 is "one", 1 is "two", 2 is "three".
  view->click(at(1));
  EXPECT_EQ(delegate.stateIndex, 1);
  EXPECT_EQ(delegate.log.calls.last(), "goToStateIndex 1 false");
}

TEST_F(Viewer, AWordIsSelectedByARightClickTooAndThePlayheadGoesThere) {
  open("ann: one two");
  view->rightClick(at(1));
  EXPECT_EQ(delegate.log.calls.last(), "goToStateIndex 1 false");
  EXPECT_TRUE(viewer->selectedTime().value());
}

TEST_F(Viewer, AnEditThatIsSelectedBeforeItsWordsAreHereOpensWithThem) {
  // Selected before there is any text, so the viewer has to remember it until the words arrive.
  delegate.selected = GroupId{7};
  const QString words = QStringLiteral("some words ").repeated(300);
  open("ann: " + words + "-um-7 " + words);
  EXPECT_TRUE(isAt([&] { return view->find("applyEdit"); }));
  // The 300 repeats of two words put the edit at index 600. The window is 600 high, so y near 300
  // means that the edit was brought to the middle.
  EXPECT_TRUE(isAt([&] { return std::abs(at(600).y() - 300) < 20; }));
}

TEST_F(Viewer, WhatCouldntBeCorrectedIsThereToTryAgain) {
  open("ann: one two three");
  // Opens the correction of the same words again and waits until the text that failed before
  // stands in it.
  const auto correct = [&] {
    surface().selection().select({1, 2});
    surface().beginCorrection();
    return isAt([&] { return view->find("correctionInput") && surface().correction()->text() == "second"; });
  };
  delegate.speech.outcome = EditResult::Failed;
  surface().selection().select({1, 2});
  surface().beginCorrection();
  ASSERT_TRUE(isAt([&] { return view->find("correctionInput"); }));
  view->type("second");
  view->key(Qt::Key_Return);
  EXPECT_TRUE(isAt([&] { return surface().correction()->isOpen(); }));
  EXPECT_EQ(surface().correction()->text(), "second");

  // Who has gone on isn't disturbed, and finds it later.
  view->click(at(2));
  EXPECT_FALSE(surface().correction()->isOpen());
  ASSERT_TRUE(correct());
  // Keeps the next edit running, so that the click on another word comes before its failure.
  delegate.log.hold.emplace();
  view->key(Qt::Key_Return);
  view->click(at(0));
  // Takes the event out of the log before setting it, so that the edits after this one don't wait.
  std::exchange(delegate.log.hold, std::nullopt)->set();
  EXPECT_TRUE(isAt([&] { return surface().use()->isFree(); }));
  // Lets what the failure has queued run first; otherwise a correction that reopens late would go
  // unnoticed by the next check.
  QCoreApplication::processEvents();
  EXPECT_FALSE(surface().correction()->isOpen());
  EXPECT_TRUE(correct());

  delegate.speech.outcome = EditResult::Applied;
  view->key(Qt::Key_Return);
  EXPECT_EQ(delegate.shown.size(), 4);
}

TEST_F(Viewer, PlacesImportedSoundAlsoWhileAnotherEditRuns) {
  open("ann: one two three");
  view->click(at(1));
  delegate.log.hold.emplace();
  EXPECT_TRUE(viewer->keys().handleForwardDeleteShortcut());
  Q_EMIT delegate.pendingImportReady();
  // Checked while the deletion is still held, so the import can't have waited for it to end.
  EXPECT_EQ(delegate.log.calls.last(), "insertStagedAudioAtPosition 3");
  std::exchange(delegate.log.hold, std::nullopt)->set();
}

TEST_F(Viewer, PlacesImportedSoundAmongTheNewestWords) {
  open("ann: one two three");
  delegate.original = delegate.shown;
  delegate.log.hold.emplace();
  viewer->setProperty("showChanges", true);
  delegate.show("ann: one");
  Q_EMIT delegate.pendingImportReady();
  std::exchange(delegate.log.hold, std::nullopt)->set();
  const QStringList& calls = delegate.log.calls;
  ASSERT_TRUE(isAt([&] { return calls.last().startsWith("insertStagedAudioAtPosition"); }));
  // The original has three words and the newest transcript one. Position 1 shows that the newest
  // was counted, not the text from before.
  EXPECT_EQ(calls.last(), "insertStagedAudioAtPosition 1");
}

TEST_F(Viewer, MarksWhatWasUndone) {
  open("ann: one three");
  delegate.units.insert(1, {.id = 9, .text = "two", .speakerId = "ann"});
  delegate.publish(makeTranscript(delegate.units), UndoRedoEventType::Undo);
  // Both waits are needed, in this order: the opacity is also 0 before the mark appears, so the
  // second alone would prove nothing.
  EXPECT_TRUE(isAt([&] { return surface().colors().undoneOpacity > 0; }));
  EXPECT_TRUE(isAt([&] { return surface().colors().undoneOpacity == 0; }));
}

TEST_F(Viewer, SaysOnceWhatAnEditHasChanged) {
  SpokenTexts spoken;
  open("ann: one two three four");
  quint64 id = 100;
  // Removes units at a place, puts words there and returns what was spoken about it. Every
  // inserted word gets a new id, so a word that comes back is a new unit with the old text.
  const auto edit = [&](int at, int removed, const QString& added, std::optional<UndoRedoEventType> event) {
    delegate.units.remove(at, removed);
    for (const QString& word : added.split(u' ', Qt::SkipEmptyParts))
      delegate.units.insert(at++, {.id = ++id, .text = word, .speakerId = "ann"});
    delegate.publish(makeTranscript(delegate.units), event);
    return spoken.take();
  };
  EXPECT_EQ(edit(1, 1, "", {}), QStringList{"Deleted: two"});
  EXPECT_EQ(edit(1, 0, "two", UndoRedoEventType::Undo), QStringList{"Undone. Inserted: two"});
  EXPECT_EQ(edit(0, 0, "", UndoRedoEventType::Redo), QStringList{"Redone"});  // Of a level.
  // Nothing changed and no undo or redo was named, so nothing is said; the redo above is announced
  // even without a change in the words.
  EXPECT_EQ(edit(0, 0, "", {}), QStringList());
  EXPECT_EQ(edit(1, 2, "five", {}), QStringList{"Deleted: two three. Inserted: five"});
  // So many words are counted instead of read out.
  EXPECT_EQ(edit(0, 0, QStringLiteral("more ").repeated(1200), {}), QStringList{"Inserted: 1,200 words"});
}

TEST_F(Viewer, OpensWhereThePlayheadIs) {
  // Word 4000 of 6000 lies far below the first screen, so it is in view only if the viewer opened
  // there.
  delegate.stateIndex = 4000;
  open("ann: " + QStringLiteral("some words ").repeated(3000));
  EXPECT_TRUE(isAt([&] { return viewer->contains(viewer->mapFromScene(at(4000))); }));
}

TEST_F(Viewer, ScrollingAwayOffersTheWayBack) {
  open("ann: " + QStringLiteral("some words ").repeated(3000));
  delegate.stateIndex = 3;
  EXPECT_FALSE(view->item("backToPlayhead")->isVisible());
  view->wheel("transcriptText", {0, -1200});
  ASSERT_TRUE(isAt([&] { return view->item("backToPlayhead")->isVisible(); }));
  view->click("returnToPlayhead");
  // Word 3 stands at the top of the text, so the way back ends at 0, and the offer goes once the
  // playhead is in sight.
  EXPECT_TRUE(isAt([&] { return surface().contentY() == 0 && !view->item("backToPlayhead")->isVisible(); }));
}

TEST_F(Viewer, ALongNameLeavesRoomForTheTime) {
  delegate.contacts = {
      {"ann", {"1", "Maximiliana-Alexandrina von Hohenzollern-Sigmaringen zu Waldburg-Zeil"}}};
  open("ann: one two", {460, 400});
  const auto boxOf = [&](const char* name) {
    const QQuickItem& item = *view->item(name);
    return item.mapRectToScene(item.boundingRect());
  };
  // The name must keep a useful width of more than 200 and still end before the time begins; the
  // narrow window makes both compete for the line.
  ASSERT_TRUE(isAt(
      [&] { return boxOf("speaker0").width() > 200 && boxOf("time0").left() >= boxOf("speaker0").right(); }));
  EXPECT_LE(boxOf("time0").right(),
            surface().mapToScene(surface().fromColumn({surface().flow().width(), 0})).x());
}

TEST_F(Viewer, MayLeaveItsWindowWhileItScrolls) {
  open("ann: " + QStringLiteral("some words ").repeated(3000));
  viewer->topics()->scrollTo(0, 20000);
  // The frame signal below is sent by hand while the scroll is under way and the viewer has no
  // window. Back in the window, the scroll must still get somewhere.
  viewer->setParentItem(nullptr);  // As a page that is closed, until it is deleted.
  Q_EMIT view->window().afterAnimating();
  viewer->setParentItem(view->window().contentItem());
  EXPECT_TRUE(isAt([&] { return surface().contentY() > 0; }));
}

TEST_F(Viewer, APauseTakesTheLengthThatIsTyped) {
  open("ann: one 1.5s two");
  view->rightClick(at(1));
  view->click("menu Adjust");
  // Keys go to whatever has the focus, so typing has to wait until the field has it.
  ASSERT_TRUE(view->waitFor(
      [&] { return view->find("silenceLength") && view->item("silenceLength")->hasActiveFocus(); }));
  view->type("2");
  view->click("longerSilence");
  view->key(Qt::Key_Return);
  // The typed 2 s are 2000 ms, and one press on the longer button adds 100 ms. The pause is unit
  // 1, as pauses count among the words.
  EXPECT_TRUE(view->waitFor([&] { return delegate.log.calls.contains("resizeSilence 1 2100"); }));
}

TEST_F(Viewer, TheApplicationsVolumePanelGetsTheTimesOfTheWords) {
  delegate.show("ann: one two");
  // Builds its own view because the panel has to be declared in QML. Its text becomes "some" only
  // if the second time is greater than the first; missing times compare as false and give "none".
  ViewDriver driver(
      R"(import QtQuick
                       import Orvo.EditorTranscript
                       EditorTranscriptViewer {
                           editorReady: true
                           volumePanel: Text {
                               property var volumeSpan
                               objectName: "volume"
                               text: volumeSpan.words[1] > volumeSpan.words[0] ? "some" : "none"
                           }
                       })",
      {{"delegate", QVariant::fromValue(&delegate)}, {"scrollSync", QVariant::fromValue(&sync)}}, {900, 600});
  // The fixture's helper for word positions works on this member, so it must point into this view
  // before the click.
  viewer = qobject_cast<EditorTranscriptViewerArea*>(driver.root());
  driver.rightClick(at(1));
  driver.click("menu Volume");
  ASSERT_TRUE(driver.waitFor([&] { return driver.find("volume"); }));
  EXPECT_EQ(driver.item("volume")->property("text"), "some");
}

TEST_F(Viewer, NothingIsDrawnWhileNothingHappens) {
  open("ann: one 1.5s two bob: three");
  view->hover(at(0));
  const auto draws = [&] {
    QSignalSpy frames(&view->window(), &QQuickWindow::afterAnimating);
    QTest::qWait(100);
    return !frames.isEmpty();
  };
  // Each try watches for 100 ms. Frames from opening and hovering may still come, so it repeats
  // until one such stretch passes without any.
  EXPECT_TRUE(view->waitFor([&] { return !draws(); }));
}

TEST_F(Viewer, Pictures) {
  open("ann: one");
  delegate.contacts = {{"ann", {"1", "Ann Archer"}}, {"bob", {"2", "Bob Barley"}}};
  delegate.units = unitsOf(
      "ann: Welcome back to the show. Today we talk about gardens, 1.2s and about the people who keep them. "
      "| Some of "
      "them have done it -um-5 for sixty years, others began last +spring+7 with a single pot on the "
      "balcony. "
      "bob: Thank you for having me. I have brought you something from mine, *la* *la* *la* though it is "
      "late in the "
      "year and there isn't much left of it. ann: That is wonderful. Before we open it, 0.4s tell us how it "
      "all began.");
  delegate.units[0].topic = "A garden for everybody";
  delegate.units[62].topic = "How it began";
  delegate.publish(makeTranscript(delegate.units));
  delegate.stateIndex = 9;
  // The contacts were replaced after opening, and a changed field tells nobody: the signals make
  // the viewer load the names and move the playhead.
  Q_EMIT delegate.speakerLinksChanged();
  Q_EMIT delegate.playbackTicked(9);
  // Dark comes first so that the theme is light afterwards, which the picture of the rail needs.
  for (const bool dark : {true, false}) {
    Theme::instance().setDark(dark);
    view->shoot(dark ? "viewer-dark" : "viewer-light");
  }
  view->hover("topicRow1");
  EXPECT_TRUE(view->waitFor([&] { return view->item("topicRailTooltip")->isVisible(); }));
  view->shoot("viewer-rail-light");
  // The theme is shared by the whole process, so the later tests get the dark one back.
  Theme::instance().setDark(true);
}
