/*
 * Checks what a shown breath makes of an occurrence: its change texts, its limits for volume and
 * length, and how a kept one behaves. The cases start from one likely, reduced breath and vary
 * only what matters to them.
 */
#include "app/state/sound_tools/repair/shown_breath.h"

#include <gtest/gtest.h>

#include "testing/print_text.h"

namespace {

// The length is fixed at 300 ms, far enough from the shortest that it can still be shortened.
BreathOccurrence breathWith(double gainDb, quint64 shortenedMs, bool volumeChanged, bool lengthChanged) {
  BreathOccurrence breath;
  breath.review = QStringLiteral("likely");
  breath.treatment = QStringLiteral("reduce");
  breath.canReduce = breath.canShorten = true;
  breath.gainDb = float(gainDb);
  breath.durationMs = 300;
  breath.shortenedMs = shortenedMs;
  breath.volumeChanged = volumeChanged;
  breath.lengthChanged = lengthChanged;
  return breath;
}

// The second case sets the flags without amounts and the third gives amounts without flags.
// Neither may show a chip, so only the separator is left.
TEST(ShownBreath, TellsOnlyWhatWasChanged) {
  const struct {
    BreathOccurrence breath;
    const char* chips;
  } cases[] = {{breathWith(-6, 40, true, true), "-40 ms, -6 dB"},
               {breathWith(0, 0, true, true), ", "},
               {breathWith(-6, 40, false, false), ", "}};
  for (const auto& [breath, chips] : cases) {
    const ShownBreath shown(breath);
    EXPECT_EQ(shown.lengthChange + ", " + shown.volumeChange, chips);
  }
  EXPECT_EQ(ShownBreath(cases[0].breath).description, "Likely breath candidate, reduced");
}

TEST(ShownBreath, CanBeChangedUpToItsLimits) {
  // The two ends of the volume range: -30 dB can't go lower, and 0 dB can't go higher.
  const ShownBreath quietest(breathWith(-30, 0, true, false)), loudest(breathWith(0, 0, false, false));
  EXPECT_FALSE(quietest.canQuieten);
  EXPECT_EQ(quietest.quietestReason, "This breath is at the minimum volume");
  EXPECT_TRUE(quietest.canRaise && quietest.canResetVolume);
  EXPECT_TRUE(loudest.canQuieten && loudest.canShorten);
  EXPECT_FALSE(loudest.canRaise || loudest.canLengthen);
  BreathOccurrence shortest = breathWith(0, 200, false, true);
  // At 80 ms there is nothing left to take off, although canShorten is set on the occurrence.
  shortest.durationMs = 80;
  EXPECT_FALSE(ShownBreath(shortest).canShorten);
}

TEST(ShownBreath, ThatIsKeptCanBeLetGoOfAgain) {
  BreathOccurrence kept = breathWith(0, 0, false, false);
  kept.treatment = QStringLiteral("keep");
  kept.keepShown = true;
  const ShownBreath shown(kept);
  EXPECT_TRUE(shown.isKept && shown.canKeep && shown.showsKept);
  // Neither has a chip, so the lock alone makes the difference.
  EXPECT_GT(shown.width(), ShownBreath(breathWith(0, 0, false, false)).width());
}

}  // namespace
