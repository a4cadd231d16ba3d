/*
 * Checks the comparison of transcripts, dragged deletions and pause edits. A random series of
 * edits is checked against a rule, that words outside the reported differences look alike, and the
 * other tests use small written transcripts or exact numbers. lookOf() turns a word into text, and
 * expectTrueDifference() uses it on both the single difference and the list.
 */
#include "ui_kit/views/editor/model/shown_transcript.h"

#include <gtest/gtest.h>

#include <random>

#include "ui_kit/views/editor/model/testing/words.h"
#include "ui_kit/views/editor/model/transcript_diff.h"

namespace {

/// Everything that a word shows, but not where it stands.
std::string lookOf(const ShownTranscript& transcript, int index) {
  // Indexes and times are left out, since they shift with any edit before the word. The letter at
  // the end of the edit keeps a change and a group with the same id apart.
  const TranscriptWord word = transcript.word(index);
  const QString edit = !word.edit ? QString()
                                  : std::visit([](auto id) { return id.text(); }, *word.edit) +
                                        (word.isAppliedChange() ? u'c' : u'g');
  return QStringLiteral("%1 %2 %3 %4%5 %6")
      .arg(word.text, word.unitId.text(), edit)
      .arg(int(word.isPendingDelete))
      .arg(int(word.isPendingInsert))
      .arg(transcript.segments()[transcript.segmentOf(index)].speakerId)
      .toStdString();
}

/// What lies outside the difference must look the same.
void expectTrueDifference(const ShownTranscript& before, const ShownTranscript& now) {
  const auto [start, oldEnd, newEnd] = now.differenceFrom(before);
  ASSERT_LE(start, std::min(oldEnd, newEnd));
  // As many words must follow the difference in both versions, or the comparison from the back
  // would pair the wrong ones.
  ASSERT_EQ(before.wordCount() - oldEnd, now.wordCount() - newEnd);
  for (int i = 0; i < start; ++i) ASSERT_EQ(lookOf(before, i), lookOf(now, i)) << i;
  for (int i = newEnd; i < now.wordCount(); ++i)
    ASSERT_EQ(lookOf(before, i - newEnd + oldEnd), lookOf(now, i)) << i;

  // `moved` is by how much the words have shifted so far, so at - moved is the old index of a word
  // that stayed.
  int moved = 0, at = 0;
  for (const auto& each : now.differencesFrom(before)) {
    for (; at < each.start; ++at) ASSERT_EQ(lookOf(before, at - moved), lookOf(now, at)) << at;
    moved += each.newEnd - each.oldEnd;
    at = each.newEnd;
  }
  ASSERT_EQ(before.wordCount() + moved, now.wordCount());
  for (; at < now.wordCount(); ++at) ASSERT_EQ(lookOf(before, at - moved), lookOf(now, at)) << at;
}

}  // namespace

TEST(ShownTranscript, ADifferenceCoversAllThatLooksDifferent) {
  // The fixed seed makes a failure repeatable.
  std::mt19937 random(5);
  const QList<TranscriptUnitRecord> original =
      unitsOf("a: one two 0.5s three four b: five six a: seven eight nine ten");
  const ShownTranscript unedited(makeTranscript(original));
  QList<TranscriptUnitRecord> units = original;
  ShownTranscript last = unedited;
  for (int step = 0; step < 2000; ++step) {
    const auto at = qsizetype(random() % quint64(units.size() + 1));
    // At least four units always remain, so the deletion below, which ends at 4 at most, lies
    // within the snapshot.
    if (random() % 2 == 0 && at < units.size() && units.size() > 4) {
      units.removeAt(at);
    } else if (units.size() < 20) {
      units.insert(at, {.id = 100 + quint64(step), .text = "new", .speakerId = random() % 2 ? "a" : "b"});
    }
    ShownTranscript next(makeTranscript(units));
    // Changes are built against the unedited version but compared with the last step, so marks and
    // removed words come, go and shift between the two.
    if (random() % 2 == 0)
      next = next.withChanges(std::make_shared<TranscriptChanges>(TranscriptDiff::build(next, unedited)));
    if (random() % 4 == 0) next = next.withDeletion({7}, {1, 2 + quint32(random() % 3)});
    expectTrueDifference(last, next);
    if (HasFatalFailure()) return;
    last = next;
  }
}

TEST(ShownTranscript, EditsApartFromEachOtherAreDifferencesOfTheirOwn) {
  QList<TranscriptUnitRecord> units = unitsOf(QString("word ").repeated(1000));
  const ShownTranscript before(makeTranscript(units));
  units[800].isPendingDelete = true;
  units.insert(600, {.id = 9999});
  units.remove(400, 100);  // Too many to look for what stands behind them.
  units.remove(30, 2);
  units[5].hasMusic = true;
  // The 100 removed words exceed the search, so all from there to the pending deletion is one
  // difference. It starts at 400 - 2 = 398. Its old end is 801 - 2 = 799, its new end 801 + 1 -
  // 100 - 2 = 700.
  EXPECT_EQ(ShownTranscript(makeTranscript(units)).differencesFrom(before),
            (ShownTranscript::Differences{{5, 6, 6}, {30, 32, 30}, {398, 799, 700}}));
}

TEST(ShownTranscript, ADraggedDeletionTakesWordsInAndGivesThemBack) {
  const ShownTranscript transcript = transcriptOf("a: one -two- -three- four +five+2");
  EXPECT_EQ(shownText(transcript.withDeletion({1}, {0, 2})), "a: -one- -two- three four +five+");
  // The range also covers "five", but that belongs to group 2 and stays an insertion.
  EXPECT_EQ(shownText(transcript.withDeletion({1}, {2, 5})), "a: one two -three- -four- +five+");
  EXPECT_EQ(transcript.withDeletion({1}, {0, 2}).wordsOf(GroupId{1}), (std::vector<WordRange>{{0, 2}}));
}

TEST(ShownTranscript, AnEditSetsOnlyPausesWhenItTouchesNothingElse) {
  EXPECT_TRUE(transcriptOf("one -2s- +0.5s+ two").setsOnlyPauses({1}));
  EXPECT_TRUE(transcriptOf("one +0.5s+ two").setsOnlyPauses({1}));
  EXPECT_FALSE(transcriptOf("one -2s- +0.5s+ -two-").setsOnlyPauses({1}));
  // A pause that is deleted with no new one in its place doesn't count as setting a length.
  EXPECT_FALSE(transcriptOf("one -2s- two").setsOnlyPauses({1}));
}
