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
    if (heard > 0) {
      ASSERT_EQ(transcript.indexAt(Milliseconds(time)), index);
      ASSERT_EQ(transcript.indexAt(Milliseconds(time + heard - 1)), index);
    }
    time += heard;
    ++index;
  }
  EXPECT_EQ(index, 1000u);
  EXPECT_EQ(transcript.duration(), Milliseconds(time));
  EXPECT_EQ(transcript.indexAt(transcript.duration()), std::nullopt);
  EXPECT_EQ(transcript.indexAt(Seconds(-1)), std::nullopt);
  EXPECT_EQ(transcript.indexAt(Seconds(std::nan(""))), std::nullopt);
  EXPECT_EQ(transcript.indexOf(5000), std::nullopt);
  EXPECT_EQ(transcript.timeOf({999, 1000}).end, transcript.duration());
}

TEST(TranscriptSnapshot, TellsRunsOfSpeakersEditsMusicAndAddedSounds) {
  QList<TranscriptUnitRecord> units = conversation(1000);
  for (int i = 190; i < 200; ++i) {  // Across the border of a block and of a turn.
    units[i].groupId = 5;
    units[i].isPendingDelete = true;
  }
  for (int i = 196; i < 204; ++i) units[i].groupId = 5, units[i].isPendingDelete = true;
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
  ASSERT_EQ(runs.size(), 12u);
  EXPECT_EQ(runs[1].units, (UnitRange{100, 200}));
  EXPECT_EQ(runs[1].speakerId, kBob);
  EXPECT_EQ(runs[1].time.end, runs[2].time.start);
  EXPECT_EQ(runs.back().time.end, transcript.duration());
  EXPECT_TRUE(runs[6].isMusicLocked) << "a deleted word has no say";
  EXPECT_FALSE(runs[1].isMusicLocked);
  EXPECT_EQ(transcript.importedStretches(), (std::vector<UnitRange>{{800, 801}, {801, 802}}));
  EXPECT_EQ(transcript.musicRanges(), (std::vector<UnitRange>{{180, 210}, {600, 700}}));
  EXPECT_EQ(transcript.pendingRuns(),
            (std::vector<TranscriptSnapshot::PendingRun>{{5, false, {190, 200}}, {5, false, {200, 204}}}));
  EXPECT_EQ(transcript.topics(), (std::vector<TranscriptSnapshot::Topic>{{QStringLiteral("Bees"), 501},
                                                                         {QStringLiteral("Honey"), 600}}));
}

TEST(TranscriptSnapshot, TellsTheStretchThatAnEditChanged) {
  const QList<TranscriptUnitRecord> units = conversation(1000);
  const TranscriptSnapshot older = makeTranscript(units);
  const auto changeAfter = [&](auto edit) {
    QList<TranscriptUnitRecord> edited = units;
    edit(edited);
    return makeTranscript(edited).changeSince(older);
  };
  using Change = TranscriptSnapshot::Change;
  EXPECT_TRUE(changeAfter([](auto&) {}).isEmpty());
  EXPECT_EQ(changeAfter([](auto& edited) { edited.remove(400, 3); }), (Change{{400, 403}, {400, 400}}));
  EXPECT_EQ(changeAfter([](auto& edited) { edited.insert(0, {.id = 9999}); }), (Change{{0, 0}, {0, 1}}));
  EXPECT_EQ(changeAfter([](auto& edited) { edited.clear(); }), (Change{{0, 1000}, {0, 0}}));
  EXPECT_EQ(changeAfter([](auto& edited) { edited.last().hasMusic = true; }),
            (Change{{999, 1000}, {999, 1000}}));
  EXPECT_EQ(changeAfter([](auto& edited) { edited[5].speakerId = kBob, edited[700].gainDb = 1; }),
            (Change{{5, 701}, {5, 701}}));
  EXPECT_EQ(older.changeSince({}), (Change{{0, 0}, {0, 1000}}));
}

TEST(TranscriptSnapshot, KeepsTheBlocksThatTheEngineNeedNotSendAgain) {
  const ApiTranscriptBlocks first = makeTranscriptBlocks(conversation(1000));
  const TranscriptSnapshot older = TranscriptSnapshot().updated(first);
  ApiTranscriptBlocks reply = makeTranscriptBlocks({{.id = 5000, .text = QStringLiteral("new")}}, 2);
  reply.blockIds = {first.blockIds[0], reply.blockIds[0], first.blockIds[2]};
  const TranscriptSnapshot next = older.updated(reply);
  EXPECT_EQ(next.size(), 385u);
  EXPECT_EQ(next[192].text(), QStringLiteral("new"));
  EXPECT_EQ(next[193].id(), 385u);
  EXPECT_EQ(next[193].time().start, next[192].time().end);
  EXPECT_THROW(TranscriptSnapshot().updated(reply), BridgeError);
}

}  // namespace
