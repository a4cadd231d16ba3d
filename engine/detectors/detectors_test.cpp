#include "engine/detectors/detectors.h"

#include <gtest/gtest.h>

#include <limits>

#include "engine/listening/testing/held_sound.h"
#include "testing/built_file.h"
#include "testing/recorded_sound.h"

namespace engine {
namespace {

constexpr int64_t kFrames = listening::framesOf(20);

const listening::HeldSound kSilence{listening::Samples(size_t(kFrames) * 2)};

const std::filesystem::path kModel =
    builtFile("data/packaged/assets/music_detect/orvo-music-detect.onnx").toStdString();

TEST(Detectors, TakeOnlySoundRangesFromOutside) {
  constexpr double kNone = std::numeric_limits<double>::quiet_NaN();
  PrecomputedMusic known = {.detectorVersion = digestOf(kModel)};
  for (const auto& [start, end] :
       {std::pair{12.0, 1e300}, {2.0, 4.0}, {kNone, 5.0}, {3.0, 6.0}, {9.0, 8.0}, {-5.0, 1.0}, {30.0, 40.0}})
    known.ranges.append({start, end, 1});
  Job job;
  const Detected detected = detect(kSilence, kModel, known, job);
  ASSERT_EQ(detected.music.size(), 3u);
  const listening::Range expected[] = {{0, listening::framesOf(1)},
                                       {listening::framesOf(2), listening::framesOf(6)},
                                       {listening::framesOf(12), kFrames}};
  for (size_t i = 0; i < 3; ++i) EXPECT_EQ(detected.music[i].range, expected[i]);

  known.detectorVersion = QStringLiteral("another");
  EXPECT_TRUE(detect(kSilence, kModel, known, job).music.empty()) << "it listens itself";
}

TEST(Detectors, LeaveTheFirstWordAfterAnIntroAlone) {
  int found = 0;
  for (const char* piece : kRecordedMusic) {
    listening::Samples episode = recordedMusic(piece, 8);
    const listening::Samples speech = recordedSpeech();
    // It begins to speak at once.
    episode.insert(episode.end(), speech.begin() + listening::framesOf(0.83) * 2, speech.end());
    Job job;
    const Detected detected = detect(listening::HeldSound(episode), kModel, {}, job);
    for (const listening::Range& alone : detected.musicAlone) {
      EXPECT_LE(secondsOf(uint64_t(alone.end)), 8.05) << piece;
      found += alone.start == 0 && alone.end >= listening::framesOf(6);
    }
  }
  EXPECT_GE(found, 3);
}

TEST(Detectors, ReadTheirOwnFileAndNoOther) {
  const Detected detected = {.version = QStringLiteral("a"),
                             .music = {{{100, 200}, 0.5f}, {{300, 400}, 1}},
                             .musicAlone = {{110, 190}},
                             .noise = {-60, -20}};
  const QByteArray file = encodeDetected(detected, kFrames);
  const auto read = decodeDetected(file, detected.version, kFrames);
  ASSERT_TRUE(read);
  EXPECT_EQ(read->music[1].range, detected.music[1].range);
  EXPECT_EQ(read->musicAlone, detected.musicAlone);
  EXPECT_EQ(read->noise.noiseDb, -60);
  EXPECT_FALSE(decodeDetected(file, QStringLiteral("b"), kFrames));
  EXPECT_FALSE(decodeDetected(file, detected.version, kFrames + 1));
  for (const auto& [good, bad] : {std::pair{"300", "150"},
                                  {"400", "99999999"},
                                  {"[110,190]", "[110]"},
                                  {"[110,190]", "7"},
                                  {"-60", "null"},
                                  {"}", ""}}) {
    QByteArray damaged = file;
    damaged.replace(good, bad);
    ASSERT_NE(damaged, file) << good;
    EXPECT_FALSE(decodeDetected(damaged, detected.version, kFrames)) << bad;
  }
}

}  // namespace
}  // namespace engine
