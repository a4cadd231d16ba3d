/*
 * Checks the naming and length rules with values on both sides of each limit, then the sound
 * choices and the frame rates of the source video. The cases call plain functions or local
 * objects, so they need no recording, dialog or files. Expected lengths follow from two limits,
 * 120 units for a finished name and 106 for a proposed one; changing either means reworking the
 * numbers here.
 */
#include "app/state/export/export_names.h"

#include <gtest/gtest.h>

#include "app/state/export/audio_choices.h"
#include "app/state/export/source_video.h"
#include "testing/print_text.h"

using namespace std::chrono_literals;

namespace {

TEST(ExportNames, AreSafeOnEverySystem) {
  const std::pair<QString, QString> cases[] = {{"  My: show?.  ", "My show"},
                                               {"a/b\\c\nd", "a b c d"},
                                               {"../..", "export"},
                                               {"...", "export"},
                                               {"lpt1.txt", "lpt1 export.txt"},
                                               {"Aux", "Aux export"},
                                               {"COM10", "COM10"},
                                               {".hidden", "hidden"},
                                               {"", "export"}};
  for (const auto& [text, name] : cases) EXPECT_EQ(sanitizeExportFileName(text), name) << text.toStdString();
}

TEST(ExportNames, StayShortAndWhole) {
  const QString title(1000, u'a');
  EXPECT_EQ(audioExportName(title, ".mp3", false).size(), 120);
  // 120 units less 4 for ".mp3" and 7 for " - clip" leave 109 for the title.
  EXPECT_EQ(audioExportName(title, ".mp3", true), QString(109, u'a') + " - clip.mp3");
  EXPECT_EQ(audioExportName("Talk - clip", ".wav", true), "Talk - clip.wav");
  EXPECT_EQ(transcriptExportName(title, "srt").size(), 120);
  EXPECT_EQ(timelineExportStem(title).size(), 106);
  // The headphones take two units, so a cut at three would split them.
  EXPECT_EQ(truncateToUnits(QString::fromUtf8("ab🎧"), 3), "ab");
  EXPECT_EQ(truncateToUnits("ab. cd", 4), "ab");
  // Fits without a cut, so its dot stays; the line above loses the dot because it was cut.
  EXPECT_EQ(truncateToUnits("ab.", 3), "ab.");
}

TEST(ExportNames, AreProposedFromTitleAndComposition) {
  EXPECT_EQ(defaultExportFileName({}, "Talk: one"), "Talk: one");
  EXPECT_EQ(defaultExportFileName("Short", "Talk"), "Talk - Short");
  EXPECT_EQ(defaultExportFileName("///", "Talk"), "Talk");
  // 95 is the longest composition name that still shares the space with a title; one unit more,
  // and it stands alone.
  EXPECT_EQ(defaultExportFileName(QString(95, u'n'), QString(50, u't')),
            QString(8, u't') + " - " + QString(95, u'n'));
  EXPECT_EQ(defaultExportFileName(QString(96, u'n'), "Talk"), QString(96, u'n'));
}

TEST(ExportNames, EndInTheExtensionOnce) {
  EXPECT_EQ(ensureExportPathExtension("/a.MP3", ".mp3"), "/a.MP3");
  EXPECT_EQ(ensureExportPathExtension("/a", "mp3"), "/a.mp3");
  // The ".2" is part of the name: an ending is added, never exchanged.
  EXPECT_EQ(ensureExportPathExtension("/show v1.2", ".mp3"), "/show v1.2.mp3");
}

TEST(ExportLength, IsThatOfWhatIsExported) {
  const QList<CompositionInfo> compositions = {{.name = "raw", .durationSeconds = 9, .isRaw = true},
                                               {.commitId = 5, .name = "Short", .durationSeconds = 4.0006}};
  EXPECT_EQ(resolveExportDuration(ExportRange{1000, 3500}, 5, compositions, 9), 2500ms);
  // 4.0006 seconds are 4,000.6 ms, which round up.
  EXPECT_EQ(resolveExportDuration({}, 5, compositions, 9), 4001ms);
  // Without an id the total of 8 seconds counts, not the 9 of the raw entry.
  EXPECT_EQ(resolveExportDuration({}, {}, compositions, 8), 8000ms);
  EXPECT_EQ(resolveExportCompositionName(5, compositions), "Short");
  EXPECT_EQ(resolveExportCompositionName(0, compositions), std::nullopt);

  EXPECT_EQ(formatExportDuration(7340ms, true), "00:07.3");
  EXPECT_EQ(formatExportDuration(59'960ms, true), "00:59.9");
  EXPECT_EQ(formatExportDuration(60'000ms, true), "01:00");
  EXPECT_EQ(formatExportDuration(7340ms, false), "00:07");
  // Two channels of 24 bits make 6 bytes per sample frame, and the header adds 44.
  EXPECT_EQ(estimateAudioExportBytes(24, 0, 60s, false, 48000), 60 * 48000 * 6 + 44);
  EXPECT_EQ(estimateAudioExportBytes(0, 128, 60s, true, 48000), 960'000);
  EXPECT_EQ(estimateAudioExportBytes(24, 128, 0s, false, 48000), 0);
}

TEST(AudioChoices, ExportWhatTheUserReads) {
  AudioChoices choices;
  EXPECT_TRUE(choices.isCustom());
  EXPECT_EQ(choices.wanted().sampleRate, 44100u);
  EXPECT_EQ(choices.wanted().bitRate, 128u);
  EXPECT_EQ(choices.wanted().loudnessTarget, -16);

  // The steps below build on one another: the 24 bits chosen here are what the WAV format shows
  // again later.
  choices.choosePreset("SoundCloud");
  EXPECT_EQ(choices.quality(), "24-bit");
  EXPECT_EQ(choices.wanted().bitDepth, 24u);
  choices.choosePreset("Custom");
  choices.chooseLoudness("Disabled");
  EXPECT_EQ(choices.wanted().loudnessTarget, std::nullopt);

  EXPECT_TRUE(choices.apply({.preset = "Custom", .format = ".wav"}));
  EXPECT_EQ(choices.quality(), "24-bit") << "the preset's bitrate says nothing about a WAV file";
  choices.chooseFormat(".mp3");
  EXPECT_EQ(choices.quality(), "128 kbps");
  // An unknown preset is refused through the result.
  EXPECT_FALSE(choices.apply({.preset = "Nobody's"}));
}

TEST(SourceVideo, HasTheNearestStandardFrameRate) {
  // 29.95 is 0.02 away from 29.97 and snaps to it; 29.9 is 0.07 away and stays. A rate near no
  // standard is rounded to three decimals, as 12.34567 shows.
  const std::pair<double, double> cases[] = {{24, 24},        {23.98, 23.976},   {30, 30},
                                             {29.95, 29.97},  {29.9, 29.9},      {59.94, 59.94},
                                             {47.9999, 48.0}, {12.34567, 12.346}};
  for (const auto& [measured, rate] : cases) EXPECT_EQ(SourceVideo::nearestStandardFps(measured), rate);
}

}  // namespace
