/*
 * Checks the levelling of speakers and of single words on sound whose loudness is known.
 * `makeEditor` writes a WAV file with a sine of a chosen amplitude for each word, so expected
 * gains follow from ratios: twice the amplitude is 6.02 dB. Each test measures a snapshot, and
 * some put the result back into the editor and measure again.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "engine/levels/speaker_levels.h"
#include "engine/levels/word_levels.h"
#include "testing/temporary_folder.h"

namespace engine {
namespace {

constexpr uint32_t kWordFrames = 24000;

/// Words of half a second each, of two speakers in turn; each word has its own amplitude.
Editor makeEditor(const TemporaryFolder& folder, const std::vector<double>& amplitudes) {
  const std::filesystem::path path = folder.path(QStringLiteral("a.wav")).toStdString();
  const auto frames = uint32_t(amplitudes.size()) * kWordFrames;
  const WavHeader header = makeWavHeader({}, frames);
  std::string bytes(header.begin(), header.end());
  for (uint32_t i = 0; i < frames; ++i) {
    // 8388607 is the largest 24-bit sample. The low three bytes of the integer are written, which
    // come first in memory on a little-endian machine.
    const auto sample = int32_t(amplitudes[i / kWordFrames] * 8388607 * std::sin(i * 0.13));
    for (int channel = 0; channel < 2; ++channel) bytes.append(reinterpret_cast<const char*>(&sample), 3);
  }
  replaceFile(path, bytes);
  auto material = std::make_shared<Material>();
  const uint32_t source = material->addSource({.frames = frames, .sound = std::make_shared<WavReader>(path)});
  std::vector<Unit> units;
  for (uint32_t i = 0; i < amplitudes.size(); ++i) {
    // Alternating speakers also keep each word a breath of its own, so no gain is smoothed into
    // its neighbours.
    const uint16_t speaker = material->speakerNumber(i % 2 == 0 ? QStringLiteral("a") : QStringLiteral("b"));
    units.push_back(material->addUnit(
        {.source = source, .start = i * kWordFrames, .frames = kWordFrames, .speaker = speaker}));
  }
  return Editor(material, EditList::of(units));
}

TEST(Levels, SpeakersAreBroughtToOneLoudness) {
  const TemporaryFolder folder;
  std::vector<double> amplitudes;
  for (int i = 0; i < 20; ++i) amplitudes.push_back(i % 2 == 0 ? 0.4 : 0.2);  // 6 dB apart
  Editor editor = makeEditor(folder, amplitudes);
  const auto levels = measureSpeakers(editor.snapshot());
  ASSERT_EQ(levels.size(), 2u);
  EXPECT_NEAR(levels[0].loudness - levels[1].loudness, 6.02, 0.1);
  // The target is the mean of both, 3 dB from each. Suggestions are rounded to a tenth, hence the
  // tolerance.
  EXPECT_NEAR(levels[0].suggestedDb, -3, 0.11);
  EXPECT_NEAR(levels[1].suggestedDb, 3, 0.11);

  // What somebody has made of their words counts, whichever way; where their own levels stand doesn't.
  editor.changeMix([&](Mix& mix) {
    mix.speakerDb[editor.list()[0].speaker] = -20;
    for (uint32_t word = 0; word < 20; word += 2)
      setLevel(mix.levels.speech, placesOf(editor.list(), word, word + 1), -12);
  });
  // With -12 dB on each word the first speaker goes from 6 dB above the second to 6 dB below, so
  // the suggestions swap. The -20 dB of the speaker isn't measured; otherwise the distance would
  // be 26 dB.
  const auto lowered = measureSpeakers(editor.snapshot());
  EXPECT_NEAR(lowered[0].suggestedDb, 3, 0.11);
  EXPECT_NEAR(lowered[1].suggestedDb, -3, 0.11);
}

TEST(Levels, OnlyWordsOutOfTheOrdinaryAreLevelled) {
  const TemporaryFolder folder;
  std::vector<double> amplitudes(20, 0.2);
  amplitudes[4] = 0.4;     // 6 dB too loud
  amplitudes[7] = 0.1;     // 6 dB too quiet
  amplitudes[9] = 0.0001;  // no speech at all
  Editor editor = makeEditor(folder, amplitudes);
  // A gain set by hand must not hide that the recorded word is too loud.
  editor.setGain({4, 4}, -20);
  const auto gains = [&] {
    std::map<int, float> found;
    const Snapshot edit = editor.snapshot();
    for (int i = 0; i < 20; ++i) {
      // The word's own gain is taken off, which leaves what the levelling adds.
      const Unit unit = edit.list[uint32_t(i)];
      if (const float gain = edit.mix->gainOf(unit) - unit.gainDb; gain != 0)
        found[i] = std::round(gain * 10) / 10;
    }
    return found;
  };
  Job job;
  editor.levelWords(Editor::kRaw, levelAllWords(editor.snapshot(), 0.5f, job));
  EXPECT_EQ(job.fraction(), 1);
  // Half of 6 dB is 3 dB. Word 9 lies 66 dB below the usual level, beyond the 25 dB that still
  // count as speech, and gets nothing.
  const std::map<int, float> levelled{{4, -3.f}, {7, 3.f}};
  EXPECT_EQ(gains(), levelled) << "whatever gain somebody gave them";
  // The levelling in place is left out of the new measurement, so the gains don't add up.
  editor.levelWords(1, levelAllWords(editor.snapshot(), 0.5f, job));
  EXPECT_EQ(gains(), levelled) << "once more is no more";
  editor.levelWords(1, nullptr);
  EXPECT_TRUE(gains().empty());
  EXPECT_EQ(editor.list()[4].gainDb, -20);
  editor.undo();
  EXPECT_EQ(gains(), levelled);
}

TEST(Levels, AWhisperedPartGetsTheLevelOfTheRest) {
  const TemporaryFolder folder;
  std::vector<double> amplitudes(20, 0.2);
  for (int i = 8; i < 12; ++i) amplitudes[size_t(i)] = 0.1;  // 6 dB less
  const Editor editor = makeEditor(folder, amplitudes);
  Job job;
  // The usual level comes from units around the range, too. Measured alone, the four words would
  // be their own standard and need no gain.
  const auto gains = levelWords(editor.snapshot(), {8, 11}, 1, job);
  EXPECT_EQ(gains.size(), 4u);
  for (const auto& [word, gain] : gains) EXPECT_NEAR(gain, 6, 0.1) << word;
}

TEST(Levels, NoGainJumpsInTheMiddleOfASentence) {
  const TemporaryFolder folder;
  std::vector<double> amplitudes(16, 0.2);
  amplitudes[4] = 0.07;  // 9 dB too quiet
  amplitudes[8] = 0.45;  // 7 dB too loud
  Editor editor = makeEditor(folder, amplitudes);
  // With one speaker the words run on as one breath, and gains are smoothed only within a breath.
  // The silence then splits them in two, the second with no word out of the ordinary.
  editor.assignSpeaker(Editor::kRaw, {0, 15}, QStringLiteral("a"));
  editor.addSilence(1, 11, 500);
  Job job;
  const auto gains = levelWords(editor.snapshot(), {0, 16}, 1, job);
  const auto gainOf = [&](uint32_t word) {
    const auto gain = gains.find(editor.list()[word].id);
    // The result holds only units whose gain changes.
    return gain == gains.end() ? 0 : gain->second;
  };
  EXPECT_GT(gainOf(4), 1);
  EXPECT_LT(gainOf(8), -1);
  // Neighbours may differ by up to 1 dB; the rest of the tolerance is for rounding to float.
  for (uint32_t word = 1; word < 17; ++word) EXPECT_NEAR(gainOf(word), gainOf(word - 1), 1.001) << word;
  EXPECT_EQ(gainOf(13), 0) << "behind the pause";
}

}  // namespace
}  // namespace engine
