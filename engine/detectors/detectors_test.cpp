/*
 * Runs the detector with the packaged model on episodes assembled from recordings and synthetic
 * chords, and checks where it places music and where music plays without a voice. Samples are
 * interleaved in pairs, so a position in frames is doubled before it indexes or resizes a sample
 * vector, and a size is halved to get frames back. Expected places follow from how each episode
 * was put together. The last test needs no sound: it encodes a result, decodes it and then damages
 * the bytes.
 */
#include "engine/detectors/detectors.h"

#include <gtest/gtest.h>

#include <limits>

#include "engine/listening/testing/held_sound.h"
#include "testing/built_file.h"
#include "testing/recorded_sound.h"

namespace engine {
namespace {

constexpr int64_t kFrames = listening::framesOf(20);

const std::filesystem::path kModel =
    builtFile("data/packaged/assets/music_detect/orvo-music-detect.onnx").toStdString();

// The episode has music at 0 to 8 s and again at 48 to 56 s, with a gap between them. The known
// ranges include a NaN, a reversed pair, a start below zero and one past the end, so the call has
// to cope with each of these.
TEST(Detectors, TakeOnlySoundRangesFromOutside) {
  listening::Samples episode = recordedMusic("macroform-cold_day", 8);
  episode.resize(size_t(listening::framesOf(48)) * 2);
  const listening::Samples more = recordedMusic("macroform-robot_dity", 8);
  episode.insert(episode.end(), more.begin(), more.end());
  const listening::HeldSound sound(std::move(episode));
  constexpr double kNone = std::numeric_limits<double>::quiet_NaN();
  // The digest of the model in use is what makes the known ranges count; the second half of the
  // test changes only this field.
  PrecomputedMusic known = {.detectorVersion = digestOf(kModel)};
  for (const auto& [start, end] :
       {std::pair{4.0, 7.0}, {kNone, 5.0}, {3.0, 6.0}, {9.0, 8.0}, {-5.0, 1.0}, {90.0, 1e300}})
    known.ranges.append({start, end, 1});
  Job job;
  const auto startsOf = [&](const PrecomputedMusic& music) {
    std::vector<int> starts;
    // The cast drops the fraction, so a start anywhere in the first second reads as 0.
    for (const listening::Finding& found : detect(sound, {}, kModel, music, job).music)
      starts.push_back(int(secondsOf(uint64_t(found.range.start))));
    return starts;
  };
  // The music at 48 s is in none of the known ranges, so finding it here would mean that the model
  // had listened again.
  EXPECT_EQ(startsOf(known), std::vector{0}) << "nobody listens elsewhere";
  known.detectorVersion = QStringLiteral("another");
  EXPECT_EQ(startsOf(known).size(), 2u) << "it listens itself";
}

TEST(Detectors, LeaveTheFirstWordAfterAnIntroAlone) {
  int found = 0;
  for (const char* piece : kRecordedMusic) {
    listening::Samples episode = recordedMusic(piece, 8);
    // Speech is appended without its first 0.83 s, so the voice follows the music directly at 8 s,
    // where the text range begins too.
    const listening::Samples speech = recordedSpeech();
    // It begins to speak at once.
    episode.insert(episode.end(), speech.begin() + listening::framesOf(0.83) * 2, speech.end());
    Job job;
    const listening::Range text[] = {{listening::framesOf(8), listening::framesOf(47)}};
    const Detected detected = detect(listening::HeldSound(episode), text, kModel, {}, job);
    for (const listening::Range& alone : detected.musicAlone) {
      // The 0.05 s of tolerance is all that a range may reach into the first word.
      EXPECT_LE(secondsOf(uint64_t(alone.end)), 8.05) << piece;
      found += alone.start == 0 && alone.end >= listening::framesOf(6);
    }
  }
  // The bound in the loop also holds when no range is found, so this asks for at least three that
  // start at 0 and last 6 s or more.
  EXPECT_GE(found, 3);
}

/// Chords of a few even tones, which die away when they are plucked: nobody could tell by them whether
/// somebody sings.
listening::Samples plainChords(double seconds, double fade = 0) {
  listening::Samples samples(size_t(listening::framesOf(seconds)) * 2);
  for (size_t i = 0; i < samples.size(); ++i) {
    // Both samples of a pair get the same time, because i / 2 is equal for them. The root changes
    // every 2 s: at 3 s, int(1.5) is odd and gives 293.66.
    const double time = double(i / 2) / kWorkingRate;
    const double root = int(time / 2) % 2 == 0 ? 220 : 293.66;
    // The level starts afresh every half second. With a fade of 4 it drops to about exp(-2), or 14
    // percent, before the next stroke; with 0 it stays even.
    const double level = 0.03 * std::exp(-fade * std::fmod(time, 0.5));
    for (const double tone : {1.0, 1.25992, 1.49831})
      for (int overtone = 1; overtone <= 6; ++overtone)
        samples[i] += float(level / overtone * std::sin(2 * M_PI * root * tone * overtone * time));
  }
  return samples;
}

TEST(Detectors, HearMusicBetweenTwoPausesWhole) {
  const auto add = [](listening::Samples& episode, const listening::Samples& part, double pause) {
    episode.insert(episode.end(), part.begin(), part.end());
    episode.resize(episode.size() + size_t(listening::framesOf(pause)) * 2);
  };
  const listening::Samples talk =
      decodeRecording(QStringLiteral("/usr/share/asterisk/sounds/en_US_f_Allison/demo-instruct.g722"), 1, 15);
  for (const listening::Samples& piece :
       {plainChords(11), plainChords(5, 4), recordedMusic("macroform-robot_dity", 11),
        recordedMusic("reno_project-system", 11), recordedMusic("macroform-the_simplicity", 11)}) {
    listening::Samples episode;
    std::vector<listening::Range> text;
    const auto addTalk = [&](double pause) {
      const auto start = int64_t(episode.size() / 2);
      add(episode, talk, pause);
      // The text covers the talk alone, without the pause behind it.
      text.push_back({start, start + int64_t(talk.size() / 2)});
    };
    addTalk(0.8);
    const double start = double(episode.size()) / 2 / kWorkingRate;
    add(episode, piece, 0.8);
    // Both marks are taken behind a pause of 0.8 s. Taking off 0.4 gives its middle, and 0.41
    // either way accepts any border within that pause.
    const double end = double(episode.size()) / 2 / kWorkingRate;
    addTalk(0);
    Job job;
    const Detected detected = detect(listening::HeldSound(episode), text, kModel, {}, job);
    ASSERT_EQ(detected.musicAlone.size(), 1u);
    EXPECT_NEAR(secondsOf(uint64_t(detected.musicAlone[0].start)), start - 0.4, 0.41);
    EXPECT_NEAR(secondsOf(uint64_t(detected.musicAlone[0].end)), end - 0.4, 0.41);
  }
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
  // In turn: a second range that overlaps the first, an end past the sound, a range with one
  // number, a number for a range, a level that is null, and text without its closing braces.
  for (const auto& [good, bad] : {std::pair{"300", "150"},
                                  {"400", "99999999"},
                                  {"[110,190]", "[110]"},
                                  {"[110,190]", "7"},
                                  {"-60", "null"},
                                  {"}", ""}}) {
    QByteArray damaged = file;
    damaged.replace(good, bad);
    // Shows that the pattern still occurs in the file; otherwise the next check would blame the
    // decoder for accepting an undamaged one.
    ASSERT_NE(damaged, file) << good;
    EXPECT_FALSE(decodeDetected(damaged, detected.version, kFrames)) << bad;
  }
}

}  // namespace
}  // namespace engine
