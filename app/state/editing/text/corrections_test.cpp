/*
 * Tries out Corrections on a recording of ten words, w0 to w9, first with text alone, then with a
 * scripted voice in place of the speech service. A spoken test mostly starts a correction without
 * awaiting it, waits until the voice was asked, edits, undoes or cancels in the meantime, and then
 * lets the voice answer. Only after that does it collect the result and compare the whole text. A
 * replaced word stays in that text with the new words behind it until its group is accepted, so
 * "w5 Hello" is a correction that still waits.
 */
#include "app/state/editing/text/corrections.h"

#include "app/state/editing/history/compositions.h"
#include "app/state/editing/history/pending_edits.h"
#include "app/state/editing/history/undo_redo.h"
#include "app/state/editing/testing/scripted_voice.h"
#include "app/state/editing/testing/ten_word_recording.h"
#include "app/state/editing/text/copy_paste.h"
#include "app/state/editing/text/speakers.h"
#include "app/state/editing/text/takes.h"
#include "app/state/editing/text/text_edits.h"
#include "testing/wait_for.h"

using namespace std::chrono_literals;

namespace {

// With the real engine, which lets the old sound stay.

struct TextCorrections : TenWordRecording {};

// Both corrections are started before either is awaited, so the second has to wait its turn. Index
// 4 falls on w2, as the text below shows: indexes count units, not words. The selection ends on
// the group of the one that came last.
TEST_F(TextCorrections, WaitAsASelectedGroupAndTakeTheirTurn) {
  Corrections& corrections = editing->corrections();
  auto first = corrections.replaceAtIndices(me(), {0}, "Hello", false);
  auto second = corrections.replaceAtIndices(me(), {4}, "there", false);
  EXPECT_EQ(resultOf(std::move(first)).result, EditResult::Applied);
  const Replacement last = resultOf(std::move(second));
  EXPECT_EQ(last.result, EditResult::Applied);
  EXPECT_EQ(state().history.selectedGroupId, last.groupId);
  EXPECT_EQ(text(), "w0 Hello w1 w2 there w3 w4 w5 w6 w7 w8 w9");

  // Index 0 still belongs to the group that waits for review, so a second replacement there is
  // turned down. The refusal also has to leave nothing marked as busy.
  const Replacement again = resultOf(corrections.replaceAtIndices(me(), {0}, "Hi", false));
  EXPECT_EQ(again.result, EditResult::Refused) << "and isn't lost without a word: it has a pending edit";
  EXPECT_FALSE(state().busy.isBusy);
}

// With a voice that speaks as slowly as the test wants.

struct SpokenCorrections : TenWordRecording {
  ScriptedVoice voice;

  // Tests start with a voice that holds its answers until answer() is called. Those that don't
  // care what happens in between set holds to false again.
  void SetUp() override {
    TenWordRecording::SetUp();
    listenTo(session);
    voice.holds = true;
  }
  void listenTo(EditSession& session) {
    // Awaited here, so that the engine knows where the voice is before a test asks for its first
    // correction.
    resultOf(session.engine(session.scope()).setTtsConfig(voice.server.url().toString(), "token", {}, true));
  }
  // The index is looked up at the moment of the call, in the text as it is then. Sound is left at
  // its default, so this kind of correction is spoken.
  Task<Replacement> correct(const QString& word, const QString& text) {
    return editing->corrections().replaceAtIndices(me(), {at(word)}, text);
  }
  // Has to be asserted before a test edits or answers: until then the request may not have reached
  // the voice. After an answer it serves again, to wait for the next correction in the queue.
  bool isSpeaking() {
    return waitFor([&] { return voice.isAsked(); });
  }
};

TEST_F(SpokenCorrections, CanBeCancelled) {
  auto correction = correct("w2", "Hello");
  ASSERT_TRUE(isSpeaking());
  // The reason matters as well as the flag: while a correction is spoken, new takes are refused
  // instead of being queued behind it.
  EXPECT_EQ(state().busy.busyReason, BusyReason::applyingCorrection);
  EXPECT_EQ(resultOf(editing->takes().regenerateTtsPreviews(me(), 7)).outcome, EditResult::Refused);
  editing->corrections().requestCorrectionCancel();
  EXPECT_EQ(resultOf(std::move(correction)).result, EditResult::Cancelled);
  EXPECT_EQ(notices().last(), "Correction canceled");
  // Compared with a default BusyState, so that no reason is left behind either.
  EXPECT_EQ(state().busy, BusyState());
}

TEST_F(SpokenCorrections, ComeSoonerWhenTheVoiceIsLearntWhileOneTypes) {
  SpeechRequest asked;
  // This handler answers at once, although the voice is set to hold, and keeps the request for the
  // checks below.
  voice.server.handle("POST /api/speech/", [&](const ScriptedRequest& request) {
    asked = SpeechRequest::fromJson(parseJson(request.body));
    return ScriptedAnswer{.body = toJsonText(SpeechAnswer().toJson())};
  });
  // Only the index is given. Recording and speaker in the request have to be found from it, and w7
  // is spoken by "bbbb".
  resultOf(editing->corrections().learnVoice(me(), at("w7")));
  EXPECT_EQ(asked.recording, "r");
  EXPECT_EQ(asked.speaker, "bbbb");
  // Nothing is to be spoken yet, so the request carries no takes, and learning doesn't make the
  // editor busy.
  EXPECT_TRUE(asked.takes.isEmpty());
  EXPECT_FALSE(state().busy.isBusy);
}

// Places are spoken from the back: w4 comes before w1. The typed word gets its turn between the
// two, so the order is w4, w7, w1.
TEST_F(SpokenCorrections, AreSpokenOneAfterTheOther) {
  CancellationSource assistant;
  EditScope scope = me();
  // A token of its own, so that the cancel below ends the two places and not the typed word, which
  // is being spoken at that moment.
  scope.cancellation = assistant.token();
  auto all = editing->corrections().replaceAll(
      scope, state().transcript, {{UnitRange::at(at("w1")), "x"}, {UnitRange::at(at("w4")), "x"}}, true);
  ASSERT_TRUE(isSpeaking());
  auto typed = correct("w7", "typed");
  // Answers for w4, which is why that x is in the text at the end.
  voice.answer();
  // Who asks for one word needn't wait for all of somebody else's, nor does it end with them.
  ASSERT_TRUE(isSpeaking());
  assistant.cancel();
  voice.answer();
  EXPECT_EQ(resultOf(std::move(typed)).result, EditResult::Applied);
  // The first result belongs to w1, the place that was still waiting when its token was cancelled.
  // Results keep the order of the places, not that in which they are spoken.
  EXPECT_EQ(resultOf(std::move(all)).first().result, EditResult::Cancelled);
  EXPECT_EQ(text(), "w0 w1 w2 w3 w4 x w5 w6 w7 typed w8 w9");

  // What waits for another composition's words is no longer wanted.
  auto last = correct("w2", "gone"), next = correct("w9", "gone");
  ASSERT_TRUE(isSpeaking());
  // The new composition ends both: "last", which is being spoken, and "next", which still waits
  // behind it.
  resultOf(editing->compositions().createCommit(me(), "Short"));
  EXPECT_EQ(resultOf(std::move(last)).result, EditResult::Cancelled);
  EXPECT_EQ(resultOf(std::move(next)).result, EditResult::Cancelled);
}

TEST_F(SpokenCorrections, LetOneEditOnAndHitTheWordsThatWereMeant) {
  auto correction = correct("w5", "Hello there");
  ASSERT_TRUE(isSpeaking());
  EXPECT_TRUE(session.accepts(EditNeeds::Idle));
  // Cuts w1 and w2 and takes the second cut back. One unit before w5 is gone for good, so its
  // index is no longer the one that was asked for, and the new words still have to land at w5.
  EXPECT_EQ(resultOf(editing->text().deleteAtIndices(me(), {at("w1")})).result, EditResult::Applied);
  EXPECT_EQ(resultOf(editing->text().deleteAtIndices(me(), {at("w2")})).result, EditResult::Applied);
  EXPECT_EQ(resultOf(editing->undoRedo().undoLastEdit(me())), EditResult::Applied);
  voice.answer();
  // Read before the correction is awaited: the arrival may show only once the group is there.
  EXPECT_FALSE(state().hasArrived);
  const Replacement replaced = resultOf(std::move(correction));
  EXPECT_EQ(replaced.result, EditResult::Applied);
  EXPECT_TRUE(state().hasArrived);
  EXPECT_EQ(state().history.selectedGroupId, replaced.groupId);
  // Accepting removes the old word: w5 is missing from the text below, while before it would have
  // stood in front of "Hello there".
  EXPECT_EQ(resultOf(editing->pendingEdits().acceptGroup(me(), *replaced.groupId)), EditResult::Applied);
  EXPECT_EQ(text(), "w0 w2 w3 w4 Hello there w6 w7 w8 w9");

  auto late = correct("w7", "gone");
  ASSERT_TRUE(isSpeaking());
  // The word itself goes while its replacement is spoken, so the answer finds no place and the
  // text must show nothing of it.
  resultOf(editing->text().deleteAtIndices(me(), {at("w7")}));
  voice.answer();
  EXPECT_EQ(resultOf(std::move(late)).result, EditResult::Refused) << "there is nothing to correct any more";
  EXPECT_EQ(text(), "w0 w2 w3 w4 Hello there w6 w8 w9");

  // The two indexes span everything between them, here w6, w8 and w9, as w7 is gone by now.
  // Cutting w8 changes the middle of the range while both ends still stand, and that is enough to
  // refuse it.
  late = editing->corrections().replaceAtIndices(me(), {at("w6"), at("w9")}, "fewer words");
  ASSERT_TRUE(isSpeaking());
  resultOf(editing->text().deleteAtIndices(me(), {at("w8")}));
  voice.answer();
  EXPECT_EQ(resultOf(std::move(late)).result, EditResult::Refused) << "and isn't spoken once more";
  EXPECT_EQ(text(), "w0 w2 w3 w4 Hello there w6 w9");
}

TEST_F(SpokenCorrections, StayWhenOneTakesBackOrDiscardsWhatOneSees) {
  auto correction = correct("w5", "Hello there");
  ASSERT_TRUE(isSpeaking());
  // Text alone needs no voice, so this one is applied while the other is still being spoken. It is
  // the group that is seen.
  resultOf(editing->corrections().replaceAtIndices(me(), {at("w7")}, "typed", false));
  resultOf(editing->text().deleteAtIndices(me(), {at("w1")}));
  // It waits for a hand that is on its way.
  editing->pendingEdits().olderWords().set(state().transcript);
  voice.answer();
  ASSERT_TRUE(resultOf(std::move(correction)).groupId);
  // Counts "typed" alone: the spoken group has arrived, but isn't among the ids while older words
  // are on show.
  EXPECT_EQ(editing->pendingEdits().groupIds().size(), 1);
  // Takes back the cut of w1, which can be seen, and not the correction that came after it.
  EXPECT_EQ(resultOf(editing->undoRedo().undoLastEdit(me())), EditResult::Applied);
  EXPECT_EQ(text(), "w0 w1 w2 w3 w4 w5 Hello there w6 w7 typed w8 w9");
  // Rejects "typed" and leaves "Hello there", which can't be rejected before it was seen. With
  // older words unset, the same call below removes it.
  EXPECT_EQ(resultOf(editing->pendingEdits().rejectPendingEdits(me())), EditResult::Applied);
  EXPECT_EQ(text(), "w0 w1 w2 w3 w4 w5 Hello there w6 w7 w8 w9");
  // Now it is seen.
  editing->pendingEdits().olderWords().set({});
  EXPECT_EQ(resultOf(editing->pendingEdits().rejectPendingEdits(me())), EditResult::Applied);
  EXPECT_EQ(text(), "w0 w1 w2 w3 w4 w5 w6 w7 w8 w9");
}

// An undo goes by when something was asked for, not by when it arrived. The order here is the cut
// of w1, the correction, the cut of w9, so w9 comes back first, then the correction goes, and w1
// stays cut.
TEST_F(SpokenCorrections, AreTakenBackUnseenBehindWhatWasDoneSince) {
  resultOf(editing->text().deleteAtIndices(me(), {at("w1")}));
  auto correction = correct("w5", "Hello there");
  ASSERT_TRUE(isSpeaking());
  resultOf(editing->text().deleteAtIndices(me(), {at("w9")}));
  editing->pendingEdits().olderWords().set(state().transcript);
  voice.answer();
  resultOf(std::move(correction));
  for (const char* left : {"w0 w2 w3 w4 w5 Hello there w6 w7 w8 w9", "w0 w2 w3 w4 w5 w6 w7 w8 w9"}) {
    EXPECT_EQ(resultOf(editing->undoRedo().undoLastEdit(me())), EditResult::Applied);
    EXPECT_EQ(text(), left);
  }
}

TEST_F(SpokenCorrections, AreCalledOffByAnUndoAsTheNewestThing) {
  const auto undo = [&] { return resultOf(editing->undoRedo().undoLastEdit(me())); };
  const auto remove = [&](const char* word) { resultOf(editing->text().deleteAtIndices(me(), {at(word)})); };
  remove("w1");
  // The first is being spoken and the other two wait. An undo has to call off the newest of them,
  // so they go in the order third, second, first.
  auto first = correct("w4", "first"), second = correct("w6", "second"), third = correct("w8", "third");
  ASSERT_TRUE(isSpeaking());
  remove("w2");
  EXPECT_EQ(undo(), EditResult::Applied);
  EXPECT_EQ(text(), "w0 w2 w3 w4 w5 w6 w7 w8 w9") << "the last cut is newer than the corrections";
  // With the cut of w2 taken back, the third correction is the newest thing left, and it is
  // cancelled before the voice was ever asked for it.
  EXPECT_EQ(undo(), EditResult::Applied);
  EXPECT_EQ(resultOf(std::move(third)).result, EditResult::Cancelled) << "though it waits for the others";
  EXPECT_EQ(notices().last(), "Correction canceled");
  voice.answer();
  EXPECT_EQ(resultOf(std::move(first)).result, EditResult::Applied);
  ASSERT_TRUE(isSpeaking());
  EXPECT_EQ(undo(), EditResult::Applied);
  EXPECT_EQ(resultOf(std::move(second)).result, EditResult::Cancelled) << "the first came, but is older";
  voice.answer();  // Nobody listens any more.
  EXPECT_EQ(text(), "w0 w2 w3 w4 first w5 w6 w7 w8 w9");
  // The first correction has arrived, so this undo takes it out of the text instead of cancelling
  // it. The next one brings back w1.
  EXPECT_EQ(undo(), EditResult::Applied);
  EXPECT_EQ(undo(), EditResult::Applied);
  EXPECT_EQ(text(), "w0 w1 w2 w3 w4 w5 w6 w7 w8 w9");

  // Of several places one is there already, but not seen: all are one thing that one did.
  auto all = editing->corrections().replaceAll(
      me(), state().transcript, {{UnitRange::at(at("w1")), "x"}, {UnitRange::at(at("w4")), "x"}}, true);
  ASSERT_TRUE(isSpeaking());
  remove("w9");
  // Set before the answer, so that the x behind w4, which is spoken first, arrives unseen while w1
  // is still to come.
  editing->pendingEdits().olderWords().set(state().transcript);
  voice.answer();
  ASSERT_TRUE(isSpeaking());
  EXPECT_FALSE(state().history.selectedGroupId) << "only the first place is shown, when all are there";
  EXPECT_EQ(undo(), EditResult::Applied);
  EXPECT_EQ(text(), "w0 w1 w2 w3 w4 x w5 w6 w7 w8 w9");
  // One undo does two things: it removes the x that is already behind w4 and cancels the place at
  // w1 that is being spoken.
  EXPECT_EQ(undo(), EditResult::Applied);
  EXPECT_EQ(resultOf(std::move(all)).first().result, EditResult::Cancelled);
  EXPECT_EQ(text(), "w0 w1 w2 w3 w4 w5 w6 w7 w8 w9");
}

TEST_F(SpokenCorrections, LeaveWhatWasDoneSinceToUndoAndRedo) {
  const auto undo = [&] { return resultOf(editing->undoRedo().undoLastEdit(me())); };
  const auto redo = [&] { return resultOf(editing->undoRedo().redoLastEdit(me())); };
  auto correction = correct("w5", "Hello");
  ASSERT_TRUE(isSpeaking());
  resultOf(editing->text().deleteAtIndices(me(), {at("w1")}));
  undo();
  EXPECT_EQ(redo(), EditResult::Applied) << "while it is spoken";
  EXPECT_EQ(text(), "w0 w2 w3 w4 w5 w6 w7 w8 w9");
  undo();
  // The cut of w1 has been taken back and waits to be redone. The arriving correction mustn't
  // clear it, although a new step has come in.
  voice.answer();
  resultOf(std::move(correction));
  EXPECT_EQ(redo(), EditResult::Applied) << "when it is there";
  EXPECT_EQ(text(), "w0 w2 w3 w4 w5 Hello w6 w7 w8 w9");
  // There was just the cut to redo. The correction itself is applied and never was taken back.
  EXPECT_EQ(redo(), EditResult::NothingToDo);
  // The cut was made after the correction was asked for, so it goes first, even though it has just
  // been redone.
  for (const char* left : {"w0 w1 w2 w3 w4 w5 Hello w6 w7 w8 w9", "w0 w1 w2 w3 w4 w5 w6 w7 w8 w9"}) {
    EXPECT_EQ(undo(), EditResult::Applied);
    EXPECT_EQ(text(), left);
  }

  // A name is newer, too.
  bool isNamed = true;
  correction = correct("w5", "Hello");
  ASSERT_TRUE(isSpeaking());
  // The swap flips the flag, so one undo turns it from true to false. The correction was asked for
  // earlier and has to survive that.
  editing->speakers().named([&]() -> Task<> {
    isNamed = !isNamed;
    co_return;
  });
  EXPECT_EQ(undo(), EditResult::Applied);
  EXPECT_FALSE(isNamed);
  voice.answer();
  EXPECT_EQ(resultOf(std::move(correction)).result, EditResult::Applied);
}

TEST_F(SpokenCorrections, AreTakenBackInTheirOrderAlsoWhenTheLastOneIsntSeenYet) {
  // The first arrives and is seen, the second arrives behind older words. The undo has to take the
  // second all the same: passing over it would remove the wrong one, and "first" has to stay.
  auto first = correct("w2", "first"), second = correct("w6", "second");
  ASSERT_TRUE(isSpeaking());
  voice.answer();
  resultOf(std::move(first));
  editing->pendingEdits().olderWords().set(state().transcript);
  ASSERT_TRUE(isSpeaking());
  voice.answer();
  resultOf(std::move(second));
  EXPECT_EQ(resultOf(editing->undoRedo().undoLastEdit(me())), EditResult::Applied);
  EXPECT_EQ(text(), "w0 w1 w2 first w3 w4 w5 w6 w7 w8 w9");
}

TEST_F(SpokenCorrections, ThatWereCalledOffBringNothingOlderBack) {
  const auto undo = [&] { return resultOf(editing->undoRedo().undoLastEdit(me())); };
  const auto redo = [&] { return resultOf(editing->undoRedo().redoLastEdit(me())); };
  resultOf(editing->text().deleteAtIndices(me(), {at("w1")}));
  // Leaves the cut of w1 to be redone, which is what both halves of this test watch.
  undo();
  // One that fails leaves what can be redone.
  auto failing = correct("w5", "Hello");
  ASSERT_TRUE(isSpeaking());
  // What can be redone is held back while the correction is under way, and comes back below once
  // that was cancelled by request.
  EXPECT_EQ(redo(), EditResult::NothingToDo);
  editing->corrections().requestCorrectionCancel();
  resultOf(std::move(failing));
  EXPECT_EQ(redo(), EditResult::Applied);
  undo();
  // This time an undo calls it off. The correction counts as a step that was taken back, so the
  // older cut of w1 mustn't return by a redo.
  auto correction = correct("w5", "Hello");
  ASSERT_TRUE(isSpeaking());
  EXPECT_EQ(undo(), EditResult::Applied);
  EXPECT_EQ(resultOf(std::move(correction)).result, EditResult::Cancelled);
  EXPECT_EQ(redo(), EditResult::NothingToDo);
  EXPECT_EQ(text(), "w0 w1 w2 w3 w4 w5 w6 w7 w8 w9");
}

TEST_F(SpokenCorrections, OfTheAssistantAreCalledOffOnceOneKnowsOfThem) {
  const auto undo = [&] { return resultOf(editing->undoRedo().undoLastEdit(me())); };
  resultOf(editing->text().deleteAtIndices(me(), {at("w1")}));
  resultOf(editing->text().deleteAtIndices(me(), {at("w2")}));
  EditScope assistant = me();
  // This scope carries a captured context, unlike the plain one that stands for the user's own
  // edits.
  assistant.compositions = session.queue().captureContext();
  auto replacing = editing->corrections().replaceAtIndices(assistant, {at("w5")}, "Hello");
  ASSERT_TRUE(isSpeaking());
  // Right after the start the undo passes over the correction and brings back w2.
  EXPECT_EQ(undo(), EditResult::Applied);
  EXPECT_EQ(text(), "w0 w2 w3 w4 w5 w6 w7 w8 w9") << "what one saw when it had only begun";
  // From here on the correction counts as known. The redo still works and cuts w2 again, and the
  // next undo calls off the correction instead of undoing that cut.
  clock.advance(300ms);
  EXPECT_EQ(resultOf(editing->undoRedo().redoLastEdit(me())), EditResult::Applied);
  EXPECT_EQ(text(), "w0 w3 w4 w5 w6 w7 w8 w9");
  EXPECT_FALSE(replacing.isReady());
  EXPECT_EQ(undo(), EditResult::Applied);
  EXPECT_EQ(resultOf(std::move(replacing)).result, EditResult::Cancelled);
  EXPECT_EQ(text(), "w0 w3 w4 w5 w6 w7 w8 w9");
}

TEST_F(SpokenCorrections, OfAllPlacesAreTakenBackTogetherAfterWhatOneDidMeanwhile) {
  const QString before = text();
  // Two rounds: in the first, all three places arrive, with one cut during each. In the second,
  // only w8 arrives and w4 is being spoken when the undoing starts.
  for (const bool areAllThere : {true, false}) {
    SCOPED_TRACE(areAllThere);
    QList<Corrections::Place> places;
    for (const char* word : {"w1", "w4", "w8"}) places.append({UnitRange::at(at(word)), "x"});
    auto all = editing->corrections().replaceAll(me(), state().transcript, places, true);
    const auto cuts = areAllThere ? std::vector{"w6", "w7", "w0"} : std::vector{"w3"};
    for (const char* word : cuts) {
      ASSERT_TRUE(isSpeaking());
      resultOf(editing->text().deleteAtIndices(me(), {at(word)}));
      voice.answer();
    }
    if (areAllThere)
      resultOf(std::move(all));
    else
      ASSERT_TRUE(isSpeaking());
    const QString both = text();
    // The cuts came after the places were asked for, so they are taken back one by one first.
    // After that the x's are still there, three or one.
    for (size_t i = 0; i < cuts.size(); ++i) resultOf(editing->undoRedo().undoLastEdit(me()));
    EXPECT_EQ(text().count("x"), areAllThere ? 3 : 1);
    // A single undo for all places, whether they are in the text or still on their way.
    EXPECT_EQ(resultOf(editing->undoRedo().undoLastEdit(me())), EditResult::Applied);
    EXPECT_EQ(text(), before);
    // Entry 1 is w4, which was being spoken when the undo came.
    if (!areAllThere) EXPECT_EQ(resultOf(std::move(all))[1].result, EditResult::Cancelled);
    // One step more than there are cuts: the places count as one. In the second round that brings
    // back just the one x that had arrived.
    for (size_t i = 0; i <= cuts.size(); ++i) resultOf(editing->undoRedo().redoLastEdit(me()));
    EXPECT_EQ(text(), both);
    // Back to the untouched text, from which the next round starts.
    for (size_t i = 0; i <= cuts.size(); ++i) resultOf(editing->undoRedo().undoLastEdit(me()));
  }
}

TEST_F(SpokenCorrections, AreFinishedBeforeTheirRecordingIsClosed) {
  auto first = correct("w1", "x"), second = correct("w4", "x"), third = correct("w8", "x");
  ASSERT_TRUE(isSpeaking());
  // Fetched before closing, so that the text can still be read from it at the end.
  const OrvoEditorHandle engine = session.engine(me());
  auto closing = editing->close();
  auto next = editor.currentlyLoadedRecordingId();  // As whoever opens another one asks.
  // Closing lets the queue run to its end. Until the last correction is in, whoever asks for the
  // loaded recording is kept waiting.
  for (auto* correction : {&first, &second, &third}) {
    ASSERT_TRUE(isSpeaking());
    EXPECT_FALSE(next.isReady());
    voice.answer();
    EXPECT_EQ(resultOf(std::move(*correction)).result, EditResult::Applied);
  }
  resultOf(std::move(closing));
  EXPECT_EQ(textOf(engine).count("x"), 3);
}

TEST_F(SpokenCorrections, ThatDontComeLetTheirRecordingBeClosed) {
  auto correction = correct("w2", "Hello there");
  ASSERT_TRUE(isSpeaking());
  auto closing = editing->close();
  // Makes sure that closing has begun its wait of 30 seconds. Advancing the clock earlier would
  // pass before there is anything to run out.
  ASSERT_TRUE(clock.comesToWait(30s));
  clock.advance(30s);
  EXPECT_EQ(resultOf(std::move(correction)).result, EditResult::Cancelled);
  resultOf(std::move(closing));
  EXPECT_EQ(notices().last(), "Couldn't apply the correction — it took too long");
}

TEST_F(SpokenCorrections, ThatTakeTooLongAreStoppedAndTold) {
  auto correction = correct("w2", "Hello");
  ASSERT_TRUE(isSpeaking());
  // Without an answer for 900 seconds the correction counts as failed, not as cancelled as it does
  // when closing cuts it short. The message then stays in the state until it is dismissed.
  clock.advance(900s);
  EXPECT_EQ(resultOf(std::move(correction)).result, EditResult::Failed);
  EXPECT_EQ(state().text.correctionFailure, "Couldn't apply the correction — it took too long");
  editing->corrections().dismissCorrectionFailure();
  EXPECT_EQ(state().text.correctionFailure, std::nullopt);
}

TEST_F(SpokenCorrections, SayWhyTheyFailed) {
  voice.holds = false;
  EXPECT_EQ(resultOf(editing->copyPaste().pasteInpaintAfter(me(), at("w9"), "and more")).outcome,
            EditResult::Applied);
  EXPECT_EQ(text(), "w0 w1 w2 w3 w4 w5 w6 w7 w8 w9 and more");
  // From here on the voice can't be reached, which has to be told apart from other failures.
  voice.server.stop();
  const SpeechResult offline = resultOf(editing->copyPaste().pasteInpaintAfter(me(), at("w1"), "and more"));
  EXPECT_EQ(offline.outcome, EditResult::Failed);
  EXPECT_TRUE(offline.isOffline) << offline.failure.toStdString();
  // Six words are too many and 5 is the number that would have been accepted. The voice is still
  // out of reach, so a refusal that isn't offline shows that the length is checked before speech
  // is asked for.
  EXPECT_EQ(resultOf(editing->copyPaste().pasteInpaintAfter(me(), 2, "1 2 3 4 5 6")),
            (SpeechResult{EditResult::Refused, false, 5}));
}

TEST_F(SpokenCorrections, OfAllPlacesAreOneStep) {
  voice.holds = false;
  const auto steps = [&] { return state().history.undoList.size(); };
  for (const bool areSpoken : {false, true}) {
    SCOPED_TRACE(areSpoken ? "spoken" : "text only");
    QList<Corrections::Place> places;
    for (const char* word : {"w1", "w4", "w8"}) places.append({UnitRange::at(at(word)), "x"});
    const auto before = steps();
    for (const Replacement& replaced :
         resultOf(editing->corrections().replaceAll(me(), state().transcript, places, areSpoken)))
      EXPECT_EQ(replaced.result, EditResult::Applied) << replaced.reason.toStdString();
    // Three places add one step, with or without sound, and the single undo below restores the
    // whole text for the next round.
    EXPECT_EQ(steps(), before + 1);
    EXPECT_EQ(text().count("x"), 3);
    resultOf(editing->undoRedo().undoLastEdit(me()));
    EXPECT_EQ(text(), "w0 w1 w2 w3 w4 w5 w6 w7 w8 w9");
  }
}

TEST_F(SpokenCorrections, OnePlaceThatFailsLeavesTheOthersTheirWords) {
  voice.holds = false;
  voice.unspeakable = "mute";
  QList<EditResult> results;
  for (const Replacement& replaced :
       resultOf(editing->corrections().replaceAll(me(), state().transcript,
                                                  {{UnitRange::at(at("w1")), "x"},
                                                   {UnitRange::at(at("w4")), "mute"},
                                                   {UnitRange::at(at("w8")), "x"}},
                                                  true)))
    results << replaced.result;
  // Unlike a cancelled place, a failed one doesn't end the run: w1 is spoken after "mute" has
  // failed and is still applied.
  EXPECT_EQ(results, (QList{EditResult::Applied, EditResult::Failed, EditResult::Applied}));
  EXPECT_EQ(text(), "w0 w1 x w2 w3 w4 w5 w6 w7 w8 x w9");
}

}  // namespace
