// What pointer, menus and handles do with words, without a window.
#include <gtest/gtest.h>

#include "testing/test_clock.h"
#include "ui_kit/views/editor/model/testing/fake_text_actions.h"
#include "ui_kit/views/editor/model/testing/words.h"
#include "ui_kit/views/selectable/inline_correction.h"
#include "ui_kit/views/selectable/open_edit.h"
#include "ui_kit/views/selectable/pause_drag.h"
#include "ui_kit/views/selectable/selection_menus.h"
#include "ui_kit/views/selectable/text_hand.h"
#include "ui_kit/views/selectable/trim_drag.h"

namespace {

// Joins the flow, selection and controllers to one FakeTextActions, whose log the tests read.
// Members are initialized in the order of their declaration, so those that take others have to
// stay below them. A test calls show() first, for the transcript and the actions.
struct Selecting : testing::Test {
  TestClock clock;
  FakeTextActions actions;
  TranscriptFlow flow{TranscriptFlow::Style{}};
  MultiSegmentSelectionController selection;
  TrimDrag trim{flow};
  PauseDrag pause;
  TextHand hand{flow, selection, trim, pause, clock};
  InlineCorrection correction{clock};
  SelectionMenus menus{selection};

  void show(const QString& text) {
    const ShownTranscript transcript = transcriptOf(text);
    selection.setTranscript(transcript, flow.setTranscript(transcript));
    menus.setTranscript(transcript);
    hand.setActions(&actions);
    menus.setActions(&actions);
    correction.setActions(&actions);
    trim.setActions(&actions);
  }
  QPointF at(int word) { return flow.wordRect(word).center(); }
  // The press carries the clock's time, so a test separates clicks by advancing the clock between
  // them.
  void click(int word, Qt::KeyboardModifiers modifiers = {}) {
    hand.press(at(word), modifiers, Milliseconds(clock.elapsed()));
    hand.release();
  }
  // Puts disabled entries in parentheses, so that one string shows both order and state.
  QString labels(const std::vector<SelectionMenus::Entry>& entries) {
    QStringList labels;
    for (const auto& entry : entries) labels << (entry.enabled ? entry.label : u'(' + entry.label + u')');
    return labels.join(u' ');
  }
};

}  // namespace

// Ranges leave out their end: {3, 5} is words 3 and 4. The bar starts another paragraph of the
// first speaker, which holds words 2 to 4.
TEST_F(Selecting, ClicksGoToAWordSelectItOrItsParagraph) {
  show("a: one two | three four five b: six");
  click(3);
  EXPECT_EQ(actions.log.take(), QStringList{"wordTapped 3"});
  EXPECT_FALSE(selection.hasSelection());
  click(4, Qt::ShiftModifier);
  EXPECT_EQ(selection.selection(), (WordRange{3, 5}));
  click(5, Qt::ShiftModifier);
  EXPECT_EQ(selection.selection(), (WordRange{3, 6}));
  EXPECT_TRUE(selection.isCrossSegment());

  clock.advance(Milliseconds(301));
  // Clicks exactly 300 ms apart still belong together: the first clears the selection, the second
  // takes word 3, the third its paragraph, and the fourth keeps that. At 301 ms the count begins
  // again.
  for (const WordRange& selected : {WordRange{}, {3, 4}, {2, 5}, {2, 5}}) {
    click(3);
    EXPECT_EQ(selection.selection(), selected);
    clock.advance(Milliseconds(300));
  }
  clock.advance(Milliseconds(1));
  click(3);
  EXPECT_FALSE(selection.hasSelection());
}

// Clicks are paired by the times given to press(), not by when they are handled. 1000 and 1100
// select the word, though the clock went on by 900 between them; 1900 is a single click, though
// the clock stood still.
TEST_F(Selecting, ABusyProgramCountsClicksAsTheyWerePressed) {
  show("one two three");
  const auto clickAt = [&](Milliseconds time) {
    hand.press(at(1), {}, time);
    hand.release();
  };
  clickAt(Milliseconds(1000));
  clock.advance(Milliseconds(900));
  clickAt(Milliseconds(1100));
  EXPECT_EQ(selection.selection(), (WordRange{1, 2}));
  clickAt(Milliseconds(1900));
  EXPECT_FALSE(selection.hasSelection());
}

TEST_F(Selecting, ADragSelectsFromItsFirstWordAcrossSegments) {
  show("a: one two b: three four");
  int settled = 0;
  QObject::connect(&selection, &MultiSegmentSelectionController::selectionChanged, [&] { ++settled; });
  const auto moveTo = [&](QPointF point) { hand.move(point, point - at(1)); };
  hand.press(at(1), {}, {});
  moveTo(at(1) + QPointF(7, 0));
  EXPECT_FALSE(selection.hasSelection());
  moveTo(at(0));
  EXPECT_EQ(selection.selection(), (WordRange{0, 2}));
  hand.move(at(0), {0, -50});
  EXPECT_EQ(hand.scrollStep(1, 800), 0);  // Two words at the edge are two words.
  EXPECT_EQ(hand.scrollStep(-1, 800), -12);
  moveTo(at(3));
  EXPECT_EQ(selection.selection(), (WordRange{1, 4}));
  // Near an edge the first question gets 0, and only after the pointer has rested for 500 ms can
  // it get a step, so each position is asked for twice.
  const auto heldAt = [&](double y, double height) {
    EXPECT_EQ(hand.scrollStep(y, height), 0);  // It may have arrived.
    clock.advance(Milliseconds(500));
    return hand.scrollStep(y, height);
  };
  EXPECT_EQ(heldAt(75, 800), 0);  // It comes from there.
  // 75 pixels from the lower edge give half the step that a pointer beyond it gets: 6 against 12.
  EXPECT_EQ(heldAt(725, 800), 6);
  EXPECT_EQ(hand.scrollStep(900, 800), 12);
  EXPECT_EQ(heldAt(400, 800), 0);
  EXPECT_EQ(heldAt(235, 370), 0);
  moveTo(at(0));
  EXPECT_EQ(selection.selection(), (WordRange{0, 2}));
  // selection() has followed the drag, but selectionChanged waits for the release and comes once.
  EXPECT_EQ(settled, 0);
  hand.release();
  EXPECT_EQ(settled, 1);
}

// A click on the edited word selects its group and asks to open it, and a secondary press asks
// again, hence the same edit twice. On the word with music, the press asks for musicRequested
// instead.
TEST_F(Selecting, AnEditIsOpenedAndMusicIsExplained) {
  show("one -two- *three* four");
  std::vector<EditId> edits;
  int music = 0;
  QObject::connect(&hand, &TextHand::editRequested, [&](EditId edit) { edits.push_back(edit); });
  QObject::connect(&hand, &TextHand::musicRequested, [&] { ++music; });
  click(1);
  EXPECT_EQ(actions.log.take(), QStringList{"selectGroup 1"});
  hand.secondaryPress(at(1));
  EXPECT_EQ(edits, (std::vector<EditId>{GroupId{1}, GroupId{1}}));
  hand.secondaryPress(at(2));
  EXPECT_EQ(music, 1);
  EXPECT_FALSE(selection.hasSelection());
}

TEST_F(Selecting, TheSelectionStaysWithItsWords) {
  show("one two three four");
  selection.select({2, 3});
  show("zero one two three four");  // Other units: the selected word is another one.
  EXPECT_FALSE(selection.hasSelection());
  const auto units = unitsOf("one two three four five");
  // Cuts one list of records, so the words that stay keep their units and can be found at other
  // indexes.
  const auto showUnits = [&](QList<TranscriptUnitRecord> shown) {
    const ShownTranscript transcript(makeTranscript(shown));
    selection.setTranscript(transcript, flow.setTranscript(transcript));
  };
  showUnits(units);
  selection.select({2, 4});
  showUnits(units.mid(1));
  EXPECT_EQ(selection.selection(), (WordRange{1, 3}));
  // "three" is gone while "four" is left: losing one selected word ends the selection.
  showUnits(units.mid(3));
  EXPECT_FALSE(selection.hasSelection());
}

// An entry looks up the selection when it runs. "three" is word 2 when the menu is made and word 1
// once "one" is gone, so Cut has to send 1-2 rather than 2-3.
TEST_F(Selecting, AnOpenMenuEditsTheWordsThatAreSelectedThen) {
  show("one two three");
  selection.select({2, 3});
  const auto open = menus.entries().more;
  const ShownTranscript shorter(makeTranscript(unitsOf("one two three").mid(1)));
  selection.setTranscript(shorter, flow.setTranscript(shorter));
  std::ranges::find(open, "Cut", &SelectionMenus::Entry::label)->run();
  EXPECT_EQ(actions.log.take(), QStringList{"cutWords 1-2"});
}

TEST_F(Selecting, TheMenuOffersWhatTheSelectedWordsAllow) {
  // Adjust is there for one word, a pause or the edit, but not for two plain words. A selection
  // made by selectAll, as in the last two rows, has all its entries in the toolbar and none in the
  // second menu.
  const struct {
    const char* what;
    WordRange words;
    bool isCross;
    QString toolbar, more;
  } cases[] = {
      {"a word",
       {0, 1},
       false,
       "Correct Delete Volume Adjust",
       "Copy Paste Cut Insert silence Change speaker Export Selection Reset"},
      {"two words",
       {0, 2},
       false,
       "Correct Delete Volume",
       "Copy Paste Cut Insert silence Change speaker Export Selection Reset"},
      {"a pause", {2, 3}, false, "Delete Adjust", ""},
      {"an edit",
       {3, 5},
       false,
       "Correct Delete Volume Adjust Discard",
       "Copy Paste Cut Insert silence Change speaker Export Selection Reset"},
      {"two edits across segments",
       {3, 8},
       true,
       "Reset Copy Paste (Correct) Delete Discard All Volume Export selection",
       ""},
      {"one segment, dragged as a whole",
       {0, 2},
       true,
       "Reset Copy Paste Correct Delete Volume Export selection",
       ""},
  };
  show("a: one two 1s -um-2 three b: +well+3 four five");
  menus.setProperty("offersVolume", true);
  actions.clipboardText = true;
  for (const auto& [what, words, isCross, toolbar, more] : cases) {
    SCOPED_TRACE(what);
    isCross ? void(selection.selectAll(words, words)) : selection.select(words);
    EXPECT_EQ(labels(menus.entries().toolbar), toolbar);
    EXPECT_EQ(labels(menus.entries().more), more);
  }
}

// runMenuAction() tells whether the entry could run: two words have no timing to adjust. Exporting
// keeps the selection, resetting ends it.
TEST_F(Selecting, KeysRunTheSameEntries) {
  show("one two 1s *three* *four*");
  selection.select({0, 2});
  EXPECT_FALSE(menus.runMenuAction(TranscriptMenuAction::AdjustTiming));
  EXPECT_TRUE(menus.runMenuAction(TranscriptMenuAction::ExportSelection));
  EXPECT_TRUE(selection.hasSelection());
  EXPECT_TRUE(menus.runMenuAction(TranscriptMenuAction::Reset));
  EXPECT_FALSE(selection.hasSelection());
  EXPECT_EQ(actions.log.take(), (QStringList{"exportClip 0-2", "reset 0-2"}));
  // Also on words that keys have selected.
  selection.selectAll({0, 1}, {0, 1});
  EXPECT_TRUE(menus.runMenuAction(TranscriptMenuAction::AdjustTiming));
  EXPECT_EQ(actions.log.take(), QStringList{"fixWordTiming 0-1"});
  selection.select({0, 1});
  actions.resettable = false;
  EXPECT_FALSE(menus.runMenuAction(TranscriptMenuAction::Reset));

  int cut = -1;
  QObject::connect(&menus, &SelectionMenus::musicCut, [&](int word) { cut = word; });
  // Words 3 and 4 are music, and this range ends between them. open() then shows no menu and names
  // the cut word instead.
  selection.select({0, 4});
  menus.open();
  EXPECT_EQ(cut, 3);  // The music belongs to this word's paragraph.
  EXPECT_FALSE(menus.isShown());
}

TEST_F(Selecting, WhateverEditsTheMarkedWordsEndsSelectionAndCaret) {
  const auto units = unitsOf("one two three four five");
  const auto without = [&](int word) {
    auto left = units;
    left.remove(word);
    const ShownTranscript transcript(makeTranscript(left));
    selection.setTranscript(transcript, flow.setTranscript(transcript));
  };
  // The drag leaves words 2 and 3 selected, with word 2 as anchor. Removing word 0 moves both down
  // by one, removing word 4 changes nothing, and removing 2 or 3 ends both, even where the
  // anchor's own word is left.
  const struct {
    int removed;
    WordRange selection;
    std::optional<WordRange> anchor;
  } cases[] = {{0, {1, 3}, WordRange{1, 2}}, {4, {2, 4}, WordRange{2, 3}}, {2, {}, {}}, {3, {}, {}}};
  for (const auto& [removed, left, anchor] : cases) {
    SCOPED_TRACE(removed);
    show("one two three four five");
    selection.notifyDragStart({2, 3});
    selection.notifyDragUpdate({3, 4});
    without(removed);
    EXPECT_EQ(selection.selection(), left);
    EXPECT_EQ(selection.anchor(), anchor);
  }
}

TEST_F(Selecting, ACorrectionIsCheckedBeforeItIsSent) {
  show("so we go home");
  actions.occurrences = 4;
  EXPECT_TRUE(correction.begin(flow.transcript(), {0, 4}));  // Handled: too many words, and it says so.
  EXPECT_FALSE(correction.isOpen());
  EXPECT_TRUE(correction.begin(flow.transcript(), {1, 3}));
  EXPECT_EQ(correction.text(), "we go");
  for (const auto& [text, canSubmit] : {std::pair("we go ", false), {"", false}, {"I go", true}}) {
    correction.setText(text);
    EXPECT_EQ(correction.canSubmit(), canSubmit) << text;
  }
  EXPECT_EQ(correction.property("allTooltip"), "4 occurrences");
  correction.setProperty("regenerateAudio", true);
  EXPECT_EQ(actions.log.take().last(), "expectSpeech 1-3");
  EXPECT_FALSE(correction.property("canSubmitAll").toBool());
  correction.submit();
  EXPECT_FALSE(correction.isOpen());
  EXPECT_EQ(actions.log.take().last(), "correct 1-3 I go true");

  CorrectionValidator validator;
  int position = 0;
  QString three = "a b c", four = "a b c d";
  EXPECT_EQ(validator.validate(three, position), QValidator::Acceptable);
  EXPECT_EQ(validator.validate(four, position), QValidator::Invalid);
}

// The words corrected are "Cat,". "boat" takes over the capital and the comma, and "Boat!" brings
// a mark of its own. "cat," and "Cat" are still the same word, so they are sent as typed.
TEST_F(Selecting, ACorrectionKeepsTheMarksAroundItsWordsUnlessItIsAboutThem) {
  show("At sea. Cat, dog");
  for (const auto& [typed, corrected] :
       {std::pair("boat", "Boat,"), {"Boat!", "Boat!"}, {"cat,", "cat,"}, {"Cat", "Cat"}}) {
    correction.begin(flow.transcript(), {2, 3});
    correction.setText(typed);
    correction.submit();
    EXPECT_EQ(actions.log.take().last(), QStringLiteral("correct 2-3 %1 false").arg(corrected));
  }
}

TEST_F(Selecting, AHandleMovesTheEndOfADeletionFromWordToWord) {
  show("one two -three- -four- 1s five +six+2");
  // Edit 1 deletes words 2 and 3 and may reach from 0 to 5. These ranges leave out their end, but
  // the trim entries in the log name the last word: 2-5 there is {2, 6}.
  actions.trims[{1}] = {{1}, {2, 4}, {0, 6}};
  trim.hover(GroupId{1});
  EXPECT_EQ(trim.handleAt(at(2) - QPointF(flow.wordRect(2).width() / 2, 0)), TrimDrag::Edge::Start);
  trim.begin(TrimDrag::Edge::End);
  trim.move(at(6));  // Another edit's word: the limit counts.
  trim.move(at(4));  // Never on a pause.
  // The end can't pass the start: aimed at word 0, it stops at word 2.
  trim.move(at(0));  // One word stays deleted.
  trim.end();
  EXPECT_EQ(actions.log.take(),
            (QStringList{"trimMoved 1 2-5", "trimMoved 1 2-3", "trimMoved 1 2-2", "trimEnded 1 2-2"}));
  trim.hover(GroupId{1});
  trim.begin(TrimDrag::Edge::Start);
  trim.move(at(0));
  trim.cancel();
  EXPECT_EQ(actions.log.take(), (QStringList{"trimMoved 1 0-3", "trimCancelled 1"}));
}

TEST_F(Selecting, BesideTheTextAHandleGoesOnInTheNextParagraph) {
  show("a: one -two- three 1s b: four five");
  actions.trims[{1}] = {{1}, {1, 2}, {0, 6}};
  trim.hover(GroupId{1});
  trim.begin(TrimDrag::Edge::End);
  // Beside the end of the line the handle takes the last word there, 2, and leaves out the pause
  // behind it.
  trim.move({flow.width() + 10, at(1).y()});
  // Further out on the same line, it goes on over the pause to word 4, the first of the next
  // paragraph.
  trim.move({flow.width() + 20, at(1).y()});
  trim.cancel();
  trim.hover(GroupId{1});
  trim.begin(TrimDrag::Edge::Start);
  trim.move({-20, at(0).y()});  // There is nothing before.
  trim.end();
  EXPECT_EQ(actions.log.take(), (QStringList{"trimMoved 1 1-2", "trimMoved 1 1-4", "trimCancelled 1",
                                             "trimMoved 1 0-1", "trimEnded 1 0-1"}));
}

TEST(PauseDrag, ShowsTheNewLengthUntilTheEditHasCome) {
  FakeTextActions actions;
  PauseDrag drag;
  drag.setActions(&actions);
  const auto pause = [](int ms) { return TranscriptWord{.unitId = {9}, .silence = Milliseconds(ms)}; };
  // A pixel is worth 20 ms, so 40 pixels turn 1000 into 1800. The result stays between 0 and 5000,
  // but a pause that is longer already may keep its length: 7000 can shrink to 6800, not grow. A
  // change of only 40 ms isn't sent.
  const struct {
    int length;
    double distance;
    int shown;
    bool isSent;
  } cases[] = {{1000, 40, 1800, true}, {1000, 2, 1040, false}, {1000, 9999, 5000, true},
               {1000, -9999, 0, true}, {7000, 1, 7000, false}, {7000, -10, 6800, true}};
  for (const auto& [length, distance, shown, isSent] : cases) {
    drag.begin(3, pause(length));
    drag.move(distance);
    EXPECT_EQ(drag.length(), Milliseconds(shown));
    // Holds back the answer to the edit, to show that the new length stays until it comes.
    actions.log.hold.emplace();
    drag.end();
    EXPECT_EQ(drag.pause().has_value(), isSent);
    std::exchange(actions.log.hold, std::nullopt)->set();
    EXPECT_EQ(drag.pause(), std::nullopt);
    EXPECT_EQ(actions.log.take(),
              isSent ? QStringList{QString("resizeSilence 3 %1").arg(shown)} : QStringList());
  }
}

TEST(OpenEdit, PlaysOneTakeAtATimeAndStopsItAtItsEnd) {
  TestClock clock;
  FakeTextActions actions;
  // The selected take counts from 0 here, but from 1 in OpenEdit and in the log: 1 is take 2.
  actions.previews[{1}] = {.groupId = {1}, .count = 2, .selected = 1, .replacedWordCounts = {1, 2}};
  OpenEdit edit(clock);
  edit.setActions(&actions);
  edit.open(GroupId{1}, "new words");
  EXPECT_EQ(edit.property("selectedTake"), 2);
  EXPECT_EQ(edit.takeSubtitle(2), "2 original words replaced");

  actions.log.hold.emplace();
  edit.togglePlaying(1);
  // The copy can still answer take 1 later, while the emptied hold lets take 2 be answered at
  // once.
  const auto late = *std::exchange(actions.log.hold, std::nullopt);
  actions.takeRange = TimeRange{Seconds(1), Seconds(76)};
  edit.togglePlaying(2);
  late.set();  // The first take's answer is out of date.
  EXPECT_EQ(edit.property("playingTake"), 2);
  clock.advance(std::chrono::seconds(59));
  EXPECT_EQ(edit.property("playingTake"), 2);
  clock.advance(std::chrono::seconds(1));
  EXPECT_EQ(edit.property("playingTake"), 0);
  EXPECT_EQ(actions.log.take(), (QStringList{"playTake 1 1", "playTake 1 2", "endTakes 1"}));

  // Without a range there is nothing to play: the take is asked for, but playingTake stays 0.
  actions.takeRange.reset();
  edit.togglePlaying(1);
  EXPECT_EQ(edit.property("playingTake"), 0);
  edit.discard();
  EXPECT_FALSE(edit.isOpen());
  EXPECT_EQ(actions.log.take(), (QStringList{"playTake 1 1", "discardGroup 1"}));
}
