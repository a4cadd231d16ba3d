/*
 * Checks what TranscriptDiff makes of two transcripts, the one now and the original. The first
 * tests take both from one pool of units by their numbers, and compare the shown text and the
 * restore targets with strings. In the shown text -word- was taken out and +word+ was added; a
 * target reads as "put 3 at 3 for 2-2". The places in a target count the units of the transcript
 * as it is now, pauses included.
 */
#include "ui_kit/views/editor/model/transcript_diff.h"

#include <gtest/gtest.h>

#include "testing/print_text.h"
#include "ui_kit/views/editor/model/testing/words.h"

namespace {

/// Units by the numbers of their ids: "1 2 9" takes them from `pool`.
ShownTranscript pick(const QList<TranscriptUnitRecord>& pool, const QString& ids) {
  // The numbers count from 1 and the pool from 0, so a number must lie between 1 and the pool's
  // size. A unit picked for both transcripts has the same id in both.
  QList<TranscriptUnitRecord> units;
  for (const QString& id : ids.split(u' ', Qt::SkipEmptyParts)) units << pool[id.toInt() - 1];
  return ShownTranscript(makeTranscript(units));
}

QString textOf(const TranscriptRestoreTarget& target) {
  QStringList ids;
  for (const UnitId unit : target.unitIds) ids << unit.text();
  // Without ids two blanks stay side by side, as in "put  at 1 for 1-1": nothing comes back, and
  // the unit at 1 is only taken out.
  QString text = QStringLiteral("put %1 at %2").arg(ids.join(u',')).arg(target.insertAtStateIndex);
  if (target.replaceRange)
    text += QStringLiteral(" for %1-%2").arg(target.replaceRange->first).arg(target.replaceRange->last());
  return text;
}

}  // namespace

TEST(TranscriptDiff, ShowsWhatWasTakenOutAndAddedAndHowToTakeItBack) {
  // Units 1 to 9 are the recording, the others came later.
  auto pool = unitsOf("a: the quick brown 0.5s fox b: jumps over it a: now red very 0.2s a: Jingle");
  // Unit 13 becomes an imported sound. It is shown as a segment of its own, so the words of a that
  // follow it begin with "a:" again.
  pool.last().isImported = true;
  const QString original = "1 2 3 4 5 6 7 8 9";
  // For the replaced word, the units now are 1 2 10 4 and so on: red (10) stands at 2, and brown
  // (3) goes in behind it, at 3, while the range 2-2 is taken out.
  const struct {
    const char *what, *current, *shown;
    QStringList restores;
  } cases[] = {
      {"nothing", "1 2 3 4 5 6 7 8 9", "a: the quick brown 0.5s fox b: jumps over it a: now", {}},
      {"a shorter pause", "1 2 3 5 6 7 8 9", "a: the quick brown fox b: jumps over it a: now", {}},
      {"a deleted word",
       "1 3 4 5 6 7 8 9",
       "a: the -quick- brown 0.5s fox b: jumps over it a: now",
       {"put 2 at 1"}},
      {"words deleted at the end",
       "1 2 3 4 5 6 7",
       "a: the quick brown 0.5s fox b: jumps over -it- a: -now-",
       {"put 8 at 7", "put 9 at 7"}},
      {"a passage with its pause",
       "1 2 6 7 8 9",
       "a: the quick -brown- -fox- b: jumps over it a: now",
       {"put 3,5 at 2"}},
      {"a word beside a pause that has another length now",
       "1 2 12 5 6 7 8 9",
       "a: the quick 0.2s -brown- fox b: jumps over it a: now",
       {"put 3 at 3"}},
      {"a replaced word",
       "1 2 10 4 5 6 7 8 9",
       "a: the quick -brown- +red+ 0.5s fox b: jumps over it a: now",
       {"put 3 at 3 for 2-2"}},
      {"an added word",
       "1 11 2 3 4 5 6 7 8 9",
       "a: the +very+ quick brown 0.5s fox b: jumps over it a: now",
       {"put  at 1 for 1-1"}},
      {"a passage behind an imported sound",
       "1 13 5 6 7 8 9",
       "a: the a: Jingle a: -quick- -brown- fox b: jumps over it a: now",
       {"put 2,3 at 2"}},
      {"words on both sides of a pause and an imported sound",
       "1 2 4 13 6 7 8 9",
       "a: the quick -brown- 0.5s a: Jingle a: -fox- b: jumps over it a: now",
       {"put 3 at 2", "put 5 at 4"}},
      {"all behind an imported sound",
       "1 2 3 4 5 6 7 13",
       "a: the quick brown 0.5s fox b: jumps over a: Jingle b: -it- a: -now-",
       {"put 8 at 8", "put 9 at 8"}},
      {"a late phrase moved to the front",
       "8 9 1 2 3 4 5 6 7",
       "b: +it+ a: +now+ the quick brown 0.5s fox b: jumps over -it- a: -now-",
       {"put  at 0 for 0-1", "put 8 at 9", "put 9 at 9"}},
  };
  for (const auto& [what, current, shown, restores] : cases) {
    SCOPED_TRACE(what);
    const ShownTranscript now = pick(pool, current);
    // The transcript as it is now comes first and the original second. The other way round, an
    // added word would count as one taken out.
    const auto changes =
        std::make_shared<TranscriptChanges>(TranscriptDiff::build(now, pick(pool, original)));
    EXPECT_EQ(shownText(now.withChanges(changes)), shown);
    QStringList found;
    for (const TranscriptRestoreTarget& target : changes->targets) found << textOf(target);
    // The order of the targets is left open. Sorting makes the lists comparable, so the expected
    // ones above must stand in the order of their text.
    found.sort();
    EXPECT_EQ(found, restores);
  }
}

TEST(TranscriptDiff, LeavesThePausesOfMovedWordsToTheEngine) {
  // Units 5 to 8 (three, 0.1s, four, 0.3s) have moved to the front. The targets name the words 5
  // and 7 without the pause 6, and the range 0-2 ends before the pause 8, which stands at 3.
  const auto pool = unitsOf("a: one 0.2s two 1.2s b: three 0.1s four 0.3s five");
  QStringList restores;
  for (const auto& target :
       TranscriptDiff::build(pick(pool, "5 6 7 8 1 2 3 4 9"), pick(pool, "1 2 3 4 5 6 7 8 9")).targets)
    restores << textOf(target);
  restores.sort();
  EXPECT_EQ(restores, (QStringList{"put  at 0 for 0-2", "put 5,7 at 8"}));
}

TEST(TranscriptDiff, WhatWasTakenOutStandsInItsParagraphAndLeavesTheOthersTheirTimes) {
  auto units = unitsOf("a: one two | three four b: five a: six");
  const ShownTranscript original(makeTranscript(units));
  units[3].startsParagraph = true;  // In place of the word before, which goes.
  units.remove(2);
  // The first removal has moved the rest up by one, so 3 is five here and no longer four.
  units.remove(3);
  const ShownTranscript now(makeTranscript(units));
  const auto changes = std::make_shared<TranscriptChanges>(TranscriptDiff::build(now, original));
  const ShownTranscript shown = now.withChanges(changes);
  ASSERT_EQ(shownText(shown), "a: one two -three- four b: -five- a: six");
  // In the edited units four begins the paragraph. With three shown before it again, the break
  // must stand at three and not at both.
  EXPECT_TRUE(shown.word(2).paragraphStart);
  EXPECT_FALSE(shown.word(3).paragraphStart);
  // The last segment still begins with six: the words shown as taken out before it don't change
  // its start.
  EXPECT_EQ(shown.segments()[2].start, shown.word(5).start);
}

TEST(TranscriptDiff, PendingEditsStayWhatTheyAre) {
  const ShownTranscript now = transcriptOf("one -two- +due+ three");
  const TranscriptChanges changes = TranscriptDiff::build(now, transcriptOf("one two"));
  EXPECT_EQ(shownText(now.withChanges(std::make_shared<TranscriptChanges>(changes))),
            "one -two- +due+ +three+");
  // The one target belongs to three, which the original lacks. The pending -two- and +due+ keep
  // their marks and get none.
  EXPECT_EQ(changes.targets.size(), 1);
}

TEST(TranscriptDiff, ASelectionFindsTheUnitsBehindAWholePhraseOnly) {
  const auto pool = unitsOf("one two three four five neu neuer");
  const ShownTranscript original = pick(pool, "1 2 3 4 5");
  const ShownTranscript now = pick(pool, "1 6 7 4 5");
  const auto behind = [&](qint64 first, qint64 last) -> std::optional<QString> {
    const auto units =
        TranscriptDiff::originalUnitsForSelection(now, original, UnitRange::through(first, last));
    if (!units) return {};
    QStringList ids;
    for (const UnitId unit : *units) ids << unit.text();
    return ids.join(u' ');
  };
  EXPECT_EQ(behind(3, 4), "4 5");
  EXPECT_EQ(behind(1, 2), "2 3");
  EXPECT_EQ(behind(0, 3), "1 2 3 4");
  // The units 6 and 7 stand together for 2 and 3. With 6 alone nobody can tell which of the two is
  // meant, so there is no answer.
  EXPECT_EQ(behind(1, 1), std::nullopt);
  // Unit 6 was put between 3 and 4 and replaces nothing. That is an answer too: an empty list, and
  // not a missing one.
  EXPECT_EQ(TranscriptDiff::originalUnitsForSelection(pick(pool, "1 2 3 6 4 5"), original, {3, 4})->size(),
            0);
}
