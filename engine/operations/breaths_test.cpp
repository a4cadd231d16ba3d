// Breaths through the bridge, as the application sees them.
#include "testing/heard_project.h"

namespace {

/// Recorded speech with a breath of 0.3 s inserted in each of two of its pauses.
class Breaths : public HeardProject {
 protected:
  void SetUp() override {
    HeardProject::SetUp();
    Samples samples = recordedSpeech();
    // The later pause comes first: each insertion lengthens the sound by 0.3 s, and the other
    // order would shift the second position.
    for (const double pause : {21.73, 9.6}) insertBreath(samples, pause);
    // The words leave gaps of 550 and 560 ms around the two breaths, well above the shortest gap
    // that is scanned.
    record(samples, {{830, 9500}, {10050, 21900}, {22460, 40600}});
  }
};

/// What there is to know of each, in order. Records with lists are never equal.
QStringList told(const WireList<ApiBreathOccurrence>& breaths) {
  QStringList told;
  for (const ApiBreathOccurrence& breath : breaths) {
    // Leaves out the unit ids and indexes, so only what a user would notice is compared.
    told << QStringLiteral("%1 %2 %3 ms at %4 s, %5 dB, %6 ms shorter")
                .arg(breath.eventId, breath.treatment)
                .arg(breath.durationMs)
                .arg(breath.timelineStart)
                .arg(breath.gainDb)
                .arg(breath.shortenedMs);
  }
  return told;
}

TEST_F(Breaths, AreFoundTreatedTakenBackAndSaved) {
  const OrvoEditorHandle project = import();
  EXPECT_TRUE(resultOf(project.breathScanNeeded()));
  const auto found = resultOf(project.scanBreaths(breathModel_, project.getBreathScanGeneration()));
  ASSERT_EQ(found.size(), 2);
  EXPECT_NEAR(found[0].start, 9.6, 0.05);
  // The later breath was inserted at 21.73 s, moved on by 0.3 s through the earlier one, and lasts
  // 0.3 s: it ends at 22.33 s.
  EXPECT_NEAR(found[1].end, 22.33, 0.05);
  EXPECT_FALSE(resultOf(project.breathScanNeeded()));
  EXPECT_EQ(project.getBreathScanProgress(), 1);

  const auto treat = [&](const ApiBreathOccurrence& breath, const char* action) {
    resultOf(project.treatBreath(breath.stateIndex, breath.unitId, QLatin1String(action), breath.eventId, 1));
  };
  const auto breaths = [&] { return resultOf(project.getBreaths()); };
  const double before = resultOf(project.getTotalDuration());
  EXPECT_EQ(resultOf(project.setBreathReduction(QStringLiteral("medium"), 0)).commitId, 1u);
  treat(breaths()[0], "keep");
  treat(breaths()[1], "reduce_length");
  // A kept breath escapes the level "medium", while the other follows it.
  EXPECT_EQ(breaths()[0].gainDb, 0);
  EXPECT_EQ(breaths()[1].gainDb, -12);
  EXPECT_EQ(breaths()[1].shortenedMs, 100u);
  treat(breaths()[1], "remove");
  EXPECT_EQ(breaths().size(), 1);
  const auto removed = resultOf(project.getRemovedBreaths());
  ASSERT_EQ(removed.size(), 1);
  // The whole recorded breath is missing, not just what was left after shortening, as the duration
  // was measured before any treatment.
  EXPECT_NEAR(before - resultOf(project.getTotalDuration()), removed[0].end - removed[0].start, 1e-4);

  const OrvoEditorHandle loaded = reopened(project);
  EXPECT_FALSE(resultOf(loaded.breathScanNeeded()));
  EXPECT_EQ(told(resultOf(loaded.getBreaths())), told(breaths()));
  EXPECT_EQ(told(resultOf(loaded.getRemovedBreaths())), told(removed));
  EXPECT_EQ(resultOf(loaded.getBreathPreset()).level, QStringLiteral("medium"));

  treat(removed[0], "restore");
  EXPECT_EQ(breaths()[1].shortenedMs, 0u);
  EXPECT_EQ(breaths()[1].gainDb, 0) << "as it was recorded, also when all breaths are turned down";
  // The level and the four treatments make five steps. The scan isn't among them: its findings are
  // still there afterwards.
  for (int step = 0; step < 5; ++step) resultOf(project.undo());
  EXPECT_EQ(told(breaths()), told(found));
  EXPECT_EQ(resultOf(project.getBreathPreset()).level, QStringLiteral("off"));
}

}  // namespace
