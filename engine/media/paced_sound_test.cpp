/*
 * Checks that a recording played slower or faster keeps its pitch and loudness, that a read from
 * the middle gives the same samples as one from the start, and that frames converted between
 * recorded and played time come back consistently. The first test writes a made tone to a
 * temporary WAV file and reads it through PacedSound; the second is pure arithmetic on Pace.
 */
#include "engine/media/paced_sound.h"

#include <gtest/gtest.h>

#include "testing/temporary_folder.h"

namespace engine {
namespace {

/// 30 s of a tone of 220 Hz, with its second harmonic.
std::shared_ptr<const WavReader> tone(const TemporaryFolder& folder) {
  constexpr size_t kFrames = 30 * kWorkingRate;
  const std::filesystem::path path = folder.path(QStringLiteral("tone.wav")).toStdString();
  std::vector<float> samples(kFrames * 2);
  for (size_t i = 0; i < samples.size(); ++i) {
    // Halving `i` gives both channels of a frame the same phase.
    const double phase = 2 * M_PI * 220 * double(i / 2) / kWorkingRate;
    samples[i] = float(0.3 * std::sin(phase) + 0.1 * std::sin(2 * phase + 1));
  }
  // packSamples() writes four bytes for each sample of three, so the last one needs room behind
  // it. The reader goes by the length in the header and ignores these bytes.
  std::string bytes(kWavHeaderBytes + kFrames * kWorkingFrameBytes + 2, 0);
  const WavHeader header = makeWavHeader({}, kFrames);
  std::ranges::copy(header, bytes.begin());
  packSamples(samples.data(), samples.size(), 3, reinterpret_cast<uint8_t*>(&bytes[kWavHeaderBytes]));
  replaceFile(path, bytes);
  return std::make_shared<WavReader>(path);
}

TEST(PacedSound, KeepsItsPitchAndLevelAtEveryPace) {
  const TemporaryFolder folder;
  const auto sound = tone(folder);
  for (const uint32_t percent : {25u, 50u, 90u, 101u, 125u, 200u, 250u}) {
    const Pace pace = {percent};
    const auto read = [&](uint64_t first, size_t frames) {
      std::vector<float> samples(frames * 2);
      PacedSound::of(sound, pace)->read(samples.data(), first, frames, [&](auto... part) {
        sound->readSamples(part...);
      });
      return samples;
    };
    const size_t frames = pace.played(sound->frames());
    const std::vector<float> whole = read(0, frames);
    // Every 50 ms hold 11 waves, as loud as they were recorded.
    const size_t kPart = kWorkingRate / 20;
    for (size_t at = 0; at + kPart <= frames; at += kPart) {
      int risings = 0;
      double power = 0;
      for (size_t i = at; i + 1 < at + kPart; ++i) {
        risings += whole[2 * i] < 0 && whole[2 * i + 2] >= 0;
        power += whole[2 * i] * whole[2 * i];
      }
      ASSERT_NEAR(risings, 11, 1) << percent << " % at " << at;
      // The mean power of the tone is 0.3² / 2 + 0.1² / 2 = 0.05, which is 0 dB here.
      ASSERT_NEAR(10 * std::log10(power / kPart / 0.05), 0, 0.6) << percent << " % at " << at;
    }
    for (const size_t at : {size_t(0), size_t(1000), frames / 3, frames - 480}) {
      const std::vector<float> part = read(at, 480);
      EXPECT_TRUE(std::equal(part.begin(), part.end(), whole.begin() + ptrdiff_t(at) * 2)) << at;
    }
  }
}

TEST(Pace, FramesThatFollowEachOtherDoSoAtEveryPace) {
  for (uint32_t percent = 25; percent <= 250; ++percent) {
    const Pace pace = {percent};
    for (uint64_t frame = 1; frame < 2000; ++frame) {
      const uint64_t back = pace.recorded(pace.played(frame));
      ASSERT_LE(back, frame);
      // Up to 100 % the way there and back must return the very frame. Above, several recorded
      // frames share a played one, so at 250 % up to two may be lost.
      ASSERT_LT(frame - back, percent <= 100 ? 1 : 3);
      ASSERT_EQ(pace.played(back), pace.played(frame));
    }
  }
}

}  // namespace
}  // namespace engine
