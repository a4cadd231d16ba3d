// Everything at once: operations that are started without waiting for each other and stopped on the way,
// while words are spoken, compositions are chosen and the recording is left and opened again.
#include <QRandomGenerator>
#include <QSet>

#include "app/state/editing/history/compositions.h"
#include "app/state/editing/history/pause_rules.h"
#include "app/state/editing/history/pending_edits.h"
#include "app/state/editing/history/undo_redo.h"
#include "app/state/editing/playback/transport.h"
#include "app/state/editing/sound/clips.h"
#include "app/state/editing/sound/levels.h"
#include "app/state/editing/sound/treatments.h"
#include "app/state/editing/testing/scripted_voice.h"
#include "app/state/editing/testing/stored_recording.h"
#include "app/state/editing/text/copy_paste.h"
#include "app/state/editing/text/corrections.h"
#include "app/state/editing/text/text_edits.h"

namespace {

// Operations go through follow(), which counts them, so that rest() can wait until the last has
// ended. The sets of words tell in the end whether a word went away that no step had named.
struct RandomEdits : StoredRecording {
  /// Another one with --gtest_random_seed.
  QRandomGenerator random{quint32(17 + testing::UnitTest::GetInstance()->random_seed())};
  ScriptedVoice voice;
  // Its token goes to the operations of each step, so one cancel() stops all that were started
  // since the last one.
  CancellationSource stop;
  // The words at the start, and those that steps were about to delete, cut or replace. Both hold
  // texts, not units: naming one "and" excuses every "and".
  QSet<QString> original, named;
  int running = 0;
  SharedResult<> ended;  ///< Of the next one that ends.

  bool opens() {
    if (!StoredRecording::opens()) return false;
    voice.delay = 20;
    // Belongs to the session, so it is set again for each new editor that opens.
    resultOf(editing->session()
                 .engine(editing->scope())
                 .setTtsConfig(voice.server.url().toString(), "token", {}, true));
    return true;
  }
  // From 0 up to but without the end. An end of 0 gives 0.
  quint64 below(quint64 end) { return end == 0 ? 0 : random.bounded(end); }
  template <class T>
  Task<> follow(Task<T> operation) {
    // The operation was taken by value, so it lives in this coroutine and not in step(), which
    // returns at once.
    ++running;
    try {
      co_await operation;
    } catch (const std::exception& error) {
      // Whatever std::exception comes out fails the test, from a cancelled operation too. The
      // count still goes down, or rest() would wait forever.
      ADD_FAILURE() << error.what();
    }
    --running;
    // A fresh result is in place before the old one wakes rest(). Were the old one still there,
    // rest() would find it already set and spin. The count is lowered first for the same reason.
    std::exchange(ended, {}).set();
  }
  // Units pending deletion count wherever they lie. Too many words here only make the last check
  // more lenient.
  QSet<QString> wordsIn(TimeRange time) const {
    QSet<QString> words;
    for (const TranscriptUnit& unit : state().transcript)
      if (unit.time().overlaps(time) || unit.isPendingDelete()) words << unit.text().toString();
    return words;
  }

  /// Starts one operation.
  void step() {
    EditScope me = editing->scope();
    me.cancellation = stop.token();
    const TranscriptSnapshot& transcript = state().transcript;
    if (transcript.isEmpty()) return;
    const quint64 at = below(transcript.size());
    // One to three units, cut off at the end: of 10 units, at 8 with 2 more gives min(10, 9) = 9.
    const quint64 last = std::min<quint64>(at + below(3), transcript.size() - 1);
    // Only the two ends are listed: 3 to 5 gives {3, 5}, without 4. note() names 4 as well.
    const QList<quint64> indices = at == last ? QList{at} : QList{at, last};
    const QList<CompositionInfo>& compositions = state().history.compositions;
    // The list must hold at least one, as below() gives index 0 for an empty one too.
    const quint64 composition = compositions[qsizetype(below(compositions.size()))].commitId;
    // Must be called before the operation starts, since that may change the transcript that is
    // read here.
    const auto note = [&] {
      for (quint64 i = at; i <= last; ++i) named << transcript[quint32(i)].text().toString();
    };
    // One step in 20 stops what runs. The scope above already holds the old token, so this step's
    // own operation starts out cancelled; the next step gets the new source.
    if (below(20) == 0) std::exchange(stop, {}).cancel();
    // 0 to 25: deletion has three numbers of the 26, and default stands for 25 alone.
    switch (below(26)) {
      case 0:
      case 1:
      case 2:
        note();
        return void(follow(editing->text().deleteAtIndices(me, indices)));
      case 3: {
        const TimeRange time{transcript[quint32(at)].time().start,
                             transcript[quint32(at)].time().start + Seconds(0.3)};
        // 0.3 seconds can reach past the chosen word into the next ones, so words are named by
        // time and not by index.
        named += wordsIn(time);
        return void(follow(editing->text().cutTimeRange(me, time)));
      }
      case 4:
        return void(follow(editing->text().insertSilence(me, at, Milliseconds(200))));
      case 5:
        return void(follow(editing->text().assignSpeakerAtIndices(me, indices, "cccc")));
      case 6:
        return void(follow(editing->text().addParagraphBreak(me, at)));
      case 7:
        // Copying gives no task to follow. The range includes the last unit, unlike the two ends
        // in the indices.
        return editing->copyPaste().copyUnitsForStateRange(UnitRange::through(at, last), "copy");
      case 8:
        return void(follow(editing->copyPaste().pasteCopiedUnitsAfter(me, at)));
      case 9:
        note();
        return void(follow(editing->copyPaste().pasteCopiedUnitsReplacing(me, indices)));
      case 10:
        note();
        return void(follow(editing->corrections().replaceAtIndices(me, indices, "other", below(2) == 0)));
      // Names nothing: a word that goes away here must have been named by the step that proposed
      // its removal, or the last check fails.
      case 11:
        return void(follow(editing->pendingEdits().acceptPendingEdits(me)));
      case 12:
        return void(follow(editing->pendingEdits().rejectPendingEdits(me)));
      case 13:
        return void(follow(editing->undoRedo().undoLastEdit(me)));
      case 14:
        return void(follow(editing->undoRedo().redoLastEdit(me)));
      case 15:
        return void(follow(editing->clips().setUnitGainDb(me, at, {-3})));
      case 16:
        return void(follow(editing->levels().setSpeakerGain(me, "aaaa", {-double(below(20))})));
      case 17:
        editing->transport().scrubToTime(me, transcript[quint32(at)].time().start);
        return;
      case 18:
        return void(follow(editing->transport().setPlayback(
            me, below(2) == 0 ? PlaybackAction::Play : PlaybackAction::Pause)));
      case 19:
        if (const auto group = transcript[quint32(at)].groupId())
          follow(editing->pendingEdits().acceptGroup(me, *group));
        return;
      case 20:
        // One in 8 of these steps, so about one in 208 of all.
        if (below(8) == 0) follow(editing->compositions().deleteCommit(me, composition));
        return;
      case 21:
        // The size is the one shown now; compositions that running operations are still making
        // don't count yet.
        if (below(8) == 0 && compositions.size() < 8)
          follow(editing->compositions().duplicateCommit(me, composition, "copy"));
        return;
      case 22:
        if (below(4) > 0) return;
        return void(follow(editing->compositions().restoreCommit(me, composition)));
      case 23:
        return void(
            follow(editing->pauseRules().shortenPauses(me, {.longerThanMs = 90, .targetDurationMs = 50})));
      case 24:
        if (below(4) > 0) return;
        return void(follow(editing->treatments().setWordVolumeCorrectionEnabled(
            me, !state().sound.treatments.wordVolumeCorrectionEnabled)));
      default:
        if (below(8) > 0 || compositions.size() > 6) return;
        return void(follow(editing->compositions().createCommit(me, "copy")));
    }
  }
  // Each result stands for one end only, so the count is looked at again after each.
  Task<> rest() {
    while (running > 0) co_await ended;
  }

  /// As the engine lists them, and as the state shows them.
  QStringList listed() const {
    QStringList units;
    for (const ApiSpeakerGroup& group :
         resultOf(editing->session().engine(editing->scope()).getSpeakerGroups()))
      for (const ApiWordEntry& word : group.words) units << lookOf(word, group.speakerId.value_or(QString()));
    return units;
  }
  QStringList shown() const {
    QStringList units;
    // Put into the engine's own type, so that both lists are written by lookOf() and differ only
    // where the units do.
    for (const TranscriptUnit& unit : state().transcript)
      units << lookOf({.stateIndex = unit.index(),
                       .unitId = unit.id(),
                       .text = unit.text().toString(),
                       .startMs = unit.startMs(),
                       .endMs = unit.endMs(),
                       .isPendingInsert = unit.isPendingInsert(),
                       .isPendingDelete = unit.isPendingDelete(),
                       .groupId = unit.groupId()},
                      unit.speakerId());
    return units;
  }
  // A unit 7 at index 2, proposed in group 3, becomes "2 7 and 100 250 aaaa added by 3". No group
  // is written as 0.
  static QString lookOf(const ApiWordEntry& unit, const QString& speaker) {
    QStringList look = {QString::number(unit.stateIndex), QString::number(unit.unitId), unit.text,
                        QString::number(unit.startMs),    QString::number(unit.endMs),  speaker};
    if (unit.isPendingInsert) look << "added by";
    if (unit.isPendingDelete) look << "removed by";
    return (look << QString::number(unit.groupId.value_or(0))).join(u' ');
  }
};

TEST_F(RandomEdits, DeleteNothingThatWasntMeantAndLeaveTheEditorAtRest) {
  ASSERT_TRUE(opens());
  // Taken once, before the first step: later rounds are measured against the same words, while the
  // named ones add up.
  for (const TranscriptUnit& unit : state().transcript) original << unit.text().toString();
  for (int round = 0; round < 8; ++round) {
    SCOPED_TRACE(round);
    for (int i = 0; i < 250; ++i) {
      step();
      // Only after one step in five on average, so that several operations are under way together.
      if (below(5) == 0) QCoreApplication::processEvents();
    }
    // In rounds 2 and 5 the next editor opens while the old one is still closing, with operations
    // unfinished. rest() then waits for those of both.
    if (round % 3 == 2) {
      auto closing = editing->close();
      editing = newEditing();
      ASSERT_TRUE(opens());
      resultOf(std::move(closing));
    }
    // Before the lists are compared, as a running operation could change one between the two
    // readings.
    resultOf(rest());
    const QStringList left = shown();
    EXPECT_EQ(left, listed());
    // This time closing is waited for, so the new editor must show the same from what was stored,
    // with ids, times and proposals.
    resultOf(editing->close());
    editing = newEditing();
    ASSERT_TRUE(opens());
    EXPECT_EQ(shown(), left) << "in the project that was kept";
    EXPECT_FALSE(state().busy.isBusy);
    QSet<QString> here;
    for (const TranscriptUnit& unit : state().transcript) here << unit.text().toString();
    // Of {a, b, c} with a still here and b named, c is left over and fails the test. Words pending
    // deletion are still here.
    EXPECT_EQ((original - here - named).values(), QStringList());
  }
}

}  // namespace
