/*
 * Runs undo and redo, proposed edits, pause rules and compositions on a recording of ten words, w0
 * to w9. The fixture makes edits by erase() and proposals by propose(); the tests then call the
 * controllers of `editing` and compare their results with the text, the published history, the
 * notices and the analytics. Where edits are meant to overlap, the tasks are started first and
 * collected by resultOf() afterwards, in an order that may differ from that of starting.
 */
#include "app/state/editing/history/compositions.h"
#include "app/state/editing/history/pause_rules.h"
#include "app/state/editing/history/pending_edits.h"
#include "app/state/editing/history/undo_redo.h"
#include "app/state/editing/session/assistant_access.h"
#include "app/state/editing/sound/levels.h"
#include "app/state/editing/testing/ten_word_recording.h"
#include "app/state/editing/text/speakers.h"
#include "app/state/editing/text/text_edits.h"

namespace {

struct HistoryTest : TenWordRecording {
  // Goes by the word and not by an index, since a cut shifts the indices of the words after it.
  void erase(const QString& word) { resultOf(editing->text().deleteAtIndices(me(), {at(word)})); }
  /// Proposes to delete the word.
  quint64 propose(const QString& word) {
    // Asks the engine directly, past the controllers, so the refresh is needed to bring the
    // proposal into the state.
    const auto group = resultOf(session.engine(me()).deleteRange(at(word), at(word)));
    resultOf(session.refresh(me()));
    return group.value();
  }
  QStringList events() const {
    QStringList names;
    for (const auto& event : analytics.recentEvents()) names << event.name;
    return names;
  }
  const HistoryState& history() const { return state().history; }
};

// Undo and redo.

TEST_F(HistoryTest, UndoTakesStepsBackAndRedoMakesThemAgain) {
  // A recording that was just opened has nothing to take back.
  EXPECT_EQ(resultOf(editing->undoRedo().undoLastEdit(me())), EditResult::NothingToDo);
  erase("w1");
  erase("w2");
  EXPECT_EQ(resultOf(editing->undoRedo().undoLastEdit(me())), EditResult::Applied);
  EXPECT_EQ(history().lastUndoRedoEvent, UndoRedoEventType::Undo);
  EXPECT_EQ(text(), "w0 w2 w3 w4 w5 w6 w7 w8 w9");
  resultOf(editing->undoRedo().redoLastEdit(me()));
  // The cut of w2 was the one undone, so it is the one made again; w1 is missing throughout.
  EXPECT_EQ(text(), "w0 w3 w4 w5 w6 w7 w8 w9");
  // An update that has nothing to do with history is enough to drop the event, as it belongs to
  // the one state that came of the undo.
  session.update([](TranscriptEditState& next) { next.playback.isPlaying = true; });
  EXPECT_EQ(history().lastUndoRedoEvent, std::nullopt);
}

// Three edits of the user surround a cut by the assistant that isn't seen yet. Undo has to pass
// over that cut, although it is newer than the first two, until the words are shown.
TEST_F(HistoryTest, UndoTakesOnlyWhatOneHasDoneOrSeen) {
  const auto undo = [&] { return resultOf(editing->undoRedo().undoLastEdit(me())); };
  erase("w1");
  erase("w2");
  // From here on the user is taken to see this older transcript, so what the assistant does next
  // is unseen.
  editing->pendingEdits().olderWords().set(state().transcript);
  EditScope assistant = me();
  // The captured context is what sets this scope apart from the user's own.
  assistant.compositions = session.queue().captureContext();
  resultOf(editing->text().deleteAtIndices(assistant, {at("w5")}));
  resultOf(editing->levels().setSpeakerGain(me(), "aaaa", {-6}));  // Shows none of it.
  EXPECT_EQ(undo(), EditResult::Applied);
  // The first undo took the level back, not the cut of w5.
  EXPECT_EQ(resultOf(editing->levels().getSpeakerGain(me(), "aaaa")), Decibels{0});
  EXPECT_EQ(undo(), EditResult::Applied);
  EXPECT_EQ(undo(), EditResult::Applied);
  EXPECT_EQ(undo(), EditResult::NothingToDo);
  // w1 and w2 are back, w5 is still cut: with that step unseen there was nothing left to undo.
  EXPECT_EQ(text(), "w0 w1 w2 w3 w4 w6 w7 w8 w9");
  // Without older words the current ones count as seen, and the assistant's cut can be undone.
  editing->pendingEdits().olderWords().set({});
  EXPECT_EQ(undo(), EditResult::Applied);
  EXPECT_EQ(text(), "w0 w1 w2 w3 w4 w5 w6 w7 w8 w9");
}

TEST_F(HistoryTest, UndoTakesASpeakersNameBackInItsPlaceAmongTheSteps) {
  const auto undo = [&] { return resultOf(editing->undoRedo().undoLastEdit(me())); };
  QString speaker;
  const auto name = [&](const QString& name) {
    // The closure swaps the name with the one before, so a first call undoes and a second one
    // redoes. The shared pointer lets copies of the closure work on the same stored name.
    editing->speakers().named([&, other = std::make_shared<QString>(speaker)]() -> Task<> {
      std::swap(speaker, *other);
      co_return;
    });
    speaker = name;
  };
  erase("w1");
  name("Ann");
  name("Ben");
  erase("w2");
  // Four undos in the reverse order of asking: the cut of w2, Ben, Ann, and the cut of w1 last.
  for (const auto& [words, named] : {std::pair("w0 w2 w3 w4 w5 w6 w7 w8 w9", "Ben"),
                                     {"w0 w2 w3 w4 w5 w6 w7 w8 w9", "Ann"},
                                     {"w0 w2 w3 w4 w5 w6 w7 w8 w9", ""},
                                     {"w0 w1 w2 w3 w4 w5 w6 w7 w8 w9", ""}}) {
    EXPECT_EQ(undo(), EditResult::Applied);
    EXPECT_EQ(text(), words);
    EXPECT_EQ(speaker, named);
  }
  const auto redo = [&] { return resultOf(editing->undoRedo().redoLastEdit(me())); };
  // The same way forth: the cut of w1 first, then both names, then the cut of w2.
  for (const auto& [words, named] : {std::pair("w0 w2 w3 w4 w5 w6 w7 w8 w9", ""),
                                     {"w0 w2 w3 w4 w5 w6 w7 w8 w9", "Ann"},
                                     {"w0 w2 w3 w4 w5 w6 w7 w8 w9", "Ben"},
                                     {"w0 w3 w4 w5 w6 w7 w8 w9", "Ben"}}) {
    EXPECT_EQ(redo(), EditResult::Applied);
    EXPECT_EQ(text(), words);
    EXPECT_EQ(speaker, named);
  }
  // Takes back the cut of w2, and then a new name is given. If the cut was taken back at 10 and
  // the name asked for at 11, the name bars that cut from being redone, even after the name itself
  // was undone and redone.
  undo();
  name("Carl");
  undo();
  EXPECT_EQ(speaker, "Ben");
  EXPECT_EQ(redo(), EditResult::Applied);
  EXPECT_EQ(speaker, "Carl");
  EXPECT_EQ(redo(), EditResult::NothingToDo) << "that was before the name";
}

TEST_F(HistoryTest, NothingIsRedoneAfterAnEditHoweverSoonThatFollowsTheUndo) {
  erase("w1");
  // The undo is started but not awaited, so the cut is asked for while it may still be under way.
  // Collecting the cut first mustn't change the outcome.
  auto undoing = editing->undoRedo().undoLastEdit(me());
  auto cutting = editing->text().deleteAtIndices(me(), {at("w2")});
  resultOf(std::move(cutting));
  resultOf(std::move(undoing));
  // Asks both the controller and the published state, which have to agree that there is nothing to
  // redo.
  EXPECT_FALSE(editing->undoRedo().canRedo() || history().canRedo());
}

TEST_F(HistoryTest, UndoAndRedoStayInTheCompositionThatOneSees) {
  erase("w1");
  // The first edit of the original has made a composition of its own, and this is its id.
  const quint64 first = *history().currentCommitId;
  resultOf(editing->compositions().createCommit(me(), "Second"));
  erase("w2");
  // Leaves an undone cut behind in "Second", to be redone after a detour.
  resultOf(editing->undoRedo().undoLastEdit(me()));
  resultOf(editing->compositions().restoreCommit(me(), first));
  bool isNamed = true;
  // Is noted in the first composition. Its closure flips the flag, so a single undo there makes it
  // false.
  editing->speakers().named([&]() -> Task<> {
    isNamed = !isNamed;
    co_return;
  });
  const quint64 second = history().compositions.last().commitId;
  resultOf(editing->compositions().restoreCommit(me(), second));
  // The naming was asked for after this cut was undone, but in another composition, so it doesn't
  // bar the redo.
  EXPECT_EQ(resultOf(editing->undoRedo().redoLastEdit(me())), EditResult::Applied);
  EXPECT_EQ(text(), "w0 w3 w4 w5 w6 w7 w8 w9");
  EXPECT_EQ(resultOf(editing->undoRedo().undoLastEdit(me())), EditResult::Applied);
  EXPECT_EQ(text(), "w0 w2 w3 w4 w5 w6 w7 w8 w9");
  // The undo in "Second" took its own cut and left the naming of the first composition alone.
  EXPECT_TRUE(isNamed);
  resultOf(editing->compositions().restoreCommit(me(), first));
  EXPECT_EQ(resultOf(editing->undoRedo().undoLastEdit(me())), EditResult::Applied);
  EXPECT_FALSE(isNamed);
}

// Proposed edits.

TEST_F(HistoryTest, DecidingAGroupSelectsTheNextOneOrTheNewLast) {
  const quint64 a = propose("w1"), b = propose("w3"), c = propose("w5");
  EXPECT_EQ(resultOf(editing->pendingEdits().acceptGroup(me(), a)), EditResult::Applied);
  // After the first of three is accepted the next one, b, is selected.
  EXPECT_EQ(history().selectedGroupId, b);
  EXPECT_EQ(resultOf(editing->pendingEdits().discardGroup(me(), c)), EditResult::Applied);
  // c was the last, so the selection falls back to b, now the last one left.
  EXPECT_EQ(history().selectedGroupId, b);
  // A group that was already decided is no error, just nothing to do.
  EXPECT_EQ(resultOf(editing->pendingEdits().acceptGroup(me(), c)), EditResult::NothingToDo);
  resultOf(editing->pendingEdits().acceptGroup(me(), b));
  EXPECT_EQ(history().selectedGroupId, std::nullopt);
  EXPECT_FALSE(history().hasPendingEdits);
  // w1 and w3 were accepted and are gone; w5 was discarded and stays.
  EXPECT_EQ(text(), "w0 w2 w4 w5 w6 w7 w8 w9");
}

TEST_F(HistoryTest, DecidingAllCountsEachProposalAndItsUndo) {
  const quint64 spoken = propose("w1");
  propose("w3");
  // Makes the first proposal count as spoken, so that the two are reported under different names.
  editing->pendingEdits().noteSpokenGroup(spoken);
  analytics.start();
  EXPECT_EQ(resultOf(editing->pendingEdits().acceptPendingEdits(me())), EditResult::Applied);
  EXPECT_EQ(text(), "w0 w2 w4 w5 w6 w7 w8 w9");
  EXPECT_EQ(resultOf(editing->pendingEdits().acceptPendingEdits(me())), EditResult::NothingToDo);
  resultOf(editing->undoRedo().undoLastEdit(me()));
  // The filter goes by substring: "in" is found in inpainting_accepted but not in
  // ai_edit_accepted, which is counted separately below.
  EXPECT_EQ(events().filter("in").filter("accepted"), QStringList("inpainting_accepted"));
  EXPECT_EQ(events().count("ai_edit_accepted"), 1);
  // One undo takes both accepted proposals back, and each of them is counted.
  EXPECT_EQ(events().count("ai_edit_undone"), 2);
  resultOf(editing->pendingEdits().rejectPendingEdits(me()));
  // After the undo both are proposals again, so rejecting them leaves all ten words.
  EXPECT_EQ(text(), "w0 w1 w2 w3 w4 w5 w6 w7 w8 w9");
}

TEST_F(HistoryTest, AMovedDeletionIsOneStepAndStaysWhenItCantMove) {
  const quint64 group = propose("w1");
  const quint64 other = propose("w6");
  // Kept to show below that a move adds one step, although it changes two things: the old place
  // and the new one.
  const auto steps = history().undoList.size();
  EXPECT_EQ(resultOf(editing->pendingEdits().retargetPendingDelete(me(), group, UnitRange::at(at("w6")))),
            std::nullopt)
      << "that word belongs to another proposal";
  // The refused move has left the proposal where it was.
  EXPECT_TRUE(state().transcript[quint32(at("w1"))].isPendingDelete());

  const auto moved = resultOf(
      editing->pendingEdits().retargetPendingDelete(me(), group, UnitRange::through(at("w1"), at("w3"))));
  ASSERT_TRUE(moved);
  // The selection follows the proposal to the id that the move returns.
  EXPECT_EQ(history().selectedGroupId, moved);
  EXPECT_EQ(history().undoList.size(), steps + 1);
  EXPECT_TRUE(state().transcript[quint32(at("w3"))].isPendingDelete());
  resultOf(editing->undoRedo().undoLastEdit(me()));
  // A single undo restores the former place: w1 is proposed again and w3 no longer is.
  EXPECT_TRUE(state().transcript[quint32(at("w1"))].isPendingDelete());
  EXPECT_FALSE(state().transcript[quint32(at("w3"))].isPendingDelete());
  // The other proposal came through both the move and its undo in one piece.
  EXPECT_EQ(state().transcript.pendingRuns(other).size(), 1u);
}

TEST_F(HistoryTest, AProposalThatIsGoneWhenItsTurnComesTakesNothingElseAlong) {
  propose("w6");
  const quint64 group = propose("w1");
  // Takes back the newest proposal, that of w1. The move is asked for before this has ended, with
  // an id that is gone by its turn.
  auto undoing = editing->undoRedo().undoLastEdit(me());
  auto moving = editing->pendingEdits().retargetPendingDelete(me(), group, UnitRange::at(at("w6")));
  EXPECT_EQ(resultOf(std::move(moving)), std::nullopt);
  EXPECT_EQ(resultOf(std::move(undoing)), EditResult::Applied);
  // The move named w6 as its target, and the proposal there must survive it.
  EXPECT_TRUE(state().transcript[quint32(at("w6"))].isPendingDelete());
}

TEST_F(HistoryTest, GoingToAGroupLeadsInWithThreeWordsAndPlaybackKeepsItSelected) {
  const quint64 group = propose("w6");
  resultOf(editing->pendingEdits().navigateToGroupAtIndex(me(), 0, true));
  // Three words before w6 is w3.
  EXPECT_EQ(session.playhead().value().stateIndex, at("w3"));
  // Puts the playhead at the start of the word, as playback would, and gives the selection that is
  // left.
  const auto playedTo = [&](const QString& word) {
    session.playhead().set({state().transcript[quint32(at(word))].time().start, qint64(at(word)), false});
    return history().selectedGroupId;
  };
  session.update([](TranscriptEditState& next) { next.playback.isPlaying = true; });
  // w5 is still part of the lead-in, so the group stays selected; at w7 its word has been passed.
  EXPECT_EQ(playedTo("w5"), group);
  EXPECT_EQ(playedTo("w7"), std::nullopt);
}

TEST_F(HistoryTest, WhatTheAssistantProposesIsSelectedAlsoBeforeItIsSeen) {
  // The user is taken to see the older words still, so the proposal that follows isn't shown yet.
  editing->pendingEdits().olderWords().set(state().transcript);
  const auto group = resultOf(session.engine(me()).deleteRange(at("w1"), at("w1")));
  resultOf(editing->assistant().refreshAfterAssistantTool(me(), false));
  EXPECT_EQ(history().selectedGroupId, group);
}

TEST_F(HistoryTest, LongPausesAreShortenedAsTheRuleWasPreviewed) {
  // A pause of 100 ms is longer than 90 and is cut down to 50, which removes 50 ms.
  const PauseRule rule{.longerThanMs = 90, .targetDurationMs = 50};
  const auto preview = resultOf(editing->pauseRules().previewShortenPauses(me(), rule));
  ASSERT_TRUE(preview);
  EXPECT_GT(preview->pauseCount, 3);
  const Seconds before = state().transcript.duration();
  EXPECT_EQ(resultOf(editing->pauseRules().shortenPauses(me(), rule)), EditResult::Applied);
  // The transcript's duration is in seconds, hence the factor. One millisecond of difference is
  // allowed for rounding.
  EXPECT_NEAR((before - state().transcript.duration()).count() * 1000, double(preview->removedMs), 1);
  EXPECT_EQ(history().selectedGroupId, state().transcript.pendingRuns().front().groupId);
  // Without a target the preview gives nothing, while the edit itself fails and shows a notice.
  EXPECT_EQ(resultOf(editing->pauseRules().previewShortenPauses(me(), {.longerThanMs = 90})), std::nullopt)
      << "it doesn't say how short";
  EXPECT_EQ(resultOf(editing->pauseRules().shortenPauses(me(), {.longerThanMs = 90})), EditResult::Failed);
  EXPECT_EQ(notices(), QStringList{"Couldn't shorten pauses"});
}

// Compositions.

TEST_F(HistoryTest, TheLastOfSeveralChosenCompositionsWins) {
  erase("w1");
  const quint64 first = *history().currentCommitId;
  // The copied composition is the current one, so the copy takes its place and notes where it came
  // from. The last argument leaves out the toast.
  const quint64 second = *resultOf(editing->compositions().duplicateCommit(me(), first, "Second", false));
  EXPECT_EQ(history().currentCommitId, second);
  EXPECT_EQ(history().inheritMarkerFrom, first);
  EXPECT_TRUE(history().keepSourceMarker);
  // Makes the two differ: w2 is missing in the second alone, which tells them apart at the end.
  erase("w2");

  // None of the three is awaited before the next is chosen, so they compete for their turns.
  auto original = editing->compositions().restoreCommit(me(), 0);
  auto overtaken = editing->compositions().restoreCommit(me(), second);
  auto newest = editing->compositions().restoreCommit(me(), first);
  EXPECT_EQ(resultOf(std::move(newest)), EditResult::Applied);
  // The second choice never got its turn as the newest. The result of the first is left open,
  // since it may have begun before it was overtaken.
  EXPECT_EQ(resultOf(std::move(overtaken)), EditResult::Cancelled);
  resultOf(std::move(original));
  EXPECT_EQ(history().currentCommitId, first);
  EXPECT_EQ(text(), "w0 w2 w3 w4 w5 w6 w7 w8 w9");
  // The overtaken choices haven't left the loading flag behind.
  EXPECT_FALSE(state().project.isLoading);
  EXPECT_EQ(resultOf(editing->compositions().restoreCommit(me(), first)), EditResult::NothingToDo);
}

TEST_F(HistoryTest, AChoiceThatAnotherLoadHasOvertakenLeavesThatLoading) {
  erase("w1");
  auto overtaken = editing->compositions().restoreCommit(me(), 0);
  // Opening again ends the scope of the waiting choice, though the engine is the same.
  const EditScope next = session.open(session.engine(me()));
  // Stands for the new load, which sets the flag for itself. The old choice would otherwise clear
  // it when it ends.
  session.update([](TranscriptEditState& state) { state.project.isLoading = true; });
  resultOf(std::move(overtaken));
  EXPECT_TRUE(state().project.isLoading);
  resultOf(session.refresh(next));
}

TEST_F(HistoryTest, CompositionsAreNamedAndDeleted) {
  EXPECT_EQ(resultOf(editing->compositions().createCommit(me(), "Short")), EditResult::Applied);
  const quint64 id = *history().currentCommitId;
  // 0 is reserved for the original.
  EXPECT_NE(id, 0u);
  EXPECT_EQ(resultOf(editing->compositions().renameCommit(me(), id, "Short")), EditResult::NothingToDo);
  EXPECT_EQ(resultOf(editing->compositions().renameCommit(me(), id, "Long")), EditResult::Applied);
  EXPECT_EQ(history().composition(id)->name, "Long");
  EXPECT_EQ(resultOf(editing->compositions().deleteCommit(me(), id)), EditResult::Applied);
  // With the current composition gone the original takes its place, and that one can't be deleted.
  EXPECT_EQ(history().currentCommitId, 0u);
  EXPECT_EQ(resultOf(editing->compositions().deleteCommit(me(), 0)), EditResult::Failed);
}

TEST_F(HistoryTest, AnotherCompositionIsToldOnceAndAsItIs) {
  EditScope assistant = me();
  assistant.compositions = session.queue().captureContext();
  int told = 0;
  // Has to be kept, as the subscription ends with it.
  const auto telling = session.compositionChanged().listen([&](const auto&) { ++told; });
  // An edit within an edit, as the assistant's tools make them.
  resultOf(session.edit(assistant, {.name = "tool"}, [&](EditTurn turn) -> Task<EditResult> {
    // Uses the scope of the turn, so the inner edit runs within the outer one instead of waiting
    // behind it.
    co_return (co_await editing->text().deleteAtIndices(turn.scope, {at("w1")})).result;
  }));
  // Both edits together tell of the new composition once.
  EXPECT_EQ(told, 1);
  EXPECT_EQ(notices(), QStringList("Created 'Composition 1'"));
  // Clears the toasts, so that the next check sees just what follows.
  OrvoToast::reset(clock);
  resultOf(editing->compositions().restoreCommit(assistant, 0));
  EXPECT_EQ(notices(), QStringList("Switched to Original"));
  OrvoToast::reset(clock);
  // The same switch made by the user is announced to listeners too, but tell() shows no toast for
  // it.
  resultOf(editing->compositions().restoreCommit(me(), 1));
  EXPECT_EQ(notices(), QStringList()) << "the user sees it";
}

}  // namespace
