/*
 * Checks both outcomes of resolving a wish: the settings the dialog will show, compared as JSON
 * text, and the refusals with their exact message and offers. The expected texts repeat the rows
 * of the export presets, so a change to those rows has to be followed here.
 */
#include "app/state/editing/export/export_request.h"

#include <gtest/gtest.h>

#include "testing/print_text.h"

namespace {

TEST(ExportRequest, TakesOfferedSettingsHoweverTheyAreWritten) {
  const auto resolved = [](ExportWish wish) {
    // A refused wish has no request, so value() throws and the test fails.
    return toJsonText(ExportRequestResolution::from(wish).request.value().resolvedSettings());
  };
  EXPECT_EQ(
      resolved({.preset = " spotify ", .audioFormat = "WAV", .sampleRateHz = 44100, .loudness = "disabled"}),
      R"({"preset":"Spotify","audio_format":".wav","sample_rate":"44,100 Hz","bitrate":"192 kbps",)"
      R"("loudness":"Disabled"})");
  // Without a preset the "Custom" row supplies whatever was not wished.
  EXPECT_EQ(resolved({.bitrateKbps = 256}),
            R"({"preset":"Custom","audio_format":".mp3","sample_rate":"44,100 Hz","bitrate":"256 kbps",)"
            R"("loudness":"-16 LUFS"})");
  // This row has no bitrate, so its bit depth stands in that place.
  EXPECT_EQ(resolved({.preset = "SoundCloud"}),
            R"({"preset":"SoundCloud","audio_format":".wav","sample_rate":"48,000 Hz","bitrate":"24-bit",)"
            R"("loudness":"-14 LUFS"})");
}

TEST(ExportRequest, IsRefusedWithWhatIsOfferedInstead) {
  // The first case has two faults, and only the preset is reported, as it is checked first. In the
  // last one the .wav comes from the preset, not from the wish.
  const struct {
    ExportWish wish;
    const char* error;
    const char* offered;
  } cases[] = {
      {{.preset = "Nope", .sampleRateHz = 1},
       "No export preset called \"Nope\".",
       "Spotify, Apple Podcasts, SoundCloud, Buzzsprout, Libsyn, Amazon Music, YouTube Podcasts, Acast, "
       "Podbean, "
       "Custom"},
      {{.audioFormat = ".Flac"}, "This build cannot export \".Flac\".", "mp3, wav"},
      {{.sampleRateHz = 22050}, "22050 Hz is not an offered sample rate.", "44100, 48000"},
      {{.bitrateKbps = 160},
       "160 kbps is not an offered bitrate. An unsupported rate would be silently rounded, leaving the label "
       "wrong "
       "about the file.",
       "128, 192, 256, 320"},
      {{.loudness = "loud"}, "\"loud\" is not an offered loudness target.", "-14 LUFS, -16 LUFS, Disabled"},
      {{.preset = "SoundCloud", .bitrateKbps = 192},
       "A bitrate applies to a compressed format; .wav carries a bit depth instead.",
       "mp3, wav"},
  };
  for (const auto& test : cases) {
    const ExportRequestResolution resolution = ExportRequestResolution::from(test.wish);
    EXPECT_FALSE(resolution.request);
    EXPECT_EQ(resolution.error, test.error);
    EXPECT_EQ(resolution.offered.join(", "), test.offered);
  }
}

}  // namespace
