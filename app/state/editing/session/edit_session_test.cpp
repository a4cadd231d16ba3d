#include "app/state/editing/session/edit_session.h"

#include "app/state/editing/testing/ten_word_recording.h"
#include "bridge/wire/bridge_errors.h"

using namespace std::chrono_literals;

namespace {

struct Edits : TenWordRecording {
  /// Deletes words as `edit()` finds them when their turn comes.
  Task<EditOutcome> erase(quint64 first, quint64 last, EditScope scope) {
    return session.edit(scope,
                        {.name = "erase", .units = UnitRange::through(first, last), .feature = "delete"},
                        [this](EditTurn turn) -> Task<EditResult> {
                          co_await session.engine(turn.scope)
                              .deleteRangeAndCommit(turn.units.first, turn.units.last(), turn.compositionId);
                          co_return EditResult::Applied;
                        });
  }
  Task<EditOutcome> erase(quint64 first, quint64 last) { return erase(first, last, me()); }
  Task<EditOutcome> switchTo(quint64 composition) {
    return session.edit(me(), {.name = "switch", .composition = CompositionChange::Chosen},
                        [=, this](EditTurn turn) -> Task<EditResult> {
                          co_await session.engine(turn.scope).restoreCommit(composition, turn.compositionId);
                          co_return EditResult::Applied;
                        });
  }
};

TEST_F(Edits, AskedForAtOnceEachHitTheWordsThatWereMeant) {
  auto first = erase(at("w1"), at("w2"));
  auto second = erase(at("w5"), at("w5"));
  auto same = erase(at("w2"), at("w2"));
  EXPECT_EQ(resultOf(std::move(first)).result, EditResult::Applied);
  EXPECT_EQ(resultOf(std::move(second)).result, EditResult::Applied);
  EXPECT_EQ(resultOf(std::move(same)).result, EditResult::Refused) << "the word is gone";
  EXPECT_EQ(text(), "w0 w3 w4 w6 w7 w8 w9");
  EXPECT_EQ(state().transcript.size(), resultOf(session.engine(me()).currentUnits()).size());
  EXPECT_FALSE(state().busy.isBusy);
}

TEST_F(Edits, OfTheOriginalMakeACompositionThatGoesOnWithItsConversation) {
  QList<quint64> created;
  const auto listener = session.compositionChanged().listen(
      [&](const EditSession::CompositionEvent& event) { created << event.composition; });
  auto first = erase(at("w1"), at("w1"));
  auto second = erase(at("w3"), at("w3"));
  resultOf(std::move(first));
  EXPECT_EQ(state().history.inheritMarkerFrom, 0u);
  EXPECT_EQ(resultOf(std::move(second)).result, EditResult::Applied)
      << "the new composition is what was edited";
  EXPECT_EQ(created, QList<quint64>{1});
  EXPECT_EQ(state().history.currentCommitId, 1u);
}

TEST_F(Edits, ThatWaitAreCancelledWhenAnotherCompositionIsChosen) {
  resultOf(erase(at("w1"), at("w1")));
  const auto conversation = session.queue().captureContext();
  auto choice = switchTo(0);
  auto edit = erase(at("w3"), at("w3"));
  resultOf(std::move(choice));
  EXPECT_EQ(resultOf(std::move(edit)).result, EditResult::Cancelled);
  EXPECT_EQ(text(), "w0 w1 w2 w3 w4 w5 w6 w7 w8 w9");
  EXPECT_FALSE(conversation->isCurrent());

  EditScope assistant = me();
  assistant.compositions = session.queue().captureContext();
  resultOf(erase(at("w3"), at("w3"), assistant));
  EXPECT_TRUE(assistant.compositions->isCurrent()) << "it made the composition itself";
}

TEST_F(Edits, AreDoneOnTheCompositionThatIsShownAlsoWhileItsChoiceEnds) {
  resultOf(erase(at("w1"), at("w1")));
  std::optional<Task<EditOutcome>> edit;
  resultOf(session.edit(me(), {.name = "switch", .composition = CompositionChange::Chosen},
                        [&](EditTurn turn) -> Task<EditResult> {
                          co_await session.engine(turn.scope).restoreCommit(0, turn.compositionId);
                          co_await session.refresh(me());  // As after anything else that ends now.
                          edit = erase(at("w3"), at("w3"));
                          co_return EditResult::Applied;
                        }));
  EXPECT_EQ(resultOf(std::move(*edit)).result, EditResult::Applied);
  EXPECT_EQ(text(), "w0 w1 w2 w4 w5 w6 w7 w8 w9");
}

TEST_F(Edits, NestedInATurnRunAtOnce) {
  auto outer = session.edit(me(), {.name = "outer"}, [this](EditTurn turn) -> Task<EditResult> {
    co_return (co_await erase(at("w1"), at("w1"), turn.scope)).result;
  });
  EXPECT_EQ(resultOf(std::move(outer)).result, EditResult::Applied);
  EXPECT_EQ(text(), "w0 w2 w3 w4 w5 w6 w7 w8 w9");
}

TEST_F(Edits, AreNeverCutInTwoAndAskWhereTheyCanStop) {
  CancellationSource user;
  EditScope scope = me();
  scope.cancellation = user.token();
  const auto eraseTwo = [&](bool asks) {
    return session.edit(scope, {.name = "two"}, [&, asks](EditTurn turn) -> Task<EditResult> {
      co_await session.engine(turn.scope).deleteRangeAndCommit(0, 0, turn.compositionId);
      user.cancel();
      if (asks) turn.throwIfCancelled();
      co_await session.engine(turn.scope).deleteRangeAndCommit(0, 0, turn.compositionId);
      co_return EditResult::Applied;
    });
  };
  const quint32 size = state().transcript.size();
  EXPECT_EQ(resultOf(eraseTwo(false)).result, EditResult::Applied);
  EXPECT_EQ(state().transcript.size(), size - 2);
  user = {};
  scope.cancellation = user.token();
  EXPECT_EQ(resultOf(eraseTwo(true)).result, EditResult::Cancelled);
  EXPECT_EQ(state().transcript.size(), size - 3) << "what was done is shown";
  EXPECT_EQ(resultOf(eraseTwo(true)).result, EditResult::Cancelled) << "nobody wants it any more";
  EXPECT_EQ(state().transcript.size(), size - 3);
}

TEST_F(Edits, FindTheirWordsAlsoWhenTheEngineHasMovedOnByItself) {
  const quint64 w5 = at("w5");
  resultOf(session.engine(me()).deleteRangeAndCommit(0, 0, 0));  // Of a load that was left.
  resultOf(erase(w5, w5));
  EXPECT_EQ(text(), "w1 w2 w3 w4 w6 w7 w8 w9");
}

TEST_F(Edits, ThatChangeNothingSaySo) {
  const auto nothing = [](EditTurn) -> Task<EditResult> { co_return EditResult::Applied; };
  EXPECT_EQ(resultOf(session.edit(me(), {.name = "nothing"}, nothing)).result, EditResult::NothingToDo);
}

TEST_F(Edits, ThatFailHalfWayAreStillSavedAndShown) {
  int unsaved = 0;
  const auto listener = session.unsaved().listen([&] { ++unsaved; });
  const EditOutcome outcome = resultOf(
      session.edit(me(), {.name = "half", .busy = BusyReason::pasting, .failure = "Couldn't do that"},
                   [this](EditTurn turn) -> Task<EditResult> {
                     EXPECT_TRUE(state().busy.isBusy);
                     co_await session.engine(turn.scope).deleteRangeAndCommit(0, 0, turn.compositionId);
                     co_await session.engine(turn.scope).deleteRangeAndCommit(9999, 9999, turn.compositionId);
                     co_return EditResult::Applied;
                   }));
  EXPECT_EQ(outcome.result, EditResult::Failed);
  EXPECT_TRUE(outcome.hasChanged);
  EXPECT_EQ(unsaved, 1);
  EXPECT_EQ(state().transcript.size(), resultOf(session.engine(me()).currentUnits()).size());
  EXPECT_EQ(notices().last(), "Couldn't do that");
  EXPECT_FALSE(state().busy.isBusy);
}

TEST_F(Edits, ThatAreCancelledTooLateAreStillSavedAndShown) {
  CancellationSource stop;
  EditScope scope = me();
  scope.cancellation = stop.token();
  int unsaved = 0;
  const auto listener = session.unsaved().listen([&] { ++unsaved; });
  resultOf(session.edit(scope, {.name = "late"}, [&](EditTurn turn) -> Task<EditResult> {
    co_await session.engine(turn.scope).deleteRangeAndCommit(0, 0, turn.compositionId);
    stop.cancel();
    co_return EditResult::Applied;
  }));
  EXPECT_EQ(unsaved, 1);
  EXPECT_EQ(text(), "w1 w2 w3 w4 w5 w6 w7 w8 w9");
}

TEST_F(Edits, LeaveThePlayheadWithItsSound) {
  const Seconds w7 = state().transcript[quint32(at("w7"))].time().start;
  resultOf(session.engine(me()).seekAudio(w7.count()));
  resultOf(erase(at("w1"), at("w2")));
  EXPECT_EQ(session.playhead().value().stateIndex, at("w7"));
}

TEST_F(Edits, OfAnotherCompositionBeginAtItsPlayhead) {
  resultOf(erase(at("w1"), at("w1")));
  int told = 0, shown = 0;
  const auto listener = session.playhead().listen([&](const Playhead& playhead) {
    ++told;
    shown += playhead.isSeek;
  });
  resultOf(switchTo(0));
  EXPECT_EQ(told, 1);
  resultOf(switchTo(1));
  EXPECT_EQ(shown, 2) << "also where the last one's playhead stood";
}

TEST_F(Edits, AreRefusedForWhatIsNotPartOfTheEdit) {
  const quint64 end = state().transcript.size();
  for (const auto& [first, last] : {std::pair(end, end), {3, 2}, {0, ~0ull}})
    EXPECT_EQ(resultOf(erase(first, last)).result, EditResult::Refused);
  session.update([](TranscriptEditState& next) { next.project.isAnalyzingAudio = true; });
  EXPECT_EQ(resultOf(erase(0, 0)).result, EditResult::Refused);
  EXPECT_EQ(text(), "w0 w1 w2 w3 w4 w5 w6 w7 w8 w9");
}

TEST_F(Edits, AreReadUntilTheLastReaderHasEndedAlsoWhenOneFails) {
  const SharedResult<> released;
  session.refreshes().add([](EditScope) -> Task<StateChange> {
    throw std::runtime_error("unreadable");
    co_return StateChange();
  });
  session.refreshes().add([released](EditScope) -> Task<StateChange> {
    co_await released;
    co_return StateChange();
  });
  auto refresh = session.refresh(me());
  resultOf(session.engine(me()).getCommits());  // Behind what the other readers ask.
  EXPECT_FALSE(refresh.isReady());
  released.set();
  EXPECT_THROW(resultOf(std::move(refresh)), std::runtime_error);
}

TEST_F(Edits, OfAnEarlierLoadDontKeepTheNewOneFromBeingShown) {
  const EditScope before = me();
  auto shown = session.refresh(session.open(session.engine(before)));
  EXPECT_THROW(resultOf(session.refresh(before)), Cancelled);
  resultOf(std::move(shown));
  EXPECT_TRUE(session.accepts(EditNeeds::Analyzed));
}

TEST_F(Edits, TouchNothingOnceTheirLoadIsOver) {
  const EditScope before = me();
  session.open(session.engine(before));
  EXPECT_THROW(session.engine(before), Cancelled);
  EXPECT_EQ(resultOf(erase(0, 0, before)).result, EditResult::Refused);
  EXPECT_EQ(resultOf(erase(0, 0)).result, EditResult::Refused) << "these are still the words of that load";
  resultOf(session.refresh(me()));
  EXPECT_EQ(resultOf(erase(0, 0)).result, EditResult::Applied);
}

}  // namespace
