// What a quick hand does to the text in the editor's own window: each gesture and key edits what it means,
// and nothing else.
#include <QClipboard>
#include <QGuiApplication>
#include <QSignalSpy>

#include "testing/fake_engine.h"
#include "testing/spoken_texts.h"
#include "ui_kit/theme/motion.h"
#include "ui_kit/views/editor/shell/testing/shown_editor.h"
#include "ui_kit/views/overlay/overlay_manager.h"
#include "ui_kit/views/toasts/orvo_toast.h"

// Drives the shown editor with simulated clicks, drags, keys, wheel turns and composed letters,
// and checks which edits reach the transcript's log. A test opens the editor, sets a text with
// show(), aims with at() or beside(), and then reads edits(), selected() or the text that is left.
// Units count from zero, and pauses and struck words count as well as spoken ones. Much depends on
// time: an edit from elsewhere may wait for a moving hand, and a press soon after a change may
// mean what stood there before. The helpers that run timers, let the hand rest or keep it moving
// put a test on one side of those limits.
struct HandOnTheText : ShownEditor {
  static constexpr auto shift = Qt::ShiftModifier, control = Qt::ControlModifier;

  MultiSegmentSelectionController& selection() { return surface().selection(); }
  // The end of the range is exclusive, while the log names the last word itself: word 4 alone
  // reads "4-5" here and "deleteAtIndices 4-4" in edits().
  QString selected() {
    const WordRange words = selection().selection();
    return QStringLiteral("%1-%2").arg(words.start).arg(words.end);
  }
  /// Where nothing is written, at the height of a word.
  QPoint beside(int word) const {
    // The word gives only the height. The place lies 800 pixels right of the viewer's left edge,
    // so it is blank only as long as the lines end before that.
    return {editor->viewer()->mapToScene({0, 0}).toPoint().x() + 800, at(word).y()};
  }
  /// Other words, with nothing open or selected.
  void show(const QString& text) {
    // The overlay manager is one instance for the whole process, so a menu or popover that the
    // last case left open would still be there for the next one.
    OverlayManager::instance().dismissAll();
    view->key(Qt::Key_Escape);
    // Many texts use group 7 again. Were it still selected from the case before, the new text
    // would begin with its edit selected.
    transcript.selected.reset();
    transcript.show(text);
    // Back to the top, where the first words are in sight and contentY() is 0, the value that many
    // tests compare with after their gesture.
    surface().scrollTo(0, TranscriptSurface::ScrolledBy::View);
    // Grabbing the window renders a picture at once, so the new words are laid out before places
    // are asked of them.
    view->window().grabWindow();
    view->click(beside(0));  // The next click isn't the second one on its word.
    // Cleared last, so that what the Escape and the click above have caused isn't counted among
    // the edits of the case.
    transcript.log.calls.clear();
  }
  /// The edits that were asked for.
  QStringList edits() const {
    QStringList edits = transcript.log.calls;
    // Moving the playhead, fetching the original and copying are logged, too, but change no text.
    // Other calls stay in the list, so an edit that nobody expected makes a comparison fail.
    edits.removeIf([](const QString& call) {
      return call.startsWith("goTo") || call.startsWith("getOriginal") || call.startsWith("copyUnits");
    });
    return edits;
  }
  /// An edit of somebody else puts a long word behind the first one.
  void arrive(quint64 id) {
    // Put in at index 1, the word moves what follows by one: the word at 3 is at 4 from now on.
    // Tests expect these newer indices even of a gesture that began on the older words. The text
    // needs at least one word already.
    transcript.units.insert(1, {.id = id, .text = "somewhat-longer", .speakerId = "ann"});
    // The last argument tells this version from one of one's own. With it the words may wait until
    // the hand rests; a version published without it is shown at once.
    transcript.publish(makeTranscript(transcript.units), {}, true);
  }
  // Asks what the surface displays, not what the transcript holds. The two differ while a version
  // waits for the hand.
  bool isShown(quint64 id) { return surface().transcript().wordOfUnit(UnitId{id}).has_value(); }
  /// Something that was begun before has had its time.
  void letTimersRun(int count = 5) {
    // Counts ticks of 16 ms until there are more than count: the default 5 needs six ticks, about
    // 96 ms, and 25 needs 26, about 416 ms. The counter is declared before the timer, so it
    // outlives the callback that writes to it.
    int frames = 0;
    const auto timer = SystemClock::instance().every(Milliseconds(16), [&] { frames++; });
    EXPECT_TRUE(view->waitFor([&] { return frames > count; }));
  }
  void rest() {
    // Waits until the surface no longer takes the hand to be aiming at it. A version that arrives
    // after that is shown without waiting.
    EXPECT_TRUE(view->waitFor([&] { return !surface().use()->isAimedAt(); }));
  }
  /// A hand moves about there, for longer than one rests.
  void moveAbout(QPoint place) {
    // The pointer changes between the place and one pixel to its right, so that each tick is a
    // real movement. It ends after 41 ticks of 16 ms, about 656 ms.
    int steps = 0;
    const auto timer =
        SystemClock::instance().every(Milliseconds(16), [&] { view->hover(place + QPoint(++steps % 2, 0)); });
    EXPECT_TRUE(view->waitFor([&] { return steps > 40; }));
  }
  /// So soon after the last click that both are one double click.
  void clickAgain(QPoint place) {
    // Qt Test moves its mouse clock on by the double click interval after a release, so that
    // separate clicks stay separate. Taking that interval back lets the next click count as a
    // continuation of the last one.
    QTest::lastMouseTimestamp -= QTest::mouseDoubleClickInterval;
    view->click(place);
  }
  // The first click stands alone and the other two join it. On "one two | three four five | six
  // seven" at word 3 this selects the whole paragraph, "2-5".
  void tripleClick(QPoint place) {
    view->click(place);
    clickAgain(place);
    clickAgain(place);
  }
};

// Each case shows its own text, so none depends on the words of another. The whole list of edits
// is compared, in order: one edit too many fails just as a missing one does, and an empty list
// says that the gesture must change nothing.
TEST_F(HandOnTheText, EditsWhatItMeansAndNothingElse) {
  open();
  const struct {
    const char* what;
    QString text;
    std::function<void()> use;
    QStringList edits;
  } cases[] = {
      {"a word from the menu, and Backspace held",
       "ann: one two three four five six seven eight",
       [&] {
         view->click(at(4));
         view->rightClick(at(6));
         // Four presses ask for one edit. The menu's word 6 is meant, not word 4 that was clicked
         // before, and once it is gone the repeated key doesn't go on to its neighbours.
         for (int i = 0; i < 4; i++) view->key(Qt::Key_Backspace);
       },
       {"deleteAtIndices 6-6 none"}},
      {"the same with Ctrl+X",
       "ann: one two three four five six seven eight",
       [&] {
         view->click(at(4));
         view->rightClick(at(6));
         for (int i = 0; i < 3; i++) view->key(Qt::Key_X, control);
       },
       {"deleteAtIndices 6-6 none"}},
      {"words behind a correction that one has left",
       "ann: one two three four five six seven eight",
       [&] {
         view->doubleClick(at(1));
         view->type("something-else");
         EXPECT_TRUE(view->waitFor([&] { return view->find("correctionInput"); }));
         // The drag leaves the correction without sending it. What was typed is dropped, so no
         // replacement of word 1 stands in the list beside the deletion of 4 and 5.
         view->drag(at(4), at(5));
         view->key(Qt::Key_Delete);
       },
       {"deleteAtIndices 4-5 none"}},
      {"a selection from a pause to the next line",
       "ann: one 0.5s two | three four five",
       [&] {
         // The pause is unit 1 and "five" is unit 5. A drag along the line from a pause changes
         // its length, but this one leaves the line: it has to select 1 to 5 and ask for no
         // resizing.
         view->drag(at(1), at(5));
         EXPECT_EQ(selected(), "1-6");
       },
       {}},
      {"a click, a drag from a struck word, and Backspace",
       "ann: one -removed-7 two three four",
       [&] {
         view->click(at(4));
         // Starting on the struck word 1, forty pixels reach into word 2, and both are deleted.
         // Word 4, clicked before, has no part in it.
         view->drag(at(1), at(1) + QPoint(40, 0));
         view->key(Qt::Key_Backspace);
       },
       {"deleteAtIndices 1-2 none"}},
      {"a drag back onto a struck word",
       "ann: one -a-7 two three",
       [&] {
         // Drawn backwards, the range is the same as forwards: it runs from the struck word 1 to
         // word 3 with both ends in it.
         view->drag(at(3), at(1));
         view->key(Qt::Key_Delete);
       },
       {"deleteAtIndices 1-3 none"}},
      {"a drag on to a struck word",
       "ann: one two -a-7 three",
       [&] {
         view->drag(at(0), at(2) + QPoint(2, 0));
         view->key(Qt::Key_Delete);
       },
       {"deleteAtIndices 0-2 none"}},
      {"a paste, and Backspace",
       "ann: one two three four",
       [&] {
         view->doubleClick(at(1));
         view->key(Qt::Key_C, control);
         view->click(at(3));
         // What was copied in the editor itself goes back as units, through pasteCopiedUnitsAfter.
         // Text from another program takes the other way, pasteInpaintAfter, as in the cases with
         // a waiting edit.
         view->key(Qt::Key_V, control);
         // After the paste nothing is selected or clicked that Backspace could mean, so neither
         // the pasted word nor word 3 is deleted.
         view->key(Qt::Key_Backspace);
       },
       {"pasteCopiedUnitsAfter none"}},
      {"a click beside the text, and Delete",
       "ann: one two three four | five",
       [&] {
         view->click(at(1));
         // A click on blank space gives up the word that was clicked before it. Otherwise Delete
         // would still take word 1.
         view->click(beside(3));
         view->key(Qt::Key_Delete);
       },
       {}},
      {"a right click beside the text, and Delete",
       "ann: one two three four | five",
       [&] {
         view->rightClick(beside(3));
         view->key(Qt::Key_Delete);
       },
       {}},
      {"a click, a seek to another place, and Backspace",
       "ann: one two three four five",
       [&] {
         view->click(at(1));
         // The playhead has gone elsewhere since the click. Now neither the clicked word 1 nor the
         // word at the playhead is meant, and both keys are tried because they look in different
         // directions.
         transcript.seek(4);
         for (const Qt::Key key : {Qt::Key_Backspace, Qt::Key_Delete}) view->key(key);
       },
       {}},
      {"a click, a while of listening, and Delete",
       "ann: one two three four five",
       [&] {
         view->click(at(1));
         transcript.playTo(3);
         for (const Qt::Key key : {Qt::Key_Delete, Qt::Key_Backspace}) view->key(key);
       },
       {}},
      {"a click while it plays, and Delete a moment later",
       "ann: one two three four five",
       [&] {
         transcript.play();
         view->click(at(1));
         // Here the click came while it was already playing, and the playhead merely runs on from
         // there. The clicked word 1 stays the one that Delete means, not word 3.
         transcript.playOn(3);
         view->key(Qt::Key_Delete);
         transcript.pause();
       },
       {"deleteAtIndices 1-1 none"}},
      {"arrows from where playback stopped, and Delete",
       "ann: one two three four five",
       [&] {
         view->click(at(0));
         transcript.playTo(2);
         // The arrow starts from where the playhead is, not from the click on word 0: from 2 it
         // goes to 3, and that is the word which Delete then takes.
         view->key(Qt::Key_Right);
         view->key(Qt::Key_Delete);
       },
       {"deleteAtIndices 3-3 none"}},
      {"a selection, a search for another word, and Delete",
       "ann: one two three four five",
       [&] {
         view->doubleClick(at(1));
         view->key(Qt::Key_F, control);
         view->type("four");
         // The search runs a moment after the letters. Without this wait Escape could come before
         // the selection has been given up, and the case would prove nothing about it.
         EXPECT_TRUE(view->waitFor([&] { return !selection().hasSelection(); }));
         view->key(Qt::Key_Escape);
         for (const Qt::Key key : {Qt::Key_Delete, Qt::Key_Backspace}) view->key(key);
       },
       {}},
      {"a click, a search, and Shift+click",
       "ann: one two three four five",
       [&] {
         view->click(at(1));
         view->key(Qt::Key_F, control);
         view->type("four");
         // A search doesn't take away where a selection begins: Shift+click still reaches from the
         // clicked word 1 to word 3. For Delete, as the neighbouring cases show, such a word is no
         // longer meant.
         view->click(at(3), shift);
         EXPECT_EQ(selected(), "1-4");
       },
       {}},
      {"a click, a search that finds nothing, and Delete",
       "ann: one two three four five",
       [&] {
         view->click(at(1));
         view->key(Qt::Key_F, control);
         view->type("eleven");
         // Nothing was found, so the playhead had no place to go to. The search alone is enough
         // for the clicked word to be no longer meant.
         EXPECT_EQ(editor->search()->count(), 0);
         view->key(Qt::Key_Escape);
         for (const Qt::Key key : {Qt::Key_Delete, Qt::Key_Backspace}) view->key(key);
       },
       {}},
      {"a waiting edit, a search, and Ctrl+V",
       "ann: one -two-7 +tree+7 three four",
       [&] {
         transcript.selectGroup(GroupId{7});
         QGuiApplication::clipboard()->setText("said elsewhere");
         view->key(Qt::Key_F, control);
         view->type("four");
         view->key(Qt::Key_Escape);
         // Nobody has clicked the waiting edit, and the search has led away from it. The text is
         // pasted without a place of its own, "none", instead of behind that edit.
         view->key(Qt::Key_V, control);
       },
       {"pasteInpaintAfter none said elsewhere"}},
      {"a waiting edit, a seek, and Ctrl+V",
       "ann: one -two-7 +tree+7 three four",
       [&] {
         transcript.selectGroup(GroupId{7});
         QGuiApplication::clipboard()->setText("said elsewhere");
         transcript.seek(4);
         view->key(Qt::Key_V, control);
       },
       {"pasteInpaintAfter none said elsewhere"}},
      {"a waiting edit, a seek, a click on the edit, and Ctrl+V",
       "ann: one -two-7 +tree+7 three four",
       [&] {
         transcript.selectGroup(GroupId{7});
         QGuiApplication::clipboard()->setText("said elsewhere");
         transcript.seek(4);
         // The struck "two" is unit 1 and the proposed "tree" is unit 2. A click on the struck
         // half means the edit as a whole, so the text goes in after 2 and not between the two
         // halves.
         view->click(at(1));
         view->key(Qt::Key_V, control);
       },
       {"pasteInpaintAfter 2 said elsewhere"}},
      {"a selection, a seek to what is out of sight, and Delete",
       "ann: one two " + QStringLiteral("| more ").repeated(200),
       [&] {
         view->doubleClick(at(1));
         // Word 150 is far below the window, so this seek scrolls the selected word away. A
         // selection that has gone out of sight like this isn't deleted.
         transcript.seek(150);
         view->key(Qt::Key_Delete);
       },
       {}},
      {"a selection, a seek to what is in sight, and Delete",
       "ann: one two three four five",
       [&] {
         view->doubleClick(at(1));
         // Word 3 is in sight together with the selected word 1, so this seek leaves the selection
         // as it is and Delete takes it.
         transcript.seek(3);
         view->key(Qt::Key_Delete);
       },
       {"deleteAtIndices 1-1 none"}},
      {"a selection from where playback stopped, and Delete",
       "ann: one two three four five",
       [&] {
         transcript.seek(2);
         // The first Shift+Right takes the word at the playhead itself and the second one adds its
         // neighbour. From 2 that makes words 2 and 3.
         view->key(Qt::Key_Right, shift);
         view->key(Qt::Key_Right, shift);
         view->key(Qt::Key_Delete);
       },
       {"deleteAtIndices 2-3 none"}},
      {"a click beside the closed search, letters, and Backspace",
       "ann: one two three four",
       [&] {
         view->click(at(3));
         view->click(view->middle("openSearch") - QPoint(80, 0));
         view->type("zz");
         // Two letters were typed, and five presses follow. The three that are left over must not
         // go on to delete words, either.
         for (int i = 0; i < 5; i++) view->key(Qt::Key_Backspace);
       },
       {}},
      {"a selection from a pause slantwise to the next line",
       "ann: one 0.5s two | three four five",
       [&] {
         view->press(at(1));
         // The first step is almost level, as if the pause were being made longer. When the hand
         // then comes to the next line it turns out to be a selection, and the length that had
         // begun to change is not asked for.
         view->hover(at(1) + QPoint(20, 3));
         view->hover(at(5));
         EXPECT_EQ(selected(), "1-6");
         view->release(at(5));
       },
       {}},
      {"a pause in the hand, and Escape",
       "ann: one 0.5s two three",
       [&] {
         view->press(at(1));
         view->hover(at(1) + QPoint(30, 0));
         // Escape ends the change of the length while the button is still down. The movement and
         // the release that follow must not take it up again.
         view->key(Qt::Key_Escape);
         view->hover(at(1) + QPoint(40, 0));
         view->release(at(1) + QPoint(40, 0));
       },
       {}},
      {"a pause's counter, opened and left",
       "ann: one 0.523s two",
       [&] {
         view->rightClick(at(1));
         view->click("menu Adjust");
         EXPECT_TRUE(view->waitFor([&] { return view->find("silenceLength"); }));
         view->window().grabWindow();
         // The length isn't a round number. A counter that wrote a rounded one back when it closes
         // would be seen here as an edit that nobody made.
         view->click(at(0) + QPoint(300, 200));
         EXPECT_TRUE(view->waitFor([&] { return !view->find("silenceLength"); }));
       },
       {}},
      {"an edit's popover that was left with an arrow key, and Enter",
       "ann: one -a-7 two three four",
       [&] {
         view->click(at(1));
         EXPECT_TRUE(view->waitFor([&] { return view->find("applyEdit"); }));
         // The arrow leaves the popover, so Enter isn't for its button any more: no acceptGroup
         // may follow.
         view->key(Qt::Key_Right);
         view->key(Qt::Key_Return);
       },
       {}},
      {"letters at an edit's popover, and Enter",
       "ann: one -a-7 two three four",
       [&] {
         view->click(at(1));
         EXPECT_TRUE(view->waitFor([&] { return view->find("applyEdit"); }));
         // Letters don't belong to the popover's buttons. An Enter that ends them is part of the
         // typing and must not accept the edit.
         view->type("word");
         view->key(Qt::Key_Return);
       },
       {}},
      {"music that a selection runs into",
       "ann: one two | *three* *four* five",
       [&] {
         // The music is units 2 and 3, and the selection touches only its first one. What is
         // separated is the music as a whole, "2-3", without word 1, which is selected too.
         view->drag(at(1), at(2));
         view->rightClick(at(1));
         EXPECT_TRUE(view->waitFor([&] { return view->find("separateMusic"); }));
         view->window().grabWindow();
         view->click("separateMusic");
       },
       {"separateMusic 2-3"}},
  };
  // The last member is bound as "expected". Under its own name it would hide edits(), which is
  // called in the loop.
  for (const auto& [what, text, use, expected] : cases) {
    SCOPED_TRACE(what);
    show(text);
    use();
    // An edit that a gesture starts with a delay is still to be counted, so the timers get time to
    // run before the list is compared.
    letTimersRun();
    EXPECT_EQ(edits(), expected);
  }
}

// Letters that can't become a correction are typing all the same. Backspace, Space and Enter after
// them belong to those letters and must neither delete nor play. A click on a word gives these
// keys their meaning back.
TEST_F(HandOnTheText, WhoTypesLettersIsTypingUntilTheNextClickOrArrow) {
  struct Project {
    PlaybackSnapshot playback;
  };
  FakeEngine engine;
  engine.on<editor_operation::playbackSnapshot>([](Project& project) { return project.playback; });
  engine.on<editor_operation::playAudio>([](Project&) {});
  engine.on<editor_operation::pauseAudio>([](Project&) {});
  engine.on<editor_operation::seekAudio>([](Project&, double, Reply<void> reply) { reply(); });
  open();
  timeline.handle = engine.handle<OrvoEditorHandle>(std::make_shared<Project>());
  // Taking the log empties it, so each call answers for the time since the last one. That is also
  // why the log is taken once more right before the keys are pressed.
  const auto isPlayed = [&] { return document.log.take().contains("takePlayback"); };
  // No refusal and an empty one read the same here, as an empty string.
  const auto notice = [&] {
    const QQuickItem* notice = view->find("typingRefusal");
    return notice ? notice->property("text").toString() : QString();
  };
  const struct {
    const char* what;
    std::function<void()> type;
    QString notice;
  } cases[] = {{"over a passage",
                [&] {
                  // Words 1 to 5 are five words, two more than the notice allows.
                  view->drag(at(1), at(5));
                  view->type("say");
                },
                "Select no more than three words"},
               {"at a word that was only clicked",
                [&] {
                  view->click(at(3));
                  view->type("say");
                },
                "Nothing is selected"},
               {"in a correction that a turn of the wheel has closed",
                [&] {
                  view->doubleClick(at(3));
                  view->type("say");
                  // Scrolling away closes the correction with its letters unsent. The turn back
                  // brings word 3 to its old place, where it is clicked again below.
                  view->wheel("transcriptText", {0, -120});
                  EXPECT_TRUE(view->waitFor([&] { return !view->find("correctionInput"); }));
                  view->wheel("transcriptText", {0, 120});
                },
                ""}};
  for (const auto& [what, type, said] : cases) {
    SCOPED_TRACE(what);
    show("ann: one two three four five six seven " + QStringLiteral("some words ").repeated(2000));
    type();
    // An empty string is contained in every other one, so the third case asks nothing of the
    // notice here. After the keys it must have one, like the other cases.
    EXPECT_TRUE(notice().contains(said)) << notice().toStdString();
    if (!said.isEmpty()) {
      // The notice belongs to the word: it has to begin below the middle of word 3, by less than
      // 60 pixels.
      const double below = view->item("typingRefusal")->mapToScene({0, 0}).y() - at(3).y();
      EXPECT_GT(below, 0);
      EXPECT_LT(below, 60);
    }
    document.log.take();
    for (const Qt::Key key : {Qt::Key_Backspace, Qt::Key_Space, Qt::Key_Return, Qt::Key_Backspace})
      view->key(key);
    letTimersRun();
    EXPECT_EQ(edits(), QStringList());
    EXPECT_FALSE(isPlayed());
    EXPECT_NE(notice(), "");

    // Then keys mean words again.
    view->click(at(3));
    EXPECT_TRUE(view->waitFor([&] { return notice().isEmpty(); }));
    view->key(Qt::Key_Space);
    EXPECT_TRUE(view->waitFor(isPlayed));
    view->key(Qt::Key_Backspace);
    // Word 3 is merely clicked, not selected. In that case Backspace takes the word before it, 2.
    EXPECT_TRUE(view->waitFor([&] { return edits() == QStringList{"deleteAtIndices 2-2 2"}; }));
  }

  // A correction that one has ended is typed.
  show("ann: one two three four");
  // Enter finishes this correction, unlike the wheel above, which closed it. The letters are done
  // with, so Space plays again without a click in between.
  view->doubleClick(at(1));
  view->type("TWO");
  view->key(Qt::Key_Return);
  view->key(Qt::Key_Space);
  EXPECT_TRUE(view->waitFor(isPlayed));
}

TEST_F(HandOnTheText, WhoeverTakesThePlayheadToAWordDoesItOnce) {
  struct Project {
    int seeks = 0;
  };
  FakeEngine engine;
  engine.on<editor_operation::seekAudio>([](Project& project, double) { ++project.seeks; });
  engine.on<editor_operation::playbackSnapshot>([](Project&) { return PlaybackSnapshot(); });
  open();
  show("ann: one two three four five six");
  const auto project = std::make_shared<Project>();
  timeline.handle = engine.handle<OrvoEditorHandle>(project);
  // What opening the editor and showing the text have logged is dropped, so that the checks below
  // are about the double click alone.
  document.log.take();
  view->doubleClick(at(4));
  letTimersRun();
  // Words that have come meanwhile would stand at a place that is told again.
  EXPECT_EQ(project->seeks, 0);
  EXPECT_TRUE(document.log.take().filter("reportPosition").filter("true").isEmpty());
  EXPECT_EQ(timeline.playhead().value(), transcript.position);
  EXPECT_EQ(selected(), "4-5");
}

TEST_F(HandOnTheText, AComposedLetterIsTyped) {
  open();
  const auto compose = [&](const QString& letter) {
    // An input method first asks whether it may write here. The surface has to say yes although no
    // text field is open, or composed letters would never be sent to it.
    QInputMethodQueryEvent asked(Qt::ImEnabled);
    QCoreApplication::sendEvent(&surface(), &asked);
    EXPECT_TRUE(asked.value(Qt::ImEnabled).toBool());
    QInputMethodEvent composed;
    composed.setCommitString(letter);
    QCoreApplication::sendEvent(&surface(), &composed);
  };
  show("ann: one cafe two three four");
  view->doubleClick(at(1));
  EXPECT_TRUE(surface().hasActiveFocus());
  // Having the focus isn't typing yet. The surface accepts letters, but its keys still mean words.
  EXPECT_FALSE(isTyping(&view->window()));
  // The letter comes as committed text without a key press. It has to open the correction and also
  // be its first letter, so that "t" makes "ét" of it.
  compose("é");
  ASSERT_TRUE(view->waitFor([&] { return view->find("correctionInput"); }));
  view->type("t");
  EXPECT_EQ(surface().correction()->text(), "ét");

  show("ann: one cafe two three four");
  // Words 0 to 4 are too many to correct, so the letter is refused. It was typed nevertheless, and
  // Backspace after it deletes none of the selected words.
  view->drag(at(0), at(4));
  compose("é");
  view->key(Qt::Key_Backspace);
  letTimersRun();
  EXPECT_EQ(edits(), QStringList());
}

TEST_F(HandOnTheText, AStruckWordIsOpenedByAClickAtItsEnd) {
  open();
  show("ann: one -a-7 two three");
  view->hover(at(1));
  // The rectangle gets a height once the handle at the end of the struck word is there. Pressing
  // earlier would test a click on the bare word.
  ASSERT_TRUE(view->waitFor([&] { return surface().property("trimEnd").toRectF().height() > 0; }));
  view->press(at(1));
  // One pixel is too little for a drag. The press on the handle stays a click: it selects group 7
  // and opens its popover, and the deletion keeps its extent.
  view->hover(at(1) + QPoint(1, 0));  // A hand trembles.
  view->release(at(1) + QPoint(1, 0));
  EXPECT_EQ(transcript.selected, GroupId{7});
  EXPECT_TRUE(view->waitFor([&] { return view->find("applyEdit"); }));
  EXPECT_EQ(edits(), QStringList());

  // Whoever drags from there means no click.
  show("ann: one -a-7 two three");
  // Sixty pixels down is clearly a drag, so the edit is not selected on release.
  view->drag(at(1), at(1) + QPoint(4, 60));
  EXPECT_EQ(transcript.selected, std::nullopt);
}

TEST_F(HandOnTheText, AHandThatMovesOntoAHandleHasIt) {
  open();
  const auto isThere = [&] { return surface().property("trimEnd").toRectF().height() > 0; };
  // Measures from the right edge of the struck word 1, in the column's own coordinates, and turns
  // the result into a place in the scene. The distance decides whose press it is: 2 pixels are the
  // handle, 8 are the next word's letters.
  const auto besideStruck = [&](double distance) {
    const QRectF word = surface().flow().wordRect(1);
    return surface().mapToScene(surface().fromColumn({word.right() + distance, word.center().y()})).toPoint();
  };
  show("ann: one -um-7 two three");
  view->hover(at(3));
  EXPECT_FALSE(isThere());
  // The pointer comes from word 3, where there was no handle. It must be there as soon as the hand
  // arrives, because the drag follows at once.
  view->hover(besideStruck(2));
  EXPECT_TRUE(isThere());
  // Drawn from the handle to word 2, the deletion grows from 1 to the range "1-2". No words are
  // selected by it.
  view->drag(besideStruck(2), at(2));
  EXPECT_TRUE(view->waitFor([&] { return edits() == QStringList{"retargetPendingDelete 7 1-2"}; }));

  // On the letters beside it, that word is meant.
  show("ann: one -um-7 two three");
  view->hover(at(3));
  view->hover(besideStruck(8));
  EXPECT_FALSE(isThere());
  view->drag(besideStruck(8), at(3));
  // The same drag, begun six pixels further right, selects from word 2 on and leaves the struck
  // word out.
  EXPECT_EQ(selected(), "2-4");
}

TEST_F(HandOnTheText, TwoWordsAtTheLowerEdgeAreTwoWords) {
  open();
  show("ann: " + QStringLiteral("some words ").repeated(2000));
  // The first word of a line about 60 pixels above the lower edge, close to where a drag begins to
  // scroll. The text must reach below that place, since the result is used without a check.
  const int word = *surface().flow().firstWordBelow(surface().columnY(surface().height() - 60));
  view->press(at(word));
  view->hover(at(word + 1));
  // The button is held there for about 96 ms, in which scrolling at the edge could begin. If it
  // did, the last movement would hit a word of another line.
  letTimersRun();
  view->hover(at(word + 1) + QPoint(1, 0));
  EXPECT_EQ(surface().contentY(), 0);
  view->release(at(word + 1));
  EXPECT_EQ(selection().selection(), (WordRange{word, word + 2}));
}

TEST_F(HandOnTheText, ADragToTheLastLineEndsThere) {
  open();
  // Text can be selected beside the bar of proposed edits, too.
  for (const double bar : {0, 80}) {
    SCOPED_TRACE(bar);
    surface().setProperty("bottomPadding", bar);
    show(QStringLiteral("ann: some words bob: some words ").repeated(300));
    // The paragraphs have two words each, so this first word of one is followed upwards by word -
    // 2, the first of the paragraph before it. The drag covers both: {word - 2, word + 1}. In the
    // second round the bar's 80 pixels begin just where the word is looked for.
    const int word = *surface().flow().firstWordBelow(surface().columnY(surface().height() - 80));
    view->press(at(word - 2));
    view->hover(at(word));
    letTimersRun();
    EXPECT_EQ(surface().contentY(), 0);
    view->release(at(word));
    EXPECT_EQ(selection().selection(), (WordRange{word - 2, word + 1}));
  }
}

TEST_F(HandOnTheText, ChangesAreShownWhereOneReads) {
  open();
  show(QStringLiteral("ann: some words bob: some words ").repeated(1000));
  transcript.original = transcript.shown;
  // The later word goes first, so that 5 still names the same one afterwards. 4000 words become
  // 3998, the two counts that the buttons switch between.
  for (const int removed : {3000, 5}) transcript.units.remove(removed);
  transcript.publish(makeTranscript(transcript.units));
  surface().scrollTo(surface().flow().lineTop(1500), TranscriptSurface::ScrolledBy::View);
  // Compares the unit, not the index. When the changes are shown, the removed word 5 comes back
  // above, and the word one reads gets an index that is higher by one.
  const auto firstInSight = [&] {
    return surface().transcript().word(*surface().flow().firstWordBelow(surface().columnY(0))).unitId;
  };
  const UnitId read = firstInSight();
  for (const auto& [button, words] : {std::pair("viewChanges", 4000), std::pair("hideChanges", 3998)}) {
    view->window().grabWindow();  // Each button takes the other one's place with the next picture.
    view->click(button);
    ASSERT_TRUE(view->waitFor([&] { return surface().transcript().wordCount() == words; }));
    EXPECT_EQ(firstInSight(), read) << words;
  }
}

// The triple click selects the paragraph "2-5", and whichever way it is extended, that whole
// paragraph stays in it: to the right it becomes "2-6", to the left "1-5" instead of becoming
// shorter, and a click on word 0 makes "0-5".
TEST_F(HandOnTheText, ASelectionGrowsFromAllThatItBeganWith) {
  open();
  const struct {
    const char* what;
    std::function<void()> extend;
    QString selected;
  } cases[] = {{"an arrow", [&] { view->key(Qt::Key_Right, shift); }, "2-6"},
               {"an arrow back", [&] { view->key(Qt::Key_Left, shift); }, "1-5"},
               {"a click behind it", [&] { view->click(at(6), shift); }, "2-7"},
               {"a click before it", [&] { view->click(at(0), shift); }, "0-5"}};
  for (const auto& [what, extend, expected] : cases) {
    SCOPED_TRACE(what);
    show("ann: one two | three four five | six seven");
    tripleClick(at(3));
    ASSERT_EQ(selected(), "2-5");
    extend();
    EXPECT_EQ(selected(), expected);
  }
}

TEST_F(HandOnTheText, NothingMovesTheTextUnderAClick) {
  open();
  for (const bool plays : {false, true}) {
    SCOPED_TRACE(plays);
    show("ann: " + QStringLiteral("some words ").repeated(2000));
    // Two words further on in a line near the lower edge, where following the playhead would want
    // to scroll soon.
    const int word = *surface().flow().firstWordBelow(surface().columnY(surface().height() - 60)) + 2;
    const QPoint place = at(word);
    if (plays) transcript.play();
    view->click(place);
    // The playhead moves on between the two clicks. If the text began to follow it, the second
    // click would hit another word than the first, and no double click on this one would come of
    // it.
    if (plays) transcript.playOn(word + 1);
    view->window().grabWindow();  // One picture of what begins to move.
    clickAgain(place);
    EXPECT_EQ(selection().selection(), (WordRange{word, word + 1}));
    transcript.pause();
    // A scroll that was merely put off would come now, so the position is checked once more after
    // some time.
    letTimersRun();
    EXPECT_EQ(surface().contentY(), 0);
  }
}

TEST_F(HandOnTheText, AnEditScrollsNothingAwayThatCanBeSeen) {
  open();
  const struct {
    const char* what;
    std::function<void(int)> edit;
  } cases[] = {{"a correction",
                [&](int word) {
                  view->doubleClick(at(word));
                  view->type("other");
                  view->key(Qt::Key_Return);
                  EXPECT_TRUE(view->waitFor([&] { return view->find("applyEdit"); }));
                }},
               {"an undo",
                [&](int word) {
                  // The version is kept before the word is deleted, and published again as an
                  // undo. The word that comes back must not draw the text to itself, since its
                  // place is in sight.
                  const TranscriptSnapshot before = transcript.shown;
                  view->doubleClick(at(word));
                  view->key(Qt::Key_Delete);
                  transcript.publish(before, UndoRedoEventType::Undo);
                }},
               {"a paste, behind which the playhead waits", [&](int word) {
                  // Stands for the moment after a paste: nothing is selected, and the playhead
                  // waits behind the word.
                  view->click(at(word));
                  selection().clear();
                  transcript.seek(word + 1);
                }}};
  for (const auto& [what, edit] : cases)
    for (const double line : {0., 20., surface().height() - 20}) {
      SCOPED_TRACE(QStringLiteral("%1 at %2").arg(what).arg(line).toStdString());
      // Shown anew for each height, because the edit of the round before has changed the words.
      show("ann: " + QStringLiteral("some words ").repeated(2000));
      surface().scrollTo(3000, TranscriptSurface::ScrolledBy::View);
      const int word =
          *surface().flow().firstWordBelow(surface().columnY(line - surface().flow().style().lineHeight));
      // At the upper edge the words are whole, but not their line.
      const double top = line > 0 ? 3000 : 3004 + surface().flow().lineTop(word) - surface().columnY(0);
      // For the upper edge the text goes on by the line's distance from that edge and 4 pixels
      // more: a line that lies 10 pixels below it at 3000 is scrolled to 3014. Its top is then cut
      // off by 4 pixels while its words can still be read whole.
      surface().scrollTo(top, TranscriptSurface::ScrolledBy::View);
      edit(word + 3);
      // About 416 ms, so that a scroll which starts late or goes slowly would have changed the
      // position by now.
      letTimersRun(25);
      EXPECT_EQ(surface().contentY(), top);
    }
}

TEST_F(HandOnTheText, WhatAnUndoBringsBackStandsWhereItStood) {
  open();
  show("ann: " + QStringLiteral("some words ").repeated(400) + "| alone | and the last ones");
  // Asks for far more than there is. The position it really comes to is the end of the text, and
  // it is read back on the next line.
  surface().scrollTo(1e6, TranscriptSurface::ScrolledBy::User);
  const double end = surface().contentY();
  QList<TranscriptSnapshot> before;
  for (const int word : {800, 790}) {
    // Word 800 is "alone", a paragraph of its own, so the text gets shorter with it. Each version
    // is kept before its cut, and the undos take them from the back, the last cut first.
    before << transcript.shown;
    view->doubleClick(at(word));
    view->key(Qt::Key_Delete);
  }
  // With a paragraph less the text can't be scrolled as far as before. This makes sure that the
  // undos really have a way to go back.
  EXPECT_LT(surface().contentY(), end);
  while (!before.isEmpty()) transcript.publish(before.takeLast(), UndoRedoEventType::Undo);
  letTimersRun(25);
  EXPECT_EQ(surface().contentY(), end);
}

TEST_F(HandOnTheText, AnEditThatIsShownIsSeenAboveWhatComesUpBelow) {
  open();
  show("ann: " + QStringLiteral("one two three four | ").repeated(40) + "-a-7");
  const int last = surface().transcript().wordCount() - 1;
  // The padding is the height of a strip at the lower edge that something else covers. With 0 the
  // word has to be above the edge itself.
  const auto isAbove = [&](double padding) {
    return at(last).y() < surface().mapToScene({0, surface().height() - padding}).y();
  };
  transcript.selectGroup(GroupId{7});
  ASSERT_TRUE(view->waitFor([&] { return isAbove(0); }));
  constexpr double bar = 80;
  // Brought into sight, the word still lies within the lowest 80 pixels. If it didn't, the wait
  // below would succeed without any scrolling.
  EXPECT_FALSE(isAbove(bar));
  editor->viewer()->setProperty("bottomPadding", bar);
  EXPECT_TRUE(view->waitFor([&] { return isAbove(bar); }));
}

TEST_F(HandOnTheText, WhatHasJustComeUpIsNotSeenYet) {
  open();
  show("ann: one two three");
  rest();
  arrive(100);
  EXPECT_TRUE(isShown(100));
  ASSERT_TRUE(transcript.older);
  // The older version is the one without the arrived word, hence three words. It is kept while the
  // new one can't have been read yet, and is given up after a while.
  EXPECT_EQ(transcript.older->size(), 3);
  EXPECT_TRUE(view->waitFor([&] { return !transcript.older; }));

  // Nor is what waited for the hand, and comes up with an edit of one's own.
  view->doubleClick(at(3));
  // The hand has just clicked, so this word waits. The Delete that follows is an edit of one's own
  // and brings it along, and the older version has the four words that were seen until then.
  arrive(101);
  EXPECT_FALSE(isShown(101));
  view->key(Qt::Key_Delete);
  EXPECT_TRUE(isShown(101));
  ASSERT_TRUE(transcript.older);
  EXPECT_EQ(transcript.older->size(), 4);
}

TEST_F(HandOnTheText, APressThatCameTooEarlyIsForTheWordThatWasThere) {
  open();
  show("ann: one two three four five six");
  const QPoint place = at(3);
  view->hover(place);
  rest();
  // The hand already rests, so the word is shown at once and pushes "four" to the right. The press
  // that follows at its old place still means "four", which is now word 4.
  arrive(100);
  ASSERT_TRUE(isShown(100));
  ASSERT_GT(at(4).x(), place.x()) << "it has moved away";
  view->hover(place + QPoint(2, 1));  // A hand trembles.
  view->doubleClick(place);
  EXPECT_EQ(selected(), "4-5");
  view->key(Qt::Key_Delete);
  EXPECT_EQ(edits(), QStringList{"deleteAtIndices 4-4 none"});

  // So is the end of a drag, however long that takes.
  show("ann: one two three four five six");
  const QPoint from = at(2), to = at(3);
  view->hover(from);
  rest();
  arrive(102);
  view->press(from);
  view->hover(from + QPoint(10, 0));
  // About 656 ms pass with the button down. Which words the drag is about was settled by the
  // press, so words 2 and 3 as they stood before are selected, now "3-5".
  letTimersRun(40);
  view->hover(to);
  view->release(to);
  EXPECT_EQ(selected(), "3-5");

  // So is one of a hand that was still coming.
  show("ann: one two three four five six");
  const QPoint aim = at(3);
  view->hover(at(0));
  rest();
  arrive(103);
  view->hover(aim);
  view->doubleClick(aim);
  EXPECT_EQ(selected(), "4-5");

  // Who waits sees what is there.
  EXPECT_TRUE(view->waitFor(&ReadingTime::isAllRead));
  view->doubleClick(at(2));
  EXPECT_EQ(selected(), "2-3");
}

TEST_F(HandOnTheText, AMarkTakesNoPressThatWasMeantForTheWordThere) {
  open();
  QQmlComponent page(view->window().engine());
  // A plain rectangle takes the part of the mark. Its height, with the width given to the
  // annotation, makes it something that a press can hit.
  page.setData(R"(import QtQuick
                  import Orvo.EditorTranscript
                  QtObject {
                    property Component mark: Rectangle {
                      property annotationMarker annotation
                      implicitHeight: 20
                    }
                  })",
               {});
  const std::unique_ptr<QObject> made(page.create());
  ASSERT_TRUE(made) << page.errorString().toStdString();
  editor->setProperty("annotationMarker", made->property("mark"));
  QSignalSpy reviewed(editor->viewer(), &EditorTranscriptViewerArea::annotationActivated);
  // The annotation is tied to the unit as well as to the index, so the mark can go along when
  // words before it are cut.
  const auto mark = [&](int word) {
    const UnitId unit = surface().transcript().word(word).unitId;
    editor->viewer()->setAnnotations({{.id = {word, unit, "breath"}, .width = 40}});
  };
  const auto cut = [&](int word) {
    transcript.units.removeAt(word);
    transcript.publish(makeTranscript(transcript.units));
  };
  const struct {
    // Says whether the mark is there from the start and is moved by the cut, or comes by itself to
    // a word that had none.
    const char* what;
    bool isMarkedBefore;
    std::function<void()> change;
  } cases[] = {{"a cut brings it there", true, [&] { cut(1); }},
               {"it comes by itself", false, [&] { mark(3); }}};
  for (const auto& [what, isMarkedBefore, change] : cases) {
    SCOPED_TRACE(what);
    editor->viewer()->setAnnotations({});
    show("ann: one two three international conversations four five");
    if (isMarkedBefore) mark(3);
    EXPECT_TRUE(view->waitFor(&ReadingTime::isAllRead));
    // Remembers where each of the seven words stood, in scene coordinates and by its unit, before
    // the change. Indices wouldn't do, because a cut shifts them.
    std::map<quint64, QRectF> stood;
    surface().transcript().forEach({0, 7}, [&](const TranscriptWord& word, int index) {
      stood[word.unitId.value] =
          surface().mapRectToScene(surface().fromColumn(surface().flow().wordRect(index)));
    });
    change();
    // Lays the text out at once, without waiting for a frame. Waiting could use up the time in
    // which a press still means what stood there before.
    surface().ensurePolished();
    ASSERT_TRUE(view->find("annotationbreath"));
    const QPoint place = view->middle("annotationbreath");
    // Looks for the word that stood where the middle of the mark is now. That one has to be
    // selected, wherever it has gone meanwhile, and the mark must not be activated.
    const auto meant =
        std::ranges::find_if(stood, [&](const auto& each) { return each.second.contains(place); });
    ASSERT_NE(meant, stood.end());
    view->doubleClick(place);
    EXPECT_EQ(reviewed.count(), 0);
    const WordRange words = selection().selection();
    ASSERT_EQ(words.length(), 1);
    EXPECT_EQ(surface().transcript().word(words.start).unitId.value, meant->first);
    // What one has opened meanwhile is meant.
    view->type("x");
    ASSERT_TRUE(view->waitFor([&] { return view->find("correctionInput"); }));
    // The cut moves the open correction, and the press follows at once. It isn't given to a word
    // that stood there before: the correction was opened by the same hand, so it takes the press
    // and stays open.
    cut(0);
    surface().ensurePolished();
    view->press(view->middle("correctionInput"));
    view->release(view->middle("correctionInput"));
    EXPECT_TRUE(surface().correction()->isOpen());
    view->key(Qt::Key_Escape);
    // Who sees it there means it, and so does who saw it there before.
    EXPECT_TRUE(view->waitFor(&ReadingTime::isAllRead));
    cut(surface().transcript().wordCount() - 1);
    // A click elsewhere comes between, so that the double click on the mark stands alone. It
    // activates the mark once, because by now the mark has been read at its place.
    view->click(beside(0));
    view->doubleClick(view->middle("annotationbreath"));
    EXPECT_EQ(reviewed.count(), 1);
    reviewed.clear();
  }
}

TEST_F(HandOnTheText, AfterAnEditOfOnesOwnAQuickPressMeansWhatOneSawOrWhatItBrought) {
  open();
  const auto seen = [&](const QString& text) {
    show(text);
    EXPECT_TRUE(view->waitFor(&ReadingTime::isAllRead));
  };
  // The next word is at the other side of what is deleted.
  seen("ann: one two three four five six");
  // Both places are taken before the cut. "five" goes from 4 to 3, and a double click where it
  // stood still gets it, "3-4".
  const QPoint next = at(4), place = at(1);
  const TranscriptSnapshot before = transcript.transcript();
  transcript.units.removeAt(1);
  transcript.publish(makeTranscript(transcript.units));
  view->doubleClick(next);
  EXPECT_EQ(selected(), "3-4");
  // Where nothing else stood, it is the word that has come there.
  view->doubleClick(place);
  EXPECT_EQ(selected(), "1-2");
  // So it is with a word that an undo brings back.
  transcript.publish(before, UndoRedoEventType::Undo);
  // The undo puts "two" back at 1. It was brought back by the same person, and a press there means
  // it at once.
  view->doubleClick(place);
  EXPECT_EQ(selected(), "1-2");
}

TEST_F(HandOnTheText, WhoHasAskedForAnEditAimsAnewSoonAfterIt) {
  open();
  for (const bool isUndone : {false, true})
    for (const bool isDragged : {false, true}) {
      SCOPED_TRACE(testing::Message() << (isUndone ? "an undo" : "a cut") << (isDragged ? ", a drag" : ""));
      show("ann: one preconceived two three everything five six");
      const TranscriptSnapshot before = transcript.shown;
      view->doubleClick(at(1));
      view->key(Qt::Key_Delete);
      if (isUndone) {
        // Only the undo is to be new here. Without this wait the deletion before it would still
        // count as unread, too.
        EXPECT_TRUE(view->waitFor(&ReadingTime::isAllRead));
        transcript.publish(before, UndoRedoEventType::Undo);
      }
      // 21 ticks, about 336 ms: enough after an edit that one has asked for, though not after
      // somebody else's. The aim is taken after that, so it means the words as they stand now.
      letTimersRun(20);  // It takes longer to see what somebody else has changed.
      const QPoint aim = at(3);
      isDragged ? view->drag(aim, at(4)) : view->doubleClick(aim);
      EXPECT_EQ(selected(), isDragged ? "3-5" : "3-4");
    }

  // A version in which no word is another one brings nothing, and may come whenever it wants: so it is with
  // the name of a speaker.
  show("ann: one preconceived two three everything five six");
  view->doubleClick(at(1));
  // The same units are published again, as if by somebody else. That version changes no word, so
  // it must not make the time after one's own Delete as long as after a real arrival.
  transcript.publish(makeTranscript(transcript.units), {}, true);
  view->key(Qt::Key_Delete);
  letTimersRun(20);
  view->doubleClick(at(3));
  EXPECT_EQ(selected(), "3-4");
}

// Each case begins a gesture on word 3, lets a word arrive before it, and goes on at the same
// pixels. The word that was aimed at is still meant, but the edit names it by its index in the
// newer version: 3 becomes 4, and the words 3 and 4 become "4-5".
TEST_F(HandOnTheText, WhatArrivesWaitsForAHandThatIsOnItsWay) {
  open();
  const struct {
    const char* what;
    std::function<void(QPoint)> begin, goOn;
    QString edit;
  } cases[] = {{"two words that are being selected",
                [&](QPoint word) {
                  view->press(word);
                  view->hover(word + QPoint(10, 0));
                },
                [&](QPoint word) {
                  view->hover(word + QPoint(40, 0));
                  view->release(word + QPoint(40, 0));
                  view->key(Qt::Key_Delete);
                },
                "deleteAtIndices 4-5 none"},
               {"on the way to a word", [&](QPoint word) { view->hover(word + QPoint(10, 0)); },
                [&](QPoint word) {
                  view->click(word);
                  view->key(Qt::Key_Delete);
                },
                "deleteAtIndices 4-4 none"},
               {"within a double click", [&](QPoint word) { view->click(word); },
                [&](QPoint word) {
                  clickAgain(word);
                  view->key(Qt::Key_Delete);
                },
                "deleteAtIndices 4-4 none"},
               {"at the menu of a word",
                [&](QPoint word) {
                  view->rightClick(word);
                  EXPECT_TRUE(view->waitFor([&] { return view->find("menu Delete"); }));
                  view->hover(view->middle("menu Delete"));
                  letTimersRun(40);  // The hand rests there.
                },
                [&](QPoint) { view->click("menu Delete"); }, "deleteAtIndices 4-4 none"}};
  for (const auto& [what, begin, goOn, edit] : cases) {
    SCOPED_TRACE(what);
    show("ann: one two three four five six");
    const QPoint word = at(3);
    begin(word);
    arrive(9000);
    // Proves that the new word was really held back. If it were already shown, the rest of the
    // gesture would be on other words and test something else.
    EXPECT_FALSE(isShown(9000));
    goOn(word);
    EXPECT_TRUE(view->waitFor([&] { return !edits().isEmpty(); }));
    EXPECT_EQ(edits(), QStringList(edit));
  }

  // Until then the playhead goes to the word that is clicked, and is marked where it is seen.
  show("ann: one two three four five six");
  view->hover(at(2));
  arrive(9000);
  view->click(at(3));
  // The word clicked is 3 in what is seen, but 4 in the version that waits. The playhead is sent
  // to the newer index, while the mark is drawn at the older one.
  EXPECT_EQ(transcript.log.calls.last(), "goToStateIndex 4 false");
  EXPECT_EQ(surface().colors().playhead, 3);

  // It comes once the hand rests, and at once with an edit that one makes oneself.
  view->hover(at(1));
  arrive(9001);
  EXPECT_FALSE(isShown(9001));
  EXPECT_TRUE(view->waitFor([&] { return isShown(9001); }));
  view->hover(at(0));
  arrive(9002);
  // An edit of one's own is published without waiting, and it can't be shown without the word that
  // came before it. So 9002 appears with it although the hand has just moved.
  transcript.units.removeLast();
  transcript.publish(makeTranscript(transcript.units));
  EXPECT_TRUE(isShown(9002));
}

TEST_F(HandOnTheText, WhatOneDoesIsDoneAlsoWhileNewerWordsWait) {
  open();
  const auto arriveUnseen = [&] {
    // The movement to the search button puts the hand on its way, so that the word which arrives
    // next has to wait.
    view->hover(view->middle("openSearch"));
    arrive(9000);
    EXPECT_FALSE(isShown(9000));
  };
  const struct {
    const char* what;
    std::function<void()> use;
    QString edit;
  } cases[] = {
      {"a pause's length is typed",
       [&] {
         view->rightClick(at(1));
         view->click("menu Adjust");
         EXPECT_TRUE(view->waitFor(
             [&] { return view->find("silenceLength") && view->item("silenceLength")->hasActiveFocus(); }));
         // The pause is unit 1 on the screen and 2 with the arrived word, and the "2" typed means
         // seconds: together "resizeSilence 2 2000".
         view->type("2");
         arriveUnseen();
         view->key(Qt::Key_Return);
       },
       "resizeSilence 2 2000"},
      {"an imported sound is dropped",
       [&] {
         editor->viewer()->imports()->start();
         // Two pixels left of the middle of word 2, so the sound goes in before it. The arrived
         // word turns that place into 3.
         editor->viewer()->imports()->move(at(2) - QPoint(2, 0));
         arriveUnseen();
         editor->viewer()->imports()->drop();
       },
       "insertStagedAudioAtPosition 3"},
      {"a range of the timeline is cut",
       [&] {
         transcript.units[0].durationMs = 3000;
         arriveUnseen();
         // The timeline already has the newer version, so its range is looked up there. Unit 4 of
         // it is "three", and the index needs no further change.
         timeline.shown = transcript.shown;
         timeline.setMark(EditorMark::Kind::Range, transcript.shown[4].time());
         view->key(Qt::Key_X, control);
       },
       "deleteAtIndices 4-4 none"},
      // The last one: that view stays, and takes up other words only a moment later.
      {"a passage is restored in the view of changes",
       [&] {
         transcript.original = transcript.shown;
         view->drag(at(2), at(3));
         view->key(Qt::Key_Delete);
         view->click("viewChanges");
         // Three units are left and the two that were cut are shown among them, which makes five.
         EXPECT_TRUE(view->waitFor([&] { return surface().transcript().wordCount() == 5; }));
         view->rightClick(at(2));
         EXPECT_TRUE(view->waitFor([&] { return view->find("restoreEdit"); }));
         // The passage begins at 2 on the screen. In the newer version its place is 3, and that is
         // what the restoring has to name.
         arriveUnseen();
         view->click("restoreEdit");
       },
       "restoreUnits 2 3 none"},
  };
  for (const auto& [what, use, edit] : cases) {
    SCOPED_TRACE(what);
    show("ann: one 0.5s two three four");
    use();
    EXPECT_TRUE(view->waitFor([&] { return edits().contains(edit); })) << edits().join(u'|').toStdString();
  }
}

TEST_F(HandOnTheText, AnEditMeansWhatIsProposedMeanwhileInPlaceOfItsWords) {
  open();
  const QString text = "ann: one two 1s three four";
  /// Somebody else strikes words out and puts one in their place, which waits for the hand.
  const auto propose = [&](int first, int last, TranscriptUnitRecord instead) {
    for (int i = first; i <= last; i++) {
      transcript.units[i].isPendingDelete = true;
      transcript.units[i].groupId = 7;
    }
    instead.id = 9000;
    instead.speakerId = "ann";
    instead.isPendingInsert = true;
    instead.groupId = 7;
    transcript.units.insert(last + 1, instead);
    transcript.publish(makeTranscript(transcript.units), {}, true);
    EXPECT_FALSE(isShown(9000));
  };
  // Strikes the pause of one second, unit 2, and proposes one of 500 ms in its place.
  const auto shorten = [&] { propose(2, 2, {.durationMs = 500, .isSilence = true}); };
  const struct {
    const char* what;
    std::function<void()> use;
    QString left;
  } cases[] = {{"a pause, from its menu",
                [&] {
                  view->rightClick(at(2));
                  shorten();
                  view->click("menu Delete");
                },
                "ann: one two three four"},
               {"a selected pause",
                [&] {
                  view->doubleClick(at(2));
                  shorten();
                  view->key(Qt::Key_Delete);
                },
                "ann: one two three four"},
               {"words and the pause behind them",
                [&] {
                  view->drag(at(1), at(2));
                  shorten();
                  view->key(Qt::Key_Delete);
                },
                "ann: one three four"},
               {"words and the pause between them",
                [&] {
                  view->drag(at(1), at(3));
                  shorten();
                  view->key(Qt::Key_Delete);
                },
                "ann: one four"},
               {"a word that is corrected",
                [&] {
                  view->doubleClick(at(1));
                  propose(1, 1, {.text = "too"});
                  view->key(Qt::Key_Delete);
                },
                "ann: one 1s three four"},
               {"one of two words that are replaced together",
                [&] {
                  view->doubleClick(at(4));
                  // The proposal replaces 3 and 4 together, but only word 4 is selected. Half of
                  // it can't be deleted, so the edit does nothing and the proposal stays as it
                  // came.
                  propose(3, 4, {.text = "34"});
                  view->key(Qt::Key_Delete);
                },
                "ann: one two 1s -three- -four- +34+"}};
  for (const auto& [what, use, left] : cases) {
    SCOPED_TRACE(what);
    show(text);
    use();
    letTimersRun();
    // Whoever deletes a unit means also what was proposed in its place. With the pause, for
    // example, both the struck second and the new half second are gone, and no group is left over.
    EXPECT_EQ(transcript.text(), left);
  }

  // What is put behind a word comes behind the other one, too.
  show(text);
  editor->viewer()->imports()->start();
  editor->viewer()->imports()->move(at(2) - QPoint(2, 0));
  // The sound was held before unit 2, behind "two". The proposed "too" now stands at 2, so the
  // sound goes behind both, to 3.
  propose(1, 1, {.text = "too"});
  editor->viewer()->imports()->drop();
  EXPECT_EQ(edits(), QStringList("insertStagedAudioAtPosition 3"));

  // The length that one types is for the pause as one saw it. Then the other one comes.
  for (const bool isTyped : {true, false}) {
    show(text);
    view->rightClick(at(2));
    shorten();
    view->click("menu Adjust");
    ASSERT_TRUE(view->waitFor(
        [&] { return view->find("silenceLength") && view->item("silenceLength")->hasActiveFocus(); }));
    rest();
    // The hand has rested, but the open counter still holds the new version back. It comes when
    // the counter is closed, whether by Enter or by Escape.
    EXPECT_FALSE(isShown(9000));
    view->type("2");
    view->key(isTyped ? Qt::Key_Return : Qt::Key_Escape);
    EXPECT_TRUE(view->waitFor([&] { return isShown(9000); }));
    // The struck pause is 2 and the proposed one 3. The length typed for the pause as it was seen
    // goes to the proposed one, in milliseconds.
    EXPECT_EQ(edits(), isTyped ? QStringList("resizeSilence 3 2000") : QStringList());
  }

  // A counter whose pause has gone doesn't come back with it.
  show(text);
  const TranscriptSnapshot before = transcript.shown;
  view->rightClick(at(2));
  view->click("menu Adjust");
  ASSERT_TRUE(view->waitFor([&] { return view->find("silenceLength"); }));
  // The counter closes with its pause. The undo brings the same pause back, and the counter must
  // not still be waiting for it.
  transcript.units.remove(2);
  transcript.publish(makeTranscript(transcript.units));
  ASSERT_TRUE(view->waitFor([&] { return !view->find("silenceLength"); }));
  transcript.publish(before, UndoRedoEventType::Undo);
  letTimersRun();
  EXPECT_FALSE(view->find("silenceLength"));
}

TEST_F(HandOnTheText, ACopyReadsAsItIsHeard) {
  open();
  show("ann: one -a-7 -b-7 +c+7 two");
  view->click(at(0));
  view->key(Qt::Key_A, control);
  view->key(Qt::Key_C, control);
  const QString copied = QGuiApplication::clipboard()->text();
  // The struck "a" and "b" aren't heard any more and the proposed "c" is, so the text on the
  // clipboard has only the latter.
  EXPECT_TRUE(copied.contains("one c two")) << copied.toStdString();
}

TEST_F(HandOnTheText, APauseIsMovedLikeAWord) {
  open();
  show("ann: one 0.5s two three");
  // Something else is on the clipboard first. If cutting a pause didn't take its place there, this
  // text would be pasted instead of the copied unit.
  QGuiApplication::clipboard()->setText("copied before");
  view->rightClick(at(1));
  view->key(Qt::Key_X, control);
  EXPECT_TRUE(view->waitFor([&] { return transcript.text() == "ann: one two three"; }));
  view->click(at(1));
  view->key(Qt::Key_V, control);
  EXPECT_TRUE(view->waitFor([&] { return edits().size() == 2; }));
  EXPECT_EQ(edits().last(), "pasteCopiedUnitsAfter none");
}

TEST_F(HandOnTheText, ACopyOfNothingSaysThatWordsMustBeSelected) {
  open();
  for (const Qt::Key key : {Qt::Key_C, Qt::Key_X}) {
    SCOPED_TRACE(key);
    show("ann: one two");
    view->key(key, control);
    // Nothing has been clicked in this text, so there is nothing to copy or cut. The notice says
    // so, and the next click on a word takes it away.
    ASSERT_TRUE(view->find("typingRefusal"));
    EXPECT_TRUE(view->item("typingRefusal")->property("text").toString().startsWith("Nothing is selected"));
    view->click(at(1));
    EXPECT_FALSE(view->find("typingRefusal"));
  }
  EXPECT_EQ(edits(), QStringList());
}

TEST_F(HandOnTheText, TheBarOfProposedEditsTakesNoPressThatWasMeantForTheText) {
  open();
  show("ann: " + QStringLiteral("some words ").repeated(2000));
  QQmlComponent page(view->window().engine());
  page.setData(R"(import QtQuick
                  import Orvo.EditorShell
                  QtObject {
                    id: page
                    property var surface
                    property Component bar: PendingEditsBar {
                      objectName: "bar"
                      total: 3
                      currentIndex: 0
                      surface: page.surface
                    }
                  })",
               {});
  const std::unique_ptr<QObject> made(page.create());
  made->setProperty("surface", QVariant::fromValue(&surface()));
  // The bar can exist without being visible: it is held back while a hand is on its way to the
  // words beneath it. Hence both are asked.
  const auto isUp = [&] { return view->find("bar") && view->item("bar")->isVisible(); };
  std::unique_ptr<QSignalSpy> applied;
  const auto settle = [&] {
    editor->setProperty("pendingEdits", QVariant::fromValue<QQmlComponent*>(nullptr));
    EXPECT_TRUE(view->waitFor([&] { return !view->find("bar"); }));
  };
  const auto propose = [&] {
    editor->setProperty("pendingEdits", made->property("bar"));
    ASSERT_TRUE(view->waitFor([&] { return view->find("bar"); }));
    // Each round makes a new bar, so the signal has to be watched anew. The old watcher would
    // still belong to an item that is gone.
    applied = std::make_unique<QSignalSpy>(view->item("bar"), SIGNAL(applyAll()));
  };
  // Delete shows where the press has gone. If it had reached a word, an edit would follow.
  const auto pressAndDelete = [&](QPoint place) {
    view->press(place);
    view->release(place);
    view->key(Qt::Key_Delete);
  };
  propose();
  ASSERT_TRUE(view->waitFor(isUp));
  view->window().grabWindow();  // It has its place with the first picture.
  // The button's place is measured once while the bar stands there, because later it has to be
  // pressed also when the bar isn't up.
  const QPoint button = view->middle("pending-edits-apply-all");
  settle();

  // It came up while the hand was elsewhere: nobody can have read it.
  view->click(at(3));
  rest();
  propose();
  EXPECT_TRUE(isUp());
  // The press is lost altogether: it doesn't apply the edits, it reaches no word beneath the bar,
  // and Delete doesn't fall back on word 3, which was clicked before. The second press fares no
  // better.
  pressAndDelete(button);
  pressAndDelete(button);
  EXPECT_EQ(applied->count(), 0);
  EXPECT_EQ(edits(), QStringList());
  settle();

  // Nor has a hand that set out at the same time, however long its way is.
  rest();
  propose();
  EXPECT_TRUE(isUp());
  moveAbout(button + QPoint(0, -40));
  pressAndDelete(button);
  EXPECT_EQ(applied->count(), 0);
  EXPECT_EQ(edits(), QStringList());
  settle();

  // Whoever is on the way to a word there gets that word.
  for (const int x : {0, 1}) view->hover(button + QPoint(x, -40));
  propose();
  moveAbout(button + QPoint(0, -40));
  EXPECT_FALSE(isUp());
  pressAndDelete(button);
  EXPECT_EQ(applied->count(), 0);
  EXPECT_EQ(edits().size(), 1);
  // Then it comes, and stays.
  ASSERT_TRUE(view->waitFor(isUp));
  view->hover(at(1));
  EXPECT_TRUE(isUp());
  view->click(button);
  EXPECT_EQ(applied->count(), 1);
}

TEST_F(HandOnTheText, TheTextStaysWhereItIsUnderAHandThatIsOnItsWay) {
  for (const bool plays : {true, false})
    for (const bool isUnderway : {false, true}) {
      transcript.selected.reset();
      open();
      SCOPED_TRACE(plays ? "the playhead is followed" : "an edit arrives");
      SCOPED_TRACE(isUnderway ? "already under way" : "");
      // The struck word comes after 4000 others and has the index 4000, which is used below to see
      // whether it has been reached.
      show("ann: " + QStringLiteral("some words ").repeated(2000) + "-far-7 away");
      const QPoint place = at(30);
      view->hover("openSearch");
      rest();
      transcript.seek(0);
      if (plays) transcript.play();
      // Gives the text a reason to scroll: either the playhead goes on by 1200 words or an edit
      // far below is selected.
      const auto scroll = [&] {
        plays ? transcript.playOn(*transcript.stateIndex + 1200) : transcript.selectGroup(GroupId{7});
      };
      if (isUnderway) {
        // In these rounds the scroll has begun before the hand moves. It has to stop under the
        // hand, so the position is taken after the movement and not before it.
        scroll();
        ASSERT_TRUE(view->waitFor([&] { return surface().contentY() > 0; }));
      }
      for (const int x : {0, 1}) view->hover(place + QPoint(x, 0));
      const double before = surface().contentY();
      if (!isUnderway) scroll();
      moveAbout(place);
      EXPECT_EQ(surface().contentY(), before);
      // Once it rests, the text goes on.
      EXPECT_TRUE(view->waitFor([&] {
        // The playhead goes on by one word each time the condition is asked, as it would while
        // playing, so that there is something to follow once the hand rests.
        if (plays) transcript.playOn(*transcript.stateIndex + 1);
        const QPointF there = editor->viewer()->mapFromScene(at(plays ? int(*transcript.stateIndex) : 4000));
        return surface().contentY() > before && editor->viewer()->contains(there);
      }));
      transcript.pause();
    }
}

TEST_F(HandOnTheText, AHandIsOnItsWayWhereverItMoves) {
  open();
  show("ann: one -a-7 two three four five six");
  view->click(at(1));
  ASSERT_TRUE(view->waitFor([&] { return view->find("applyEdit"); }));
  view->window().grabWindow();
  view->hover(at(3));
  // The hand goes on over the popover, which covers the text. That is still a hand on its way, and
  // the word that arrives waits for it.
  view->hover("applyEdit");
  arrive(9000);
  EXPECT_FALSE(isShown(9000));
  EXPECT_TRUE(view->waitFor([&] { return isShown(9000); }));
  // It comes from another place.
  view->hover("openSearch");
  arrive(9001);
  EXPECT_FALSE(isShown(9001));
}

TEST_F(HandOnTheText, AnEditThatOneHasOpenedStaysOpenWhenAnotherArrives) {
  open();
  show("ann: one -a-7 two " + QStringLiteral("some words ").repeated(2000) + "-far-8 away");
  view->click(at(1));
  ASSERT_TRUE(view->waitFor([&] { return view->find("applyEdit"); }));
  // A second edit far below is selected while the popover of the first is open. The text stays and
  // the button still accepts group 7. Only then does the text go on to group 8.
  transcript.selectGroup(GroupId{8});
  letTimersRun(50);  // Longer than a hand rests.
  EXPECT_EQ(surface().contentY(), 0);
  view->click("applyEdit");
  EXPECT_EQ(edits(), QStringList{"acceptGroup 7"});
  EXPECT_TRUE(view->waitFor([&] { return surface().contentY() > 0; }));
}

TEST_F(HandOnTheText, AWordThatWasClickedIsStillDeletedWhenAnEditTakesTheTextElsewhere) {
  open();
  show("ann: " + QStringLiteral("some words ").repeated(2000) + "-far-7 away");
  view->click(at(3));
  transcript.selectGroup(GroupId{7});
  ASSERT_TRUE(view->waitFor([&] { return surface().contentY() > 1000; }));
  // An arriving edit has scrolled the clicked word away, not the person who clicked it. Word 3 is
  // therefore still meant, and the text comes back to show what was deleted.
  view->key(Qt::Key_Delete);
  EXPECT_EQ(edits(), QStringList{"deleteAtIndices 3-3 none"});
  EXPECT_TRUE(view->waitFor([&] { return surface().contentY() < 100; })) << "nothing is deleted out of sight";
}

TEST_F(HandOnTheText, AnEditThatArrivesTakesNoClickThatWasMeantForTheText) {
  open();
  show("ann: " + QStringLiteral("some words ").repeated(30) + "-new-7 " +
       QStringLiteral("some words ").repeated(30));
  transcript.selectGroup(GroupId{7});
  ASSERT_TRUE(view->waitFor([&] { return view->find("discardEdit"); }));
  view->window().grabWindow();  // It has its place with the first picture.
  const OverlaySurface& popover = *OverlaySurface::around(view->item("discardEdit"));
  int word = 0;
  while (word < 60 && !popover.holds(popover.mapFromScene(at(word)))) word++;
  ASSERT_LT(word, 60) << "no word lies behind it";
  const QPoint place = at(word);
  view->press(place);
  view->release(place);
  view->key(Qt::Key_Delete);
  // Both placeholders have the same number, so one argument fills them both: word 40 gives
  // "deleteAtIndices 40-40 none".
  EXPECT_EQ(edits(), QStringList(QStringLiteral("deleteAtIndices %1-%1 none").arg(word)));
}

TEST_F(HandOnTheText, AnEditThatHasMovedTakesNoClickThatWasMeantForTheText) {
  open();
  show("ann: one conversations two three four five -new-7 " + QStringLiteral("some words ").repeated(30));
  transcript.selectGroup(GroupId{7});
  ASSERT_TRUE(view->waitFor([&] { return view->find("discardEdit"); }));
  // The popover has been read at its first place. What is unread afterwards is only that it stands
  // somewhere else.
  EXPECT_TRUE(view->waitFor(&ReadingTime::isAllRead));
  const QPoint before = view->middle("discardEdit");
  transcript.units.removeAt(1);
  transcript.publish(makeTranscript(transcript.units));
  // Text and popover are both laid out at once. Waiting for a frame would let time pass, in which
  // the new place might count as seen.
  surface().ensurePolished();
  OverlaySurface::around(view->item("discardEdit"))->ensurePolished();
  const QPoint place = view->middle("discardEdit");
  // If removing the long word hadn't moved the button, the press below would rightly count for it.
  ASSERT_NE(place, before);
  view->press(place);
  view->release(place);
  EXPECT_EQ(edits(), QStringList());
  // Who has seen it there means it.
  transcript.selectGroup({});
  transcript.selectGroup(GroupId{7});
  view->click("discardEdit");
  EXPECT_EQ(edits(), QStringList("discardGroup 7"));
}

TEST_F(HandOnTheText, WhatArrivesMovesNothingThatIsHeld) {
  open();
  // Motion is one instance for the whole process, so it is set back at the end of the test.
  // Otherwise the tests after this one would run with reduced motion, too.
  Motion::instance().setReduced(true);  // Nothing is on its way any more when the next case begins.
  // 26 pairs are the words 0 to 51, the pause is 52, and 2000 pairs more reach to 4052. So 50 and
  // 51 are the last words before the pause, and the struck word is 4053.
  const int word = 50, far = 4053;
  const struct {
    const char* what;
    std::function<void()> take, letGo;
    // Whether the text goes to the arrived edit once the hand lets go. It does so when the gesture
    // has changed no words; after an edit of words it stays with them.
    bool isShownAfterwards;
    QStringList edits;
  } cases[] = {
      {"two words that are being selected",
       [&] {
         view->press(at(word));
         view->hover(at(word + 1));
       },
       [&] {
         view->hover(at(word + 1) + QPoint(1, 0));
         view->release(at(word + 1));
         view->key(Qt::Key_Delete);
       },
       false,
       {"deleteAtIndices 50-51 none"}},
      {"a button that is down", [&] { view->press(at(word)); }, [&] { view->release(at(word)); }, true, {}},
      {"the menu of a word",
       [&] { view->rightClick(at(word)); },
       [&] { view->click("menu Delete"); },
       false,
       {"deleteAtIndices 50-50 none"}},
      {"a correction",
       [&] {
         view->doubleClick(at(word));
         view->type("x");
         EXPECT_TRUE(view->waitFor([&] { return view->find("correctionInput"); }));
       },
       [&] {
         view->type("y");
         view->key(Qt::Key_Return);
       },
       false,
       {"replaceAtIndices 50-50 xy false"}},
      {"a pause's length",
       [&] {
         view->press(at(52));
         // Twenty pixels make the pause of 500 ms longer by 400, which is 20 ms for a pixel. Hence
         // the 900 in the expected edit.
         view->hover(at(52) + QPoint(20, 0));
       },
       [&] { view->release(at(52) + QPoint(20, 0)); },
       true,
       {"resizeSilence 52 900"}},
      {"imported sound",
       [&] {
         editor->viewer()->imports()->start();
         editor->viewer()->imports()->move(at(word));
       },
       [&] { editor->viewer()->imports()->cancel(); },
       true,
       {}},
  };
  for (const auto& [what, take, letGo, isShownAfterwards, expected] : cases) {
    SCOPED_TRACE(what);
    show("ann: " + QStringLiteral("some words ").repeated(26) + "0.5s " +
         QStringLiteral("some words ").repeated(2000) + "-far-7 away");
    take();
    transcript.selectGroup(GroupId{7});
    letTimersRun(25);  // Longer than a double click takes.
    EXPECT_EQ(surface().contentY(), 0);
    // Words that are put in above it don't move it, either.
    const UnitId held = surface().transcript().word(word).unitId;
    const int height = at(word).y();
    for (int i = 0; i < 40; i++)
      transcript.units.insert(2, {.id = quint64(9000 + i), .text = "new", .speakerId = "ann"});
    transcript.publish(makeTranscript(transcript.units));
    EXPECT_EQ(at(*surface().transcript().wordOfUnit(held)).y(), height);
    // Taken out again before the hand lets go, so that the expected edits can name the indices of
    // the text as it was shown.
    transcript.units.remove(2, 40);
    transcript.publish(makeTranscript(transcript.units));
    letGo();
    if (isShownAfterwards) {
      const auto isInSight = [&] {
        return editor->viewer()->contains(editor->viewer()->mapFromScene(at(far)));
      };
      EXPECT_TRUE(view->waitFor(isInSight));
    } else {
      letTimersRun();
      EXPECT_EQ(surface().contentY(), 0);
    }
    EXPECT_EQ(edits(), expected);
  }
  Motion::instance().setReduced(false);
}

TEST_F(HandOnTheText, BesideAStruckWordTheOneOnThePointersSideIsMeant) {
  open();
  // A place two pixels from a struck word is otherwise that of its handle, and a drag from there
  // would change the deletion. Without handles it has to select words.
  transcript.previews[{7}] = {.groupId = {7}, .count = 1};  // Its ends can't be moved.
  // Two pixels right of a word. Behind the struck word 1 that is the side of word 2, and behind
  // word 0 the side of word 0, so the struck word itself is in neither selection.
  const auto gapBehind = [&](int word) {
    const QRectF box = surface().flow().lastRect(word);
    return surface().mapToScene(surface().fromColumn(QPointF(box.right() + 2, box.center().y()))).toPoint();
  };
  const struct {
    const char* what;
    std::function<QPoint()> from, to;
    QString selected;
  } cases[] = {{"from behind it", [&] { return gapBehind(1); }, [&] { return at(3); }, "2-4"},
               {"back to it", [&] { return at(3); }, [&] { return gapBehind(1); }, "2-4"},
               {"from before it", [&] { return gapBehind(0); }, [&] { return at(0); }, "0-1"},
               {"to the end of its line", [&] { return at(4); }, [&] { return beside(4); }, "4-5"}};
  for (const auto& [what, from, to, expected] : cases) {
    SCOPED_TRACE(what);
    show("ann: one -um-7 two three four -er-7 | five");
    view->drag(from(), to());
    EXPECT_EQ(selected(), expected);
  }
}

TEST_F(HandOnTheText, APressThatABusyEditorDoesNotTakeLeavesNothingForTheNextKey) {
  open();
  show("ann: one two three four five");
  view->doubleClick(at(1));
  notices.notice = {.shown = true, .label = "Applying edits…", .canCancel = true};
  Q_EMIT notices.busyChanged();
  ASSERT_TRUE(view->waitUntilInSight("loadingToastClose"));
  // The busy editor doesn't take this double click. Delete then means neither word 3 nor word 1,
  // which was selected before: whoever has just pressed elsewhere no longer means the old
  // selection.
  view->doubleClick(at(3));
  view->key(Qt::Key_Delete);
  letTimersRun();
  EXPECT_EQ(edits(), QStringList());
}

TEST_F(HandOnTheText, APendingEditIsSelectedWholeOrNotAtAll) {
  open();
  const QString text = "ann: one -old-7 +new+7 +words+7 two three -um-8 four";
  // Hands over the titles that have come up and clears them, so that each check sees just the
  // notices since the last one. Calls that ignore the result are there to clear.
  const auto notices = [] {
    QStringList titles;
    for (const ToastNotice& notice : OrvoToast::instance().rows()) titles << notice.title;
    OrvoToast::reset();
    return titles;
  };
  const QStringList refusal{"Pending edit in selection"};
  // Group 7 is the units 1 to 3 and group 8 is unit 6. Touching one unit of a group takes the
  // whole group in: a drag from 0 to 1 selects "0-4", and one from 4 back to 3 selects "1-5".
  const struct {
    const char* what;
    int from, to;
    QString selected, deleted;
  } cases[] = {{"up to its old word", 0, 1, "0-4", "deleteAtIndices 0-3 none"},
               {"up to its first new word", 0, 2, "0-4", "deleteAtIndices 0-3 none"},
               {"back to its last new word", 4, 3, "1-5", "deleteAtIndices 1-4 none"},
               {"up to a deletion", 5, 6, "5-7", "deleteAtIndices 5-6 none"},
               {"over both", 0, 7, "0-8", "deleteAtIndices 0-7 none"}};
  for (const auto& [what, from, to, expected, deleted] : cases) {
    SCOPED_TRACE(what);
    show(text);
    // Drawn from the other end first. The result must not depend on which unit of the edit the
    // hand reaches first.
    view->drag(at(to), at(from));
    EXPECT_EQ(selected(), expected) << "begun at its other end";
    view->drag(at(from), at(to));
    EXPECT_EQ(selected(), expected);
    notices();
    // Nothing can be said in place of words that are still to be decided on.
    view->type("x");
    QGuiApplication::clipboard()->setText("copied elsewhere");
    EXPECT_EQ(notices(), refusal);
    view->key(Qt::Key_V, control);
    EXPECT_EQ(notices(), refusal);
    EXPECT_EQ(edits(), QStringList());
    EXPECT_EQ(selected(), expected);
    // Typing and pasting were refused and have left the selection as it was. Deleting it is
    // allowed, because the edit goes as a whole.
    view->key(Qt::Key_Delete);
    EXPECT_EQ(edits(), QStringList(deleted));
  }

  // A click on one is about that one, which can only be decided on.
  show(text);
  view->click(at(0));
  // Puts "one" among the copied units, so that the paste further down would have something to
  // insert if the refused copy left it there.
  view->key(Qt::Key_C, control);
  const std::pair<Qt::Key, Qt::KeyboardModifiers> keys[] = {{Qt::Key_Delete, {}},
                                                            {Qt::Key_Backspace, {}},
                                                            {Qt::Key_C, control},
                                                            {Qt::Key_X, control},
                                                            {Qt::Key_S, {}}};
  for (const auto& [key, modifiers] : keys) {
    SCOPED_TRACE(key);
    view->doubleClick(at(2));
    notices();
    view->key(key, modifiers);
    EXPECT_EQ(notices(), refusal);
  }
  EXPECT_FALSE(view->find("typingRefusal"));
  // What was copied before is not what one has just tried to copy.
  view->click(at(5));
  // The refused Ctrl+C and Ctrl+X have also given up the copy of "one". Pasting it now would
  // insert something other than what one last tried to copy.
  view->key(Qt::Key_V, control);
  EXPECT_EQ(edits(), QStringList());

  view->click(at(0));
  // With Shift an arrow passes a pending edit in one step: from "0-1" over the units 1 to 3 to
  // "0-4", and back the same way.
  const struct {
    Qt::Key key;
    QString selected;
  } steps[] = {{Qt::Key_Right, "0-1"},
               {Qt::Key_Right, "0-4"},
               {Qt::Key_Right, "0-5"},
               {Qt::Key_Left, "0-4"},
               {Qt::Key_Left, "0-1"}};
  for (const auto& [key, expected] : steps) {
    view->key(key, shift);
    EXPECT_EQ(selected(), expected);
  }
}

TEST_F(HandOnTheText, AClickWithShiftSelectsFromTheWordThatWasClicked) {
  open();
  show("ann: one two three four bob: five six");
  view->click(at(1));
  transcript.playTo(3);
  // The playhead has moved since the click, so Delete takes nothing. The click still marks where a
  // selection begins: Shift+click on word 4 gives "1-5", not a range from the playhead at 3.
  view->key(Qt::Key_Delete);
  view->click(at(4), shift);
  EXPECT_EQ(selected(), "1-5");
  view->key(Qt::Key_Delete);
  EXPECT_EQ(edits(), QStringList{"deleteAtIndices 1-4 none"});
}

TEST_F(HandOnTheText, NothingIsSelectedFromAWordThatAnArrivingEditHasTakenOutOfSight) {
  open();
  show("ann: " + QStringLiteral("some words ").repeated(2000) + "-far-7 away");
  view->click(at(3));
  transcript.selectGroup(GroupId{7});
  EXPECT_TRUE(view->waitFor([&] { return surface().contentY() > 0; }));
  letTimersRun(25);
  // The clicked word 3 is out of sight now. A range from there would hold thousands of words that
  // nobody sees, so Shift+click here selects nothing.
  view->click(editor->viewer()->mapToScene({200, 200}).toPoint(), shift);
  EXPECT_FALSE(selection().hasSelection());

  // Words that are selected already are still meant.
  show("ann: " + QStringLiteral("some words ").repeated(2000) + "-far-7 away");
  view->drag(at(3), at(4));
  letTimersRun(25);
  transcript.selectGroup(GroupId{7});
  EXPECT_TRUE(view->waitFor([&] { return surface().contentY() > 0; }));
  view->key(Qt::Key_Delete);
  EXPECT_EQ(edits(), QStringList("deleteAtIndices 3-4 none"));
}

TEST_F(HandOnTheText, TheMenuOfAPassageLeavesThePlayheadWhereItIs) {
  open();
  show("ann: one two three bob: four five");
  view->drag(at(1), at(3));
  transcript.seek(4);
  view->rightClick(at(2));
  ASSERT_TRUE(view->waitFor([&] { return view->find("selectionMenu"); }));
  // The right click falls on the selected words 1 to 3 and opens their menu. It must not take the
  // playhead along to word 2, as a click on a word would.
  EXPECT_EQ(transcript.stateIndex, 4);
}

TEST_F(HandOnTheText, TheMovingEndOfASelectionStaysInSight) {
  open();
  show("ann: " + QStringLiteral("some words ").repeated(2000));
  const int last = *surface().flow().firstWordBelow(surface().columnY(surface().height() - 60));
  view->click(at(last));
  for (int i = 0; i < 400; i++) view->key(Qt::Key_Right, shift);
  const int end = selection().selection().end - 1;
  // The first press takes the clicked word itself and the other 399 add one each, so the last word
  // is last + 399.
  EXPECT_EQ(end, last + 399);
  EXPECT_TRUE(view->waitFor([&] {
    return editor->viewer()->contains(editor->viewer()->mapFromScene(at(end))) && surface().contentY() > 0;
  }));
}

TEST_F(HandOnTheText, NothingIsEditedOutOfSight) {
  open();
  // The type is written out because it can't be deduced from nested braces.
  for (const auto& [key, modifiers] : std::initializer_list<std::pair<Qt::Key, Qt::KeyboardModifiers>>{
           {Qt::Key_Delete, {}}, {Qt::Key_X, control}, {Qt::Key_Return, {}}, {Qt::Key_I, control | shift}}) {
    SCOPED_TRACE(key);
    show("ann: " + QStringLiteral("some words ").repeated(2000));
    view->click(at(20));
    // Thirty notches of the wheel, enough to take word 20 out of sight, which the next line makes
    // sure of.
    view->wheel("transcriptText", {0, -3600});
    ASSERT_GT(surface().contentY(), 300);
    // The word that the key is about has been scrolled away. The key has to bring it back into
    // sight, where one can see what happens to it.
    view->key(key, modifiers);
    EXPECT_TRUE(
        view->waitFor([&] { return editor->viewer()->contains(editor->viewer()->mapFromScene(at(20))); }));
    view->wheel("transcriptText", {0, 120});  // Nothing moves on its own any more.
  }
}

TEST_F(HandOnTheText, WhatIsTypedCanBeSeen) {
  open();
  show("ann: " + QStringLiteral("some words ").repeated(2000));
  view->doubleClick(at(20));
  view->wheel("transcriptText", {0, -3600});
  view->type("x");
  ASSERT_TRUE(view->waitFor([&] { return view->find("correctionInput"); }));
  // The word was double-clicked and then scrolled away. The first letter opens its correction
  // there, and the text has to go back to it before more is typed.
  EXPECT_TRUE(view->waitFor([&] {
    return editor->viewer()->contains(editor->viewer()->mapFromScene(view->middle("correctionInput")));
  }));
  view->type("y");
  EXPECT_EQ(surface().correction()->text(), "xy");
}

TEST_F(HandOnTheText, EachBackspaceTakesTheNextWordAlsoWhileChangesAreShown) {
  compositions.active = "1";
  open();
  show("ann: one two three four five");
  transcript.original = transcript.shown;
  view->click("viewChanges");
  ASSERT_TRUE(view->waitFor([&] { return transcript.log.calls.contains("getOriginalTranscript"); }));
  letTimersRun();
  view->click(at(4));
  // Word 4 is merely clicked, so each Backspace takes the word before it: "four", "three", then
  // "two". The clicked "five" and the first word stay.
  for (int words = 4; words > 1; words--) {
    view->key(Qt::Key_Backspace);
    ASSERT_TRUE(view->waitFor([&] { return transcript.units.size() == words; })) << words;
    // The surface takes up the new version later than the transcript has it. The next press waits
    // for both, since it goes by the words that the surface has.
    ASSERT_TRUE(view->waitFor([&] { return int(surface().transcript().snapshot().size()) == words; }));
  }
  EXPECT_EQ(transcript.text(), "ann: one five");
}

TEST_F(HandOnTheText, ACorrectionKeepsTheKeysWhileOneListens) {
  open();
  show("ann: one two three");
  view->doubleClick(at(1));
  view->type("T");
  ASSERT_TRUE(view->waitFor([&] { return view->find("correctionInput"); }));
  ASSERT_TRUE(view->waitFor([&] { return view->item("correctionInput")->hasActiveFocus(); }));
  view->click("timeline");
  letTimersRun();
  // The click on the timeline was for listening. It mustn't take the keyboard from the correction,
  // so these letters still go into it.
  view->type("wo");
  EXPECT_EQ(surface().correction()->text(), "Two");
  // Also while another window is in front.
  view->interrupt();
  view->type("s");
  EXPECT_EQ(surface().correction()->text(), "Twos");
  // Another text takes them, and ends it.
  view->click("openSearch");
  EXPECT_TRUE(view->waitFor([&] { return !surface().correction()->isOpen(); }));
}

TEST_F(HandOnTheText, TabLeadsFromACorrectionToItsButtonsAndBack) {
  open();
  show("ann: one two three");
  const auto begin = [&] {
    view->doubleClick(at(1));
    view->type("tree");
    EXPECT_TRUE(view->waitFor([&] { return view->find("correctionInput"); }));
  };
  const auto goTo = [&](const char* stop, Qt::KeyboardModifiers back = {}) {
    // Presses Tab until the item has the focus, six times at the most, so that one which can't be
    // reached fails instead of looping for ever. With Shift it goes the other way round.
    for (int i = 0; i < 6 && !view->item(stop)->hasActiveFocus(); i++) view->key(Qt::Key_Tab, back);
    EXPECT_TRUE(view->item(stop)->hasActiveFocus()) << stop;
  };
  begin();
  goTo("regenerateAudio");
  // Switches on that the words are spoken anew. That is the "true" at the end of the edit below.
  view->key(Qt::Key_Space);
  goTo("correctionInput");
  view->type("s");
  goTo("submitCorrection", shift);
  view->key(Qt::Key_Return);
  EXPECT_EQ(edits(), QStringList("replaceAtIndices 1-1 trees true"));

  show("ann: one two three");
  begin();
  goTo("submitAll");
  // Escape works from a button as well as from the text field, and the surface gets the focus
  // back, so that keys mean words again.
  view->key(Qt::Key_Escape);
  EXPECT_TRUE(view->waitFor([&] { return !surface().correction()->isOpen() && surface().hasActiveFocus(); }));
}

TEST_F(HandOnTheText, WhatOneTypesStaysWhenItsWordIsEditedMeanwhile) {
  open();
  const struct {
    const char* what;
    QString arrived;
  } cases[] = {{"it is struck out", "ann: one two -three-7"},
               {"another is proposed in its place", "ann: one two -three-7 +tree+7"},
               {"it is gone", "ann: one two"}};
  for (const auto& [what, arrived] : cases)
    for (const Qt::Key end : {Qt::Key_Return, Qt::Key_Escape}) {
      SCOPED_TRACE(what);
      show("ann: one two three");
      OrvoToast::reset();
      view->doubleClick(at(2));
      view->type("bra");
      ASSERT_TRUE(view->waitFor([&] { return view->find("correctionInput"); }));
      transcript.units = unitsOf(arrived);
      // The arriving version changes the very word that is being corrected. It is held back as
      // long as the correction is open, also when the hand rests and its edit is selected.
      transcript.publish(makeTranscript(transcript.units), {}, true);
      transcript.selectGroup(GroupId{7});
      rest();
      letTimersRun();
      view->type("vo");
      EXPECT_EQ(surface().correction()->text(), "bravo");
      EXPECT_TRUE(surface().correction()->isOpen());
      // Then it is seen, and who wanted the correction is told.
      view->key(end);
      // However the correction ends, the arrived version is shown and its text stands: "bravo" is
      // not put in. With Enter a notice says that the correction has failed, while after Escape
      // there is nothing to tell.
      EXPECT_TRUE(view->waitFor([&] { return surface().transcript().snapshot().isSame(transcript.shown); }));
      EXPECT_EQ(transcript.text(), shownText(transcriptOf(arrived)));
      const auto& notices = OrvoToast::instance().rows();
      EXPECT_EQ(notices.empty() ? QString() : notices.front().title,
                end == Qt::Key_Return ? "Correction failed" : "");
    }
  OrvoToast::reset();

  // An edit of other words needn't wait.
  show("ann: one two three");
  view->doubleClick(at(2));
  view->type("bra");
  ASSERT_TRUE(view->waitFor([&] { return view->find("correctionInput"); }));
  rest();
  arrive(9000);
  EXPECT_TRUE(isShown(9000));
  // The arrived word stands before the corrected one, so the correction goes along from 2 to 3
  // without being closed.
  EXPECT_EQ(surface().correction()->words(), (WordRange{3, 4}));
}

TEST_F(HandOnTheText, AnImportedSoundLandsOnTheTextOrAboveItsBeginning) {
  transcript.pendingImport = false;
  open();
  show("ann: one two three");
  ImportDrag& drag = *editor->viewer()->imports();
  drag.start();
  drag.move(at(1));
  drag.move(view->middle("timeline"));
  // Dropped on the timeline, outside the text, the sound goes nowhere, although it was over a word
  // on its way.
  drag.drop();
  drag.start();
  drag.move(at(1));
  drag.cancel();
  // After a cancel there is nothing left to drop. This one must not use the place that was
  // remembered last.
  drag.drop();
  EXPECT_EQ(edits(), QStringList());
  const auto dropAt = [&](QPoint place) {
    transcript.log.calls.clear();
    drag.start();
    drag.move(at(1));
    drag.move(place);
    drag.drop();
    return edits();
  };
  const QStringList first("insertStagedAudioAtPosition 0");
  EXPECT_EQ(dropAt(at(1)).size(), 1);
  const int top = editor->viewer()->mapToScene({0, 0}).toPoint().y();
  // Just below the upper edge, just above it and twenty pixels above it: each place means the
  // beginning of the text, position 0.
  for (const int y : {top + 2, top - 2, top - 20}) EXPECT_EQ(dropAt({at(1).x(), y}), first) << y;
  show("ann: " + QStringLiteral("some words ").repeated(2000));
  surface().scrollTo(300, TranscriptSurface::ScrolledBy::User);
  // Scrolled down, the text doesn't begin at the upper edge any more, so a drop above it has no
  // place to go to.
  EXPECT_EQ(dropAt({at(60).x(), top - 2}), QStringList());

  // Where the paragraph beside the hand begins out of sight, the mark stays at the edge.
  drag.start();
  drag.move(at(60));
  drag.move(QPointF(beside(60)));
  EXPECT_GE(drag.mark().bottom(), 0);
  EXPECT_LT(drag.mark().top(), 10);
  drag.cancel();
}

TEST_F(HandOnTheText, AHandThatLeavesTheEdgeTakesTheTextNowhere) {
  open();
  QQmlComponent page(view->window().engine());
  // A simple chip takes the part of the imported sound. It hands picking up, moving and putting
  // down on to the same object that the other tests call directly.
  page.setData(R"(import QtQuick
                  import Orvo.Kit
                  import Orvo.EditorModel
                  QtObject {
                    id: page
                    property var imports
                    property Component chip: Item {
                      id: chip
                      required property transcriptSegment segment
                      objectName: "chip"
                      height: 48
                      CarryHandler {
                        onPickedUp: page.imports.start(chip.segment.index)
                        onMoved: at => page.imports.move(at)
                        onPutDown: page.imports.drop()
                      }
                    }
                  })",
               {});
  const std::unique_ptr<QObject> made(page.create());
  ASSERT_TRUE(made) << page.errorString().toStdString();
  made->setProperty("imports", QVariant::fromValue(editor->viewer()->imports()));
  editor->setProperty("importChip", made->property("chip"));
  const QString text = "ann: " + QStringLiteral("some words ").repeated(2000);
  // Moves in eight steps and lets the timers run after each, so that the hand takes about 770 ms.
  // A scroll that starts at the edge has time to do so.
  const auto pull = [&](QPoint from, QPoint way) {
    view->press(from);
    for (int i = 1; i <= 8; i++) {
      view->hover(from + way * i / 8);
      letTimersRun();
    }
  };

  // Imported sound comes to stand at the lower edge, and is lifted there.
  for (const QPoint way : {QPoint(0, -120), QPoint(160, -60), QPoint(160, 4)}) {
    SCOPED_TRACE(testing::Message() << way.x() << " " << way.y());
    show(text);
    const int low = *surface().flow().firstWordBelow(surface().columnY(surface().height() - 130));
    transcript.units.insert(low, {.id = 90'000, .isImported = true, .importFilename = "jingle"});
    transcript.publish(makeTranscript(transcript.units));
    ASSERT_TRUE(view->waitFor([&] { return view->find("chip"); }));
    view->window().grabWindow();
    pull(view->middle("chip"), way);
    EXPECT_TRUE(editor->viewer()->imports()->isActive());
    EXPECT_EQ(surface().contentY(), 0);
    view->release(view->middle("chip") + way);
  }
  show(text);

  // A selection that goes up from there, slowly.
  show("ann: " + QStringLiteral("some words ").repeated(60) +
       "bob: " + QStringLiteral("some words ").repeated(2000));
  // The first 120 words are ann's. From here, in bob's paragraph, the drag goes up to word 110,
  // which is ann's.
  const int low = *surface().flow().firstWordBelow(surface().columnY(surface().height() - 60));
  ASSERT_GT(low, 120);
  pull(at(low), at(110) - at(low));
  letTimersRun(50);
  EXPECT_EQ(surface().contentY(), 0);
  // It comes back, and stays.
  view->hover(at(low) + QPoint(0, 20));
  EXPECT_TRUE(view->waitFor([&] { return surface().contentY() > 0; }));
  view->release(at(low));
}

TEST_F(HandOnTheText, APassageIsRestoredByItsWords) {
  open();
  show("ann: one two 0.5s three four");
  transcript.original = transcript.shown;
  view->drag(at(1), at(3));
  view->key(Qt::Key_Delete);
  ASSERT_TRUE(view->waitFor([&] { return transcript.text() == "ann: one four"; }));
  view->click("viewChanges");
  // Two units are left and the two words that were cut are shown with them. The pause between them
  // was cut, too, but isn't one of the four.
  ASSERT_TRUE(view->waitFor([&] { return surface().transcript().wordCount() == 4; }));
  view->rightClick(at(1));
  view->click("restoreEdit");
  EXPECT_TRUE(view->waitFor([&] { return edits().size() == 2; }));
  EXPECT_EQ(edits().last(), "restoreUnits 2 1 none") << "the engine knows the pause between them";
}

TEST_F(HandOnTheText, WhatWasTakenOutLeavesTheOthersTheirTimesAndParagraphs) {
  open();
  show("ann: one two | three four bob: five ann: six");
  transcript.original = transcript.shown;
  // The paragraph began with "three". When that is removed, "four" has to take over its beginning.
  transcript.units[3].startsParagraph = true;  // In place of the word before it, as the engine does it.
  // From the back, so that index 2 still means "three" after "five" has gone.
  transcript.units.remove(4);
  transcript.units.remove(2);
  transcript.publish(makeTranscript(transcript.units));
  view->click("viewChanges");
  ASSERT_TRUE(view->waitFor([&] { return surface().transcript().wordCount() == 6; }));
  // With the removed words shown again, both "three" and "four" are marked to begin the paragraph.
  // Only the first may: they share a line, below that of "two".
  EXPECT_EQ(at(2).y(), at(3).y());
  EXPECT_GT(at(2).y(), at(1).y());
  const ShownTranscript& shown = surface().transcript();
  EXPECT_EQ(shown.segments().back().start, shown.word(5).start);
}

TEST_F(HandOnTheText, AClickThatComesWithThePointerUnlinksNoSpeaker) {
  transcript.contacts = {{"ann", {"1", "Ann"}}};
  open();
  ASSERT_TRUE(view->waitFor([&] { return view->item("speaker0")->property("isLinked").toBool(); }));
  const QPointF name = view->item("speaker0")->mapToScene({12, 12});
  // Both reach the name before the next frame.
  for (const auto type : {QEvent::MouseMove, QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
    const auto button = type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton;
    QMouseEvent event(type, name, view->window().mapToGlobal(name), button,
                      type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton, {});
    QCoreApplication::sendEvent(&view->window(), &event);
  }
  EXPECT_EQ(timeline.log.calls.last(), "changeSpeaker ann 0.45");
}

TEST_F(HandOnTheText, WordByWordAScreenReaderSaysWhereTheCaretIs) {
  // Created before the editor is opened, so that the surface is already being read when the caret
  // first moves.
  const SpokenTexts screenReader;
  open();
  view->click(at(0));
  QAccessibleTextInterface& text = *QAccessible::queryAccessibleInterface(&surface())->textInterface();
  // It reads what the caret has passed.
  const auto read = [&](Qt::Key key) {
    const int before = text.cursorPosition();
    view->key(key, control);
    const int now = text.cursorPosition();
    return text.text(std::min(before, now), std::max(before, now)).trimmed();
  };
  view->key(Qt::Key_Right, control);
  EXPECT_EQ(read(Qt::Key_Right), "three");
  EXPECT_EQ(read(Qt::Key_Right), "four");
  view->key(Qt::Key_Left, control);
  EXPECT_EQ(read(Qt::Key_Left), "two");
  // Delete takes the word that was read last, "two", so what is heard and what is edited are the
  // same.
  view->key(Qt::Key_Delete);
  EXPECT_EQ(transcript.text(), "ann: one three bob: four five");
}

TEST_F(HandOnTheText, AKeyNamesWhoSpeaksAtTheCaret) {
  open();
  view->click(at(4));
  view->key(Qt::Key_K, control | shift);
  EXPECT_EQ(host.log.calls.last(), "nameSpeaker bob");
}

TEST_F(HandOnTheText, NoTopicsTitleIsWrittenThroughThePlayer) {
  transcript.show("ann: " + QStringLiteral("some words ").repeated(2000));
  open();
  transcript.units[0].topic = "The beginning";
  transcript.units[1500].topic = "What comes next, told at length";
  transcript.publish(makeTranscript(transcript.units));
  view->window().grabWindow();  // The text makes room for the titles.
  const double line = surface().offsetOf(surface().flow().lineTop(1500));
  // Leaves ten pixels of the line above the lower edge. Its title is then near the edge, where
  // part of it could stick out.
  surface().scrollTo(line - surface().height() + 10, TranscriptSurface::ScrolledBy::View);
  ASSERT_TRUE(view->waitFor([&] { return view->find("topicLabel1"); }));
  // What is seen of it, once all that cuts it off has done so.
  const QQuickItem* title = view->item("topicLabel1");
  QRectF seen = title->mapRectToScene(title->boundingRect());
  // Cuts the title's rectangle down by each item around it that clips. What is left is what one
  // can see, and it must end where the viewer ends.
  for (const QQuickItem* around = title->parentItem(); around; around = around->parentItem())
    if (around->clip()) seen &= around->mapRectToScene(around->boundingRect());
  const QQuickItem* viewer = editor->viewer();
  EXPECT_LE(seen.bottom(), viewer->mapRectToScene(viewer->boundingRect()).bottom());
}

TEST_F(HandOnTheText, TheNewLengthOfAPauseUnderReviewCanBeRead) {
  open();
  for (const char* text : {"ann: one -1s-7 +0.5s+7 two", "ann: one +0.5s+7 two"}) {
    SCOPED_TRACE(text);
    show(text);
    transcript.selectGroup(GroupId{7});
    ASSERT_TRUE(view->waitFor([&] { return view->find("applyEdit"); }));
    int lengths = 0;
    for (const PlacedLine& line :
         surface().colors().linesBetween(surface().flow(), 0, 500, Theme::instance().roles()))
      for (const SpanLook& span : line.look.spans) {
        // Spans without a label don't count. In the first text the struck pause has none, so both
        // texts come to one label, the new "0.5s".
        if (span.label.isEmpty()) continue;
        lengths++;
        EXPECT_EQ(span.label, "0.5s");
        // An ink that covers the label's place must have another color than the label, or the two
        // couldn't be told apart.
        for (const Ink& ink : line.look.inks)
          if (ink.start <= span.offset && span.offset < ink.end) EXPECT_NE(ink.color, span.color);
      }
    EXPECT_EQ(lengths, 1);
  }
}

TEST_F(HandOnTheText, ThePausesCounterStaysWithItsPauseAndLeavesOneThatIsBusyAlone) {
  open();
  show("ann: " + QStringLiteral("some words ").repeated(300) + "0.5s " +
       QStringLiteral("more words ").repeated(900));
  // 300 pairs of words come first, so the pause has the index 600.
  const int pause = 600;
  surface().scrollTo(surface().flow().lineTop(pause) - 300, TranscriptSurface::ScrolledBy::View);
  view->rightClick(at(pause));
  view->click("menu Adjust");
  ASSERT_TRUE(view->waitFor([&] { return view->find("silenceLength"); }));
  view->window().grabWindow();
  // The counter's distance from its pause is measured before and after scrolling by 100 pixels. It
  // may differ by two pixels at most.
  const int above = at(pause).y() - view->middle("silenceLength").y();
  surface().scrollTo(surface().contentY() + 100, TranscriptSurface::ScrolledBy::View);
  view->window().grabWindow();
  EXPECT_NEAR(at(pause).y() - view->middle("silenceLength").y(), above, 2);
  view->key(Qt::Key_Escape);
  ASSERT_TRUE(view->waitFor([&] { return !view->find("silenceLength"); }));

  view->rightClick(at(pause));
  // The pause becomes busy while its menu is already open. The entry can still be clicked, but it
  // must not open a counter.
  transcript.units[pause].isProcessing = true;
  transcript.publish(makeTranscript(transcript.units));
  view->click("menu Adjust");
  letTimersRun();
  EXPECT_FALSE(view->find("silenceLength"));
}

TEST_F(HandOnTheText, AGapInWhichSomebodySpeaksIsNotCalledSilence) {
  // The units are numbered from 1 here: the pause at index 1 is unit 2 and the one at index 5 is
  // unit 6. The pause at 3 isn't among them, so it is called silence.
  transcript.soundingPauses = {UnitId{2}, UnitId{6}};
  open();
  show("ann: one 3.8s two 1s three 2s four");
  for (const auto& [pause, name] : {std::pair(1, "3.8s without words"), std::pair(3, "1.0s silence")}) {
    view->hover(at(pause));
    EXPECT_TRUE(view->waitFor([&] {
      const QQuickItem* tooltip = view->find("tooltip");
      return tooltip && tooltip->isVisible() && tooltip->property("text") == name;
    })) << name;
  }

  const SpokenTexts screenReader;  // Names all that are in sight.
  EXPECT_EQ(surface().pauseName(5), "2.0s without words");
}

TEST_F(HandOnTheText, SpeakingAnewIsChosenForEachSegment) {
  open();
  show("ann: one two bob: three");
  // Opens the correction of a word and tells whether speaking anew is already chosen there. It
  // leaves the correction open, so leave() has to follow before the next one.
  const auto begin = [&](int word) {
    view->doubleClick(at(word));
    view->key(Qt::Key_E, control);
    EXPECT_TRUE(view->waitFor([&] { return view->find("regenerateAudio"); }));
    view->window().grabWindow();
    return surface().correction()->property("regenerateAudio").toBool();
  };
  const auto leave = [&] {
    view->key(Qt::Key_Escape);
    EXPECT_TRUE(view->waitFor([&] { return !view->find("regenerateAudio"); }));
  };
  EXPECT_FALSE(begin(0));
  view->click("regenerateAudio");
  leave();
  // Word 1 is in the same segment as word 0, where it was chosen. Word 2 is bob's and starts
  // without it.
  EXPECT_TRUE(begin(1));
  leave();
  EXPECT_FALSE(begin(2));
  leave();
  EXPECT_TRUE(begin(0)) << "what is chosen elsewhere changes nothing here";
  leave();

  // It goes along with its segment, also when that has lost its first word, and ends with it.
  const auto remove = [&](int word) {
    transcript.units.remove(word);
    transcript.publish(makeTranscript(transcript.units));
  };
  show("ann: one bob: two three ann: four");
  EXPECT_FALSE(begin(1));
  view->click("regenerateAudio");
  leave();
  // First "two" goes, with which the segment began, then "one" before it. "three" is now word 0
  // and still has what was chosen for its segment.
  remove(1);
  remove(0);
  EXPECT_TRUE(begin(0));
  leave();
  // The last word of that segment goes. "four" comes to the same index, but it belongs to another
  // segment and doesn't inherit the choice.
  remove(0);
  EXPECT_FALSE(begin(0));
  leave();

  // Also behind words of others that come into it.
  show("ann: one two");
  EXPECT_FALSE(begin(0));
  view->click("regenerateAudio");
  leave();
  transcript.units.insert(1, {.id = 9, .text = "three", .speakerId = "bob"});
  transcript.publish(makeTranscript(transcript.units));
  for (const int word : {0, 1, 2}) {
    // The word of bob splits ann's segment in two. Both parts, words 0 and 2, keep the choice, and
    // his word 1 between them doesn't get it.
    EXPECT_EQ(begin(word), word != 1);
    leave();
  }
}

TEST_F(HandOnTheText, AMenuIsForTheWordsAboveWhichItOpened) {
  open();
  show("ann: one two | *three* *four* five");
  for (const char* entry : {"menu Delete", "selectionVolume"}) {
    view->rightClick(at(1));
    // The volume isn't among the entries that come up first, so its own entry is opened before it.
    if (!view->find(entry)) view->click("menu Volume");
    ASSERT_TRUE(view->waitFor([&] { return view->find(entry); }));
    view->key(Qt::Key_Right, shift);  // Into music, of which no part can be deleted.
    EXPECT_EQ(selected(), "1-3");
    // The menu was opened for word 1 alone. Once the selection has grown to "1-3" it would be
    // about other words than before, so it has to close.
    EXPECT_TRUE(view->waitFor([&] { return !view->find(entry); })) << entry;
    view->click(at(0));
  }
}

TEST_F(HandOnTheText, EnterAppliesNoEditThatIsOutOfSight) {
  open();
  show("ann: one -two-7 " + QStringLiteral("some words ").repeated(2000));
  view->click(at(1));
  ASSERT_TRUE(view->waitFor([&] { return view->find("applyEdit"); }));
  // Scrolling takes the struck word out of sight, and its popover goes with it. Enter must not
  // accept group 7 from there.
  view->wheel("transcriptText", {0, -3600});
  ASSERT_TRUE(view->waitFor([&] { return !view->find("applyEdit"); }));
  view->key(Qt::Key_Return);
  const int word = *surface().flow().firstWordBelow(surface().columnY(200)) + 3;
  view->click(at(word));
  view->key(Qt::Key_Return);
  EXPECT_EQ(edits(), QStringList());
  // With a word clicked in sight Enter works again and begins a paragraph there. That doesn't
  // appear in the log, so it is read from the unit itself.
  EXPECT_TRUE(transcript.units[word].startsParagraph);
}
