/*
 * Checks snapshots of a transcript against the plain lists of units that they are built from. The
 * cases compare lookups by place, time and id, times carried over from an earlier snapshot, runs
 * of units, the stretch between two snapshots, and blocks taken over from the one before. Each
 * case builds its own lists, so the order in which they run doesn't matter. Many expected numbers
 * follow from the pattern of `conversation`: whoever changes it has to work them out again.
 */
#include <gtest/gtest.h>

#include "bridge/transcript/transcript_builder.h"
#include "bridge/wire/bridge_errors.h"

namespace {

const QString kAnn = QStringLiteral("ann");
const QString kBob = QStringLiteral("bob");

/// Every fifth unit is a silence, every hundredth begins the turn of the other speaker.
QList<TranscriptUnitRecord> conversation(int count) {
  QList<TranscriptUnitRecord> units;
  for (int i = 0; i < count; ++i) {
    // Ids start at 1, so the unit at index 384 has id 385. Lengths vary from 100 to 106 ms, so
    // that a wrong sum shows. Unit 104, for example, is a silence of 106 ms in bob's turn.
    units.append({.id = quint64(i) + 1,
                  .text = i % 5 == 4 ? QString() : QStringLiteral("w%1").arg(i),
                  .durationMs = 100 + i % 7,
                  .isSilence = i % 5 == 4,
                  .speakerId = i / 100 % 2 == 0 ? kAnn : kBob,
                  .startsParagraph = i % 50 == 0});
  }
  return units;
}

TEST(TranscriptSnapshot, FindsUnitsByPlaceTimeAndId) {
  QList<TranscriptUnitRecord> units = conversation(1000);
  // It keeps its place and its own length but takes no time, so unit 301 starts where unit 300
  // does.
  units[300].isPendingDelete = true;
  units[300].groupId = 7;
  const TranscriptSnapshot transcript = makeTranscript(units, 3);
  ASSERT_EQ(transcript.size(), 1000u);
  EXPECT_EQ(transcript.version(), 3u);

  qint64 time = 0;
  quint32 index = 0;
  for (const TranscriptUnit& unit : transcript) {
    const TranscriptUnitRecord& record = units[index];
    const qint64 heard = record.isPendingDelete ? 0 : record.durationMs;
    ASSERT_EQ(unit.index(), index);
    ASSERT_EQ(unit.text(), record.text);
    ASSERT_EQ(unit.speakerId(), record.speakerId);
    ASSERT_EQ(unit.startMs(), time);
    ASSERT_EQ(unit.endMs(), time + heard);
    ASSERT_EQ(unit.durationMs(), record.durationMs);
    ASSERT_EQ(transcript[index].id(), record.id);
    ASSERT_EQ(transcript.indexOf(record.id), index);
    // A unit that isn't heard covers no time, so no time leads to it. For the others the first and
    // the last millisecond are tried: unit 1 lasts from 100 to 201, so 100 and 200 find it, while
    // 201 is already unit 2.
    if (heard > 0) {
      ASSERT_EQ(transcript.indexAt(Milliseconds(time)), index);
      ASSERT_EQ(transcript.indexAt(Milliseconds(time + heard - 1)), index);
    }
    time += heard;
    ++index;
  }
  EXPECT_EQ(index, 1000u);
  EXPECT_EQ(transcript.duration(), Milliseconds(time));
  // The end isn't part of the transcript, so its duration finds nothing, like a time below zero.
  // NaN is tried too, because every ordering comparison with it is false.
  EXPECT_EQ(transcript.indexAt(transcript.duration()), std::nullopt);
  EXPECT_EQ(transcript.indexAt(Seconds(-1)), std::nullopt);
  EXPECT_EQ(transcript.indexAt(Seconds(std::nan(""))), std::nullopt);
  EXPECT_EQ(transcript.indexOf(5000), std::nullopt);
  EXPECT_EQ(transcript.timeOf({999, 1000}).end, transcript.duration());
}

TEST(TranscriptSnapshot, ATimeStaysOnItsSound) {
  // Ten words of 100 ms each; the time lies from the middle of the fourth one to the middle of the seventh.
  QList<TranscriptUnitRecord> words;
  for (quint64 id = 1; id <= 10; ++id) words.append({.id = id, .text = "word", .durationMs = 100});
  const TranscriptSnapshot before = makeTranscript(words);
  const TimeRange time{Seconds(0.35), Seconds(0.65)};
  // Edits a copy of the words and tells where `time` lies in it. Whole milliseconds are compared,
  // since seconds held as doubles needn't be exact.
  const auto now = [&](auto edit) -> QString {
    QList<TranscriptUnitRecord> edited = words;
    edit(edited);
    const auto found = makeTranscript(edited, 2).timeNow(time, before);
    return found ? QStringLiteral("%1-%2")
                       .arg(std::lround(found->start.count() * 1000))
                       .arg(std::lround(found->end.count() * 1000))
                 : QStringLiteral("gone");
  };
  EXPECT_EQ(now([](auto&) {}), "350-650");
  EXPECT_EQ(now([](auto& list) { list.remove(0, 2); }), "150-450") << "words before it are cut";
  EXPECT_EQ(now([](auto& list) { list.remove(8, 2); }), "350-650") << "words behind it are cut";
  // The start lay in the cut word, so it moves to the cut at 300. The end loses that word's 100
  // ms: 650 becomes 550.
  EXPECT_EQ(now([](auto& list) { list.remove(3, 1); }), "300-550") << "its first word is cut";
  // The sixth to the ninth word go, so the end falls back to the cut at 500, although the tenth
  // word still follows.
  EXPECT_EQ(now([](auto& list) { list.remove(5, 4); }), "350-500") << "its last words are cut";
  // All four words that the time touches are cut: the answer is no range, not an empty one.
  EXPECT_EQ(now([](auto& list) { list.remove(3, 4); }), "gone");
  // The fifth word stays in the list but isn't heard, so the end comes 100 ms earlier, as if it
  // were cut.
  EXPECT_EQ(now([](auto& list) { list[4].isPendingDelete = true; }), "350-550");
  EXPECT_EQ(now([](auto& list) {
              list.removeFirst();
              list.removeLast();
              list[3].text = "other";
            }),
            "250-550")
      << "edits on both sides and within";

  const auto moment = [&](double seconds, qsizetype first, qsizetype count) {
    QList<TranscriptUnitRecord> edited = words;
    edited.remove(first, count);
    return std::lround(makeTranscript(edited, 2).momentNow(Seconds(seconds), before).count() * 1000);
  };
  EXPECT_EQ(moment(0.35, 0, 2), 150);
  EXPECT_EQ(moment(0.35, 3, 1), 300) << "its word is cut";
  EXPECT_EQ(moment(0.35, 3, 7), 300) << "all from there on is cut";
  // 1200 ms is 200 behind the old end at 1000. With two words cut the end is at 800, and the
  // distance is kept: 800 + 200.
  EXPECT_EQ(moment(1.2, 0, 2), 1000) << "music goes on behind the words";
}

TEST(TranscriptSnapshot, TellsRunsOfSpeakersEditsMusicAndAddedSounds) {
  QList<TranscriptUnitRecord> units = conversation(1000);
  for (int i = 190; i < 200; ++i) {  // Across the border of a block and of a turn.
    units[i].groupId = 5;
    units[i].isPendingDelete = true;
  }
  // Overlaps the loop above in 196 to 199, so one group covers 190 to 203.
  for (int i = 196; i < 204; ++i) units[i].groupId = 5, units[i].isPendingDelete = true;
  // The deleted units have no music while their neighbours do; the range expected below, 180 to
  // 210, bridges them.
  for (int i = 180; i < 210; ++i) units[i].hasMusic = i < 190 || i >= 204;
  for (int i = 600; i < 700; ++i) units[i].hasMusic = true;
  units[650].isPendingDelete = true;
  units[650].hasMusic = false;
  for (int i = 500; i < 900; ++i) units[i].topic = i < 600 ? QStringLiteral("Bees") : QStringLiteral("Honey");
  units[500].isPendingDelete = true;
  units[800].isImported = units[801].isImported = true;
  units[800].importFilename = QStringLiteral("one.wav");
  units[801].importFilename = QStringLiteral("two.wav");
  const TranscriptSnapshot transcript = makeTranscript(units);

  const auto runs = transcript.speakerRuns();
  // Ten turns of 100 units, of which the one from 800 falls into three because of its two added
  // sounds: 800, 801 and 802 to 899.
  ASSERT_EQ(runs.size(), 12u);
  EXPECT_EQ(runs[1].units, (UnitRange{100, 200}));
  EXPECT_EQ(runs[1].speakerId, kBob);
  EXPECT_EQ(runs[1].time.end, runs[2].time.start);
  EXPECT_EQ(runs.back().time.end, transcript.duration());
  EXPECT_TRUE(runs[6].isMusicLocked) << "a deleted word has no say";
  // Music lies under the end of this turn but not under its other heard units.
  EXPECT_FALSE(runs[1].isMusicLocked);
  EXPECT_EQ(transcript.importedStretches(), (std::vector<UnitRange>{{800, 801}, {801, 802}}));
  EXPECT_EQ(transcript.musicRanges(), (std::vector<UnitRange>{{180, 210}, {600, 700}}));
  // One group makes two runs, since the speaker changes at 200. The border of the blocks at 192
  // splits nothing.
  EXPECT_EQ(transcript.pendingRuns(),
            (std::vector<TranscriptSnapshot::PendingRun>{{5, false, {190, 200}}, {5, false, {200, 204}}}));
  // Unit 500 is pending deletion, so its topic starts at 501.
  EXPECT_EQ(transcript.topics(), (std::vector<TranscriptSnapshot::Topic>{{QStringLiteral("Bees"), 501},
                                                                         {QStringLiteral("Honey"), 600}}));
}

TEST(TranscriptSnapshot, TellsTheStretchThatAnEditChanged) {
  const QList<TranscriptUnitRecord> units = conversation(1000);
  const TranscriptSnapshot older = makeTranscript(units);
  const auto changeAfter = [&](auto edit) {
    QList<TranscriptUnitRecord> edited = units;
    edit(edited);
    // In the result the first range counts units of the older snapshot, the second those of the
    // edited one.
    return makeTranscript(edited).changeSince(older);
  };
  using Change = TranscriptSnapshot::Change;
  EXPECT_TRUE(changeAfter([](auto&) {}).isEmpty());
  EXPECT_EQ(changeAfter([](auto& edited) { edited.remove(400, 3); }), (Change{{400, 403}, {400, 400}}));
  EXPECT_EQ(changeAfter([](auto& edited) { edited.insert(0, {.id = 9999}); }), (Change{{0, 0}, {0, 1}}));
  EXPECT_EQ(changeAfter([](auto& edited) { edited.clear(); }), (Change{{0, 1000}, {0, 0}}));
  EXPECT_EQ(changeAfter([](auto& edited) { edited.last().hasMusic = true; }),
            (Change{{999, 1000}, {999, 1000}}));
  // Two changes far apart make one stretch, with the unchanged units between them inside it.
  EXPECT_EQ(changeAfter([](auto& edited) { edited[5].speakerId = kBob, edited[700].gainDb = 1; }),
            (Change{{5, 701}, {5, 701}}));
  EXPECT_EQ(older.changeSince({}), (Change{{0, 0}, {0, 1000}}));
}

TEST(TranscriptSnapshot, KeepsTheBlocksThatTheEngineNeedNotSendAgain) {
  const ApiTranscriptBlocks first = makeTranscriptBlocks(conversation(1000));
  const TranscriptSnapshot older = TranscriptSnapshot().updated(first);
  ApiTranscriptBlocks reply = makeTranscriptBlocks({{.id = 5000, .text = QStringLiteral("new")}}, 2);
  // The reply names three blocks but holds one; the other two come from `older` by their ids. With
  // 192 units in a full block that makes 192 + 1 + 192 = 385.
  reply.blockIds = {first.blockIds[0], reply.blockIds[0], first.blockIds[2]};
  const TranscriptSnapshot next = older.updated(reply);
  EXPECT_EQ(next.size(), 385u);
  EXPECT_EQ(next[192].text(), QStringLiteral("new"));
  // The kept block now starts at index 193 instead of 384, and its first unit still has its id.
  EXPECT_EQ(next[193].id(), 385u);
  EXPECT_EQ(next[193].time().start, next[192].time().end);
  // An empty snapshot can't supply the two blocks that the reply only names.
  EXPECT_THROW(TranscriptSnapshot().updated(reply), BridgeError);
}

}  // namespace
