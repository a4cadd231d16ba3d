#include "app/state/editing/text/text_edits.h"

#include "app/state/editing/history/compositions.h"
#include "app/state/editing/history/pending_edits.h"
#include "app/state/editing/history/undo_redo.h"
#include "app/state/editing/sound/clips.h"
#include "app/state/editing/testing/scripted_recording.h"
#include "app/state/editing/testing/ten_word_recording.h"
#include "app/state/editing/text/copy_paste.h"
#include "app/state/editing/text/staged_audio.h"
#include "app/state/editing/text/takes.h"

using namespace std::chrono_literals;

namespace {

struct TextEditing : TenWordRecording {
  QList<quint64> idsOf(const QString& first, const QString& last) const {
    QList<quint64> ids;
    for (const TranscriptUnit& unit : state().transcript.units({quint32(at(first)), quint32(at(last) + 1)}))
      ids << unit.id();
    return ids;
  }
  TextEdits& edits() { return editing->text(); }
  EditResult erase(const QString& first, const QString& last) {
    return resultOf(edits().deleteAtIndices(me(), {at(last), at(first)})).result;
  }
};

TEST_F(TextEditing, DeletesFromTheSmallestIndexToTheLargestAndParksThePlayhead) {
  const quint64 next = at("w6") - (at("w5") - at("w2") + 1);
  const EditOutcome outcome = resultOf(edits().deleteAtIndices(me(), {at("w5"), at("w2"), at("w3")}, next));
  EXPECT_EQ(outcome.result, EditResult::Applied);
  EXPECT_EQ(text(), "w0 w1 w6 w7 w8 w9");
  EXPECT_EQ(session.playhead().value().stateIndex, at("w6"));
  EXPECT_NEAR(resultOf(session.engine(me()).getPlaybackPosition()),
              state().transcript[quint32(at("w6"))].time().start.count(), 0.001);
}

TEST_F(TextEditing, BringsDeletedWordsBackWhereTheyAreWanted) {
  const QList<quint64> taken = idsOf("w8", "w9");
  erase("w8", "w9");
  const quint64 end = state().transcript.size();
  EXPECT_EQ(resultOf(edits().restoreUnits(me(), taken, end + 1)), EditResult::Refused);
  EXPECT_EQ(resultOf(edits().restoreUnits(me(), taken, end)), EditResult::Applied);
  EXPECT_EQ(text(), "w0 w1 w2 w3 w4 w5 w6 w7 w8 w9");

  erase("w8", "w9");
  EXPECT_EQ(resultOf(edits().restoreUnits(me(), taken, 0, UnitRange::through(at("w0"), at("w6")))),
            EditResult::Applied);
  EXPECT_EQ(text(), "w8 w9 w7");
  EXPECT_EQ(resultOf(edits().restoreUnits(me(), {}, 0, UnitRange::through(at("w8"), at("w9")))),
            EditResult::Applied);
  EXPECT_EQ(text(), "w7");
  EXPECT_EQ(resultOf(edits().restoreUnits(me(), {}, 0, UnitRange::through(1, 0))), EditResult::NothingToDo);
}

TEST_F(TextEditing, CutsTimeOnlyInsideTheRecording) {
  const auto cut = [&](double start, double end) {
    return resultOf(edits().cutTimeRange(me(), {Seconds(start), Seconds(end)}));
  };
  const Seconds before = state().transcript.duration();
  EXPECT_EQ(cut(1, 1).reason, "Nothing to cut");
  EXPECT_EQ(cut(NAN, 1).reason, "Nothing to cut");
  EXPECT_EQ(cut(before.count(), 90).reason, "The range is past the end of the recording");
  auto first = edits().cutTimeRange(me(), {Seconds(0.8), Seconds(1.2)});
  EXPECT_EQ(cut(2, 3).result, EditResult::Refused) << "other words stand there now";
  EXPECT_EQ(resultOf(std::move(first)).result, EditResult::Applied);
  EXPECT_NEAR((before - state().transcript.duration()).count(), 0.4, 0.001);
  EXPECT_FALSE(text().contains("w2"));
}

TEST_F(TextEditing, PutsSilencesBehindAWordAndResizesThem) {
  const auto before = state().transcript.duration();
  const quint64 word = at("w4");
  EXPECT_EQ(resultOf(edits().insertSilence(me(), word, 500ms)).result, EditResult::Applied);
  EXPECT_TRUE(state().transcript[quint32(word + 1)].isSilence());
  EXPECT_EQ(resultOf(edits().resizeSilence(me(), word + 1, 200ms)).result, EditResult::Applied);
  EXPECT_NEAR((state().transcript.duration() - before).count(), 0.2, 0.001);
  EXPECT_EQ(resultOf(edits().resizeSilence(me(), word, 200ms)).result, EditResult::Failed) << "it is a word";
  EXPECT_EQ(notices().last(), "Couldn't resize silence");
}

TEST_F(TextEditing, AnEditMeansWhatWasProposedInPlaceOfItsWordsBeforeItsTurn) {
  const quint64 word = at("w2"), pause = word + 1;
  const struct {
    const char* what;
    std::function<Task<EditOutcome>()> edit;
    QString accepted, discarded;
  } cases[] = {
      {"deleting the pause", [&] { return edits().deleteAtIndices(me(), {pause}); }, "w2 w3", "w2 w3"},
      {"its length", [&] { return edits().resizeSilence(me(), pause, 300ms); }, "w2 300 w3", "w2 100 w3"},
      {"a pause behind it", [&] { return edits().insertSilence(me(), pause, 200ms); }, "w2 50 200 w3",
       "w2 100 200 w3"},
  };
  const auto between = [&] {
    QStringList units;
    for (const TranscriptUnit& unit : state().transcript.units(UnitRange::through(at("w2"), at("w3"))))
      units << (unit.isSilence() ? QString::number(unit.durationMs()) : unit.text().toString());
    return units.join(u' ');
  };
  for (const auto& [what, edit, accepted, discarded] : cases)
    for (const bool accepts : {true, false}) {
      SCOPED_TRACE(what);
      SCOPED_TRACE(accepts);
      auto proposal = session.edit(me(), {.name = "shorten"}, [&](EditTurn turn) -> Task<EditResult> {
        co_await session.engine(turn.scope).resizeSilence(pause, 50);
        co_return EditResult::Applied;
      });
      EXPECT_EQ(resultOf(edit()).result, EditResult::Applied);
      resultOf(std::move(proposal));
      if (state().history.hasPendingEdits)
        resultOf(accepts ? editing->pendingEdits().acceptPendingEdits(me())
                         : editing->pendingEdits().rejectPendingEdits(me()));
      EXPECT_EQ(between(), accepts ? accepted : discarded);
      while (between() != "w2 100 w3")
        ASSERT_EQ(resultOf(editing->undoRedo().undoLastEdit(me())), EditResult::Applied);
    }
}

TEST_F(TextEditing, ResetsEachWordOfARangeInItsPlace) {
  resultOf(edits().resetUnits(me(), idsOf("w2", "w3"), UnitRange::through(at("w2"), at("w3"))));
  EXPECT_EQ(text(), "w0 w1 w2 w3 w4 w5 w6 w7 w8 w9");
}

TEST_F(TextEditing, TellsWhenWordsWithPendingEditsCantBeReset) {
  const UnitRange range = UnitRange::through(at("w2"), at("w3"));
  const QList<quint64> units = idsOf("w2", "w3");
  resultOf(session.engine(me()).deleteRange(range.first, range.first));
  resultOf(session.refresh(me()));
  EXPECT_EQ(resultOf(edits().resetUnits(me(), units, range)), EditResult::Failed);
  EXPECT_EQ(notices(),
            QStringList("Could not reset selection. Apply or discard pending edits and try again."));
  EXPECT_FALSE(state().busy.isBusy);
}

TEST_F(TextEditing, GivesWordsToASpeakerAndBreaksParagraphs) {
  EXPECT_EQ(resultOf(edits().assignSpeakerAtIndices(me(), {at("w1")}, {})), EditResult::NothingToDo);
  EXPECT_EQ(resultOf(edits().assignSpeakerAtIndices(me(), {at("w3"), at("w1")}, "bbbb")),
            EditResult::Applied);
  EXPECT_EQ(state().transcript.speakerRuns().size(), 4u);
  EXPECT_EQ(state().speakerLinksVersion, 1);

  resultOf(edits().addParagraphBreak(me(), at("w2")));
  EXPECT_TRUE(state().transcript[quint32(at("w2"))].startsParagraph());
  resultOf(edits().clearParagraphBreak(me(), at("w2")));
  EXPECT_FALSE(state().transcript[quint32(at("w2"))].startsParagraph());
}

TEST_F(TextEditing, ThePlayheadGoesOnlyToTheNewestOfSeveralWords) {
  QStringList seen;
  const auto listener = session.playhead().listen([&](const Playhead& playhead) {
    seen << state().transcript[quint32(*playhead.stateIndex)].text().toString();
  });
  Task<> first = edits().goToStateIndex(me(), at("w2"));
  edits().setHighlight(at("w6"));
  resultOf(edits().goToStateIndex(me(), at("w6")));
  resultOf(std::move(first));
  EXPECT_EQ(seen, QStringList("w6"));
  EXPECT_EQ(state().playback.optimisticStateIndex, std::nullopt);
}

TEST_F(TextEditing, ThePlayheadGoesToItsWordAlsoWhenAnEditMovesThatMeanwhile) {
  for (const QString taken : {"w1", "w7"}) {
    SCOPED_TRACE(taken.toStdString());
    auto edit = edits().deleteAtIndices(me(), {at(taken)});
    const quint64 word = at(taken == "w1" ? "w6" : "w7");
    edits().setHighlight(word);
    auto way = edits().goToStateIndex(me(), word);
    resultOf(std::move(edit));
    resultOf(std::move(way));
    const Playhead playhead = session.playhead().value();
    EXPECT_EQ(playhead.stateIndex, taken == "w1" ? at("w6") : state().transcript.indexAt(playhead.position));
    EXPECT_NEAR(resultOf(session.engine(me()).getPlaybackPosition()), playhead.position.count(), 0.001);
    EXPECT_EQ(state().playback.optimisticStateIndex, std::nullopt);
  }
}

struct PausesInAScriptedEngine : ScriptedRecording {};

TEST_F(PausesInAScriptedEngine, TellWhatStayedOfThem) {
  engine.on<editor_operation::resizeSilenceAndCommit>(
      [](Project& project, quint64 index, quint64 milliseconds, quint64) {
        constexpr quint64 kHeard = 1400;
        project.units[qsizetype(index)].durationMs = qint64(std::max(milliseconds, kHeard));
        ++project.version;
        return CommittedEdit();
      });
  const auto resize = [&](Milliseconds length) {
    EXPECT_EQ(resultOf(editing->text().resizeSilence(me(), 1, length)).result, EditResult::Applied);
  };
  resize(2s);
  EXPECT_EQ(notices(), QStringList());
  resize(500ms);
  EXPECT_TRUE(notices().last().startsWith("1.4s of it stayed")) << notices().last().toStdString();
}

/// The engine refuses whatever would change the project.
struct EditsThatFail : ScriptedRecording {
  using Edit = std::function<Task<EditResult>(EditScope scope)>;

  void SetUp() override {
    ScriptedRecording::SetUp();
    if (IsSkipped()) return;
    for (int i = 0; i < 10; i++) project->units[i].id = i + 1;
    ++project->version;
    engine.on<editor_operation::getHistoryJournal>(
        [](Project&) { return HistoryJournalFfi{.undoEntries = {{.entryId = 1}}}; });
    resultOf(session.refresh(me()));
    session.update([](TranscriptEditState& next) {
      next.text.copiedUnitIds = {1};
      next.text.pendingImport = {.name = "jingle", .unitId = 99};
      next.history.hasPendingEdits = true;
    });
  }
  static Task<EditResult> resultOnly(Task<EditOutcome> edit) { co_return (co_await edit).result; }

  const std::vector<std::pair<const char*, Edit>> edits = {
      {"delete", [&](EditScope me) { return resultOnly(editing->text().deleteAtIndices(me, {1})); }},
      {"cut", [&](EditScope me) { return resultOnly(editing->text().cutTimeRange(me, {0s, 1s})); }},
      {"pause", [&](EditScope me) { return resultOnly(editing->text().insertSilence(me, 1, 500ms)); }},
      {"restore", [&](EditScope me) { return editing->text().restoreUnits(me, {50}, 1); }},
      {"reset", [&](EditScope me) { return editing->text().resetUnits(me, {50}, UnitRange::at(1)); }},
      {"paragraph", [&](EditScope me) { return editing->text().addParagraphBreak(me, 1); }},
      {"paste", [&](EditScope me) { return editing->copyPaste().pasteCopiedUnitsReplacing(me, {1}); }},
      {"place sound",
       [&](EditScope me) { return editing->stagedAudio().insertStagedAudioAtPosition(me, 1); }},
      {"move sound", [&](EditScope me) { return editing->clips().moveImport(me, 2, 5); }},
      {"delete sound", [&](EditScope me) { return editing->clips().removeImport(me, 2); }},
      {"choose a take", [&](EditScope me) { return editing->takes().selectTtsPreview(me, 1, 0); }},
      {"undo", [&](EditScope me) { return editing->undoRedo().undoLastEdit(me); }},
      {"apply", [&](EditScope me) { return editing->pendingEdits().acceptGroup(me, 1); }},
      {"discard all", [&](EditScope me) { return editing->pendingEdits().rejectPendingEdits(me); }},
      {"rename", [&](EditScope me) { return editing->compositions().renameCommit(me, 1, "Short"); }},
      {"delete composition", [&](EditScope me) { return editing->compositions().deleteCommit(me, 1); }},
      {"choose composition", [&](EditScope me) { return editing->compositions().restoreCommit(me, 2); }},
  };
};

TEST_F(EditsThatFail, AreToldOnce) {
  for (const auto& [name, edit] : edits) {
    OrvoToast::reset(clock);
    EXPECT_EQ(resultOf(edit(me())), EditResult::Failed) << name;
    EXPECT_EQ(notices().size(), 1) << name;
  }
}

TEST_F(EditsThatFail, AreNotToldWhenTheAssistantTellsOfThem) {
  EditScope assistant = me();
  assistant.compositions = session.queue().captureContext();
  for (const auto& [name, edit] : edits) {
    EXPECT_EQ(resultOf(edit(assistant)), EditResult::Failed) << name;
    EXPECT_EQ(notices(), QStringList()) << name;
  }
}

}  // namespace
