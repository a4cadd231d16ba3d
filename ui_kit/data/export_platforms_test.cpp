/*
 * Checks that ten presets come down to two loudness targets, two rates, two formats and one bit
 * depth, sorted, with "Disabled" last.
 */
#include "ui_kit/data/export_platforms.h"

#include <gtest/gtest.h>

TEST(ExportSpecification, OffersEachChoiceOnce) {
  QStringList labels;
  for (const LoudnessTarget& target : ExportSpecification::allLufsTargets()) labels << target.label;
  EXPECT_EQ(labels, (QStringList{"-14 LUFS", "-16 LUFS", "Disabled"}));
  EXPECT_EQ(ExportSpecification::allSampleRates(), (QStringList{"44,100 Hz", "48,000 Hz"}));
  EXPECT_EQ(ExportSpecification::allFormats(), (QStringList{".mp3", ".wav"}));
  EXPECT_EQ(ExportSpecification::allBits(), QStringList{"24-bit"});
}
