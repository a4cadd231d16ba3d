#include <gtest/gtest.h>

#include <numbers>
#include <random>

#include "engine/listening/breaths.h"
#include "engine/listening/measures.h"
#include "engine/listening/music.h"
#include "engine/listening/noise.h"
#include "engine/listening/plosives.h"
#include "engine/listening/reverb.h"
#include "engine/listening/testing/held_sound.h"
#include "testing/built_file.h"
#include "testing/recorded_sound.h"
#include "testing/temporary_folder.h"

namespace engine::listening {
namespace {

std::filesystem::path model(const char* asset) {
  return builtFile("data/packaged/assets/").toStdString() + asset;
}
const std::filesystem::path kNoiseModel = model("audio_enhancement/orvo-denoise.onnx");
const std::filesystem::path kMusicModel = model("music_detect/orvo-music-detect.onnx");
const std::filesystem::path kBreathModel = model("models/breath/orvo-breath-detect.onnx");

const Samples& speech() {
  static const Samples samples = recordedSpeech();
  return samples;
}

double powerOf(std::span<const float> samples) {
  double sum = 0;
  for (const float sample : samples) sum += double(sample) * sample;
  return sum / double(samples.size());
}
double decibels(double ratio) { return 10 * std::log10(ratio + 1e-30); }

/// Adds `other` from a second on, so many decibels above `loudness`.
void add(Samples& samples, const Samples& other, double db, double atSecond = 0,
         double loudness = powerOf(speech())) {
  const auto gain = float(std::sqrt(loudness / powerOf(other)) * std::pow(10, db / 20));
  const size_t at = size_t(framesOf(atSecond)) * 2;
  if (samples.size() < at + other.size()) samples.resize(at + other.size());
  for (size_t i = 0; i < other.size(); ++i) samples[at + i] += gain * other[i];
}

Samples whiteNoise(double seconds) {
  std::mt19937 random(7);
  std::normal_distribution<float> values;
  Samples noise(size_t(framesOf(seconds)) * 2);
  for (float& sample : noise) sample = values(random);
  return noise;
}

Samples minus(Samples samples, const Samples& other) {
  for (size_t i = 0; i < samples.size(); ++i) samples[i] -= other[i];
  return samples;
}

/// How far the sound is `wanted` and nothing else, whatever its gain: the SI-SDR in decibels.
double purity(const Samples& sound, const Samples& wanted) {
  double both = 0, alone = 0, rest = 0;
  for (size_t i = 0; i < wanted.size(); ++i) {
    both += double(sound[i]) * wanted[i];
    alone += double(wanted[i]) * wanted[i];
  }
  const double gain = both / alone;
  for (size_t i = 0; i < wanted.size(); ++i) rest += std::pow(sound[i] - gain * wanted[i], 2);
  return decibels(gain * gain * alone / rest);
}

/// Where the voice rests for as long as a breath needs.
std::vector<Range> findPauses() {
  constexpr int64_t kStep = framesOf(0.01);
  const double quiet = powerOf(speech()) * 1e-3;
  std::vector<Range> found = {{0, 0}};
  for (int64_t at = 0; (at + kStep) * 2 <= int64_t(speech().size()); at += kStep) {
    if (powerOf({&speech()[size_t(at) * 2], size_t(kStep) * 2}) > quiet)
      found.push_back({at + kStep, at + kStep});
    else
      found.back().end = at + kStep;
  }
  std::erase_if(found, [](Range range) { return range.frames() < framesOf(0.15); });
  return found;
}
const std::vector<Range>& pauses() {
  static const std::vector<Range> found = findPauses();
  return found;
}

double powerInPauses(const Samples& samples) {
  double sum = 0;
  for (const Range pause : pauses())
    sum += powerOf({&samples[size_t(pause.start) * 2], size_t(pause.frames()) * 2}) * double(pause.frames());
  return sum;
}

template <class Render>
Samples layerOf(const Samples& samples, Render render) {
  const HeldSound sound(samples);
  Samples layer;
  for (int64_t at = 0; at < sound.frames(); at += kWindow) {
    const Samples window = render(sound, Range{at, std::min(at + kWindow, sound.frames())});
    layer.insert(layer.end(), window.begin(), window.end());
  }
  return layer;
}

Samples withoutNoise(const Samples& samples) {
  return minus(samples, layerOf(samples, [](const Sound& sound, Range window) {
                 return noiseLayer(sound, window, NoiseModel(kNoiseModel));
               }));
}

TEST(Listening, TakesSteadyNoiseOutAndLeavesTheVoice) {
  Samples noisy = speech();
  add(noisy, whiteNoise(40), -15);
  const Samples treated = withoutNoise(noisy);
  EXPECT_GE(purity(treated, speech()) - purity(noisy, speech()), 8);
  EXPECT_GE(decibels(powerInPauses(noisy) / powerInPauses(treated)), 20);
  EXPECT_GE(purity(withoutNoise(speech()), speech()), 45);
}

/// A room of noise that dies away by 60 dB in 0.6 s, as strong as the voice; only the first 50 ms of it when
/// `isEarly`.
Samples inRoom(bool isEarly) {
  std::mt19937 random(3);
  Samples echo(speech().size());
  for (int64_t tap = framesOf(0.002); tap < framesOf(isEarly ? 0.05 : 0.6);
       tap += 1 + int64_t(random() % 96)) {
    const auto gain = float(std::pow(10, -3 * secondsOf(uint64_t(tap)) / 0.6)) * (random() % 2 ? 1 : -1);
    for (size_t i = size_t(tap) * 2; i < echo.size(); ++i) echo[i] += gain * speech()[i - size_t(tap) * 2];
  }
  return echo;
}

std::vector<Finding> musicIn(const Samples& samples) {
  const HeldSound sound(samples);
  Job job;
  return findMusic(sound, {0, sound.frames()}, {}, MusicModel(kMusicModel), job).music;
}

TEST(Listening, FindsMusicAloneAndUnderAVoice) {
  const MusicModel model(kMusicModel);
  Job job;
  for (const char* piece : kRecordedMusic) {
    SCOPED_TRACE(piece);
    Samples episode(size_t(framesOf(8)) * 2);
    add(episode, speech(), 0, 8);
    add(episode, recordedMusic(piece, 8), 0);
    add(episode, recordedMusic(piece, 16), -10, 24);
    const HeldSound sound(episode);
    const SpokenWords text[] = {{{framesOf(8.83), framesOf(48)}, 500}};
    const auto [music, alone] = findMusic(sound, {0, sound.frames()}, text, model, job);
    ASSERT_EQ(music.size(), 2u);
    const Range expected[] = {{0, framesOf(8)}, {framesOf(24), framesOf(40)}};
    for (int i = 0; i < 2; ++i) {
      EXPECT_NEAR(double(music[size_t(i)].range.start), double(expected[i].start), framesOf(1));
      EXPECT_NEAR(double(music[size_t(i)].range.end), double(expected[i].end), framesOf(1));
    }
    ASSERT_EQ(alone.size(), 1u);
    EXPECT_EQ(alone[0].range.start, 0);
    EXPECT_NEAR(double(alone[0].range.end), framesOf(8.4), framesOf(0.45));
  }

  Samples noisy = speech(), roomy = speech();
  add(noisy, whiteNoise(40), -15);
  add(roomy, inRoom(false), 0);
  for (const Samples& samples : {speech(), noisy, roomy}) EXPECT_TRUE(musicIn(samples).empty());

  job.cancel();
  EXPECT_THROW(findMusic(HeldSound(speech()), {0, framesOf(40)}, {}, model, job), CancelledError);
}

TEST(Listening, HearsAShortWordOverSoftMusic) {
  const MusicModel model(kMusicModel);
  const Range said = {framesOf(24.28), framesOf(25.43)}, place = {framesOf(8), framesOf(9.15)};
  const Samples word(speech().begin() + said.start * 2, speech().begin() + said.end * 2);
  for (const char* piece : kRecordedMusic) {
    SCOPED_TRACE(piece);
    Samples episode = recordedMusic(piece, 16);
    const double loudness = powerOf(episode);
    for (int64_t i = place.start * 2; i < place.end * 2; ++i) episode[size_t(i)] /= 4;
    add(episode, word, 0, 8, loudness);
    const SpokenWords text[] = {{place, 8}};
    Job job;
    const auto alone = findMusic(HeldSound(episode), {0, framesOf(16)}, text, model, job).alone;
    ASSERT_EQ(alone.size(), 2u);
    EXPECT_NEAR(double(alone[0].range.end), double(place.start), framesOf(0.2));
    EXPECT_NEAR(double(alone[1].range.start), double(place.end), framesOf(0.5));
  }
}

TEST(Listening, FindsBreathsInTheGapsOfSpeech) {
  const BreathModel model(kBreathModel);
  const auto gaps = pauses();
  ASSERT_GE(gaps.size(), 5u);
  for (const Range gap : gaps) EXPECT_TRUE(findBreaths(HeldSound(speech()), gap, model).empty());

  // Noise between 1 and 3.5 kHz, made of many tones.
  Samples breath(size_t(framesOf(0.3)) * 2);
  std::mt19937 random(5);
  for (int tone = 0; tone < 400; ++tone) {
    const double step = 2 * std::numbers::pi * (1000 + double(random() % 2500)) / kWorkingRate;
    const double phase = double(random() % 1000);
    for (size_t i = 0; i < breath.size(); ++i) breath[i] += float(std::sin(phase + step * double(i / 2)));
  }
  const Range pause = gaps[gaps.size() / 2];
  const int64_t start = (pause.start + pause.end) / 2;
  const Range gap = {pause.start, pause.end + framesOf(0.3)};
  for (const double db : {-20, -30, -40}) {
    SCOPED_TRACE(db);
    Samples breathing = speech();
    breathing.insert(breathing.begin() + start * 2, breath.size(), 0);
    add(breathing, breath, db, secondsOf(uint64_t(start)));
    const auto found = findBreaths(HeldSound(breathing), gap, model);
    ASSERT_EQ(found.size(), 1u);
    EXPECT_GE(found[0].confidence, 0.5f);
    EXPECT_NEAR(double(found[0].range.start), double(start), framesOf(0.05));
    EXPECT_NEAR(double(found[0].range.end), double(start) + framesOf(0.3), framesOf(0.05));
  }
}

TEST(Listening, ShortensARoomWithoutDelay) {
  const TemporaryFolder folder;
  const std::filesystem::path path = folder.path("out.wav").toStdString();
  const auto reduced = [&](const Samples& samples, int level) {
    Job job;
    reduceReverb(HeldSound(samples), level, path, job);
    const RecordedSound result(std::make_shared<WavReader>(path));
    EXPECT_EQ(result.frames() * 2, int64_t(samples.size()));
    return result.read({0, result.frames()});
  };
  Samples roomy = speech(), wanted = speech();
  const Samples room = inRoom(false);
  add(roomy, room, 0);
  add(wanted, inRoom(true), 0, 0, powerOf(speech()) * powerOf(inRoom(true)) / powerOf(room));

  double before = powerInPauses(roomy);
  for (int level = 1; level <= 4; ++level) {
    const Samples treated = reduced(roomy, level);
    if (level == 2) EXPECT_GE(purity(treated, wanted) - purity(roomy, wanted), 1.2);
    EXPECT_LT(powerInPauses(treated), before) << level;
    before = powerInPauses(treated);
  }
  EXPECT_GE(purity(reduced(speech(), 4), speech()), 33);

  Job cancelled;
  cancelled.cancel();
  std::filesystem::remove(path);
  EXPECT_THROW(reduceReverb(HeldSound(roomy), 2, path, cancelled), CancelledError);
  EXPECT_TRUE(std::filesystem::is_empty(path.parent_path()));
}

TEST(Listening, TakesThumpsOutAndNothingElse) {
  for (const float sample : layerOf(speech(), plosiveLayer)) ASSERT_EQ(sample, 0);

  Samples thumps(speech().size());
  const double loudest = std::sqrt(2 * powerOf(speech()) * std::pow(10, 1.5));
  for (const double start : {3.0, 11.0, 19.0, 27.0, 35.0}) addThump(thumps, start, loudest);
  Samples thumping = speech();
  for (size_t i = 0; i < thumping.size(); ++i) thumping[i] += thumps[i];
  const Samples left = minus(minus(thumping, layerOf(thumping, plosiveLayer)), speech());
  EXPECT_GE(decibels(powerOf(thumps) / powerOf(left)), 12);
}

TEST(Listening, SilenceAndScrapsGiveNoFindings) {
  Job job;
  for (const Samples& samples : {Samples(), Samples(2, 1.0f), Samples(6, 0.5f),
                                 Samples(size_t(framesOf(3)) * 2), Samples(size_t(framesOf(1)) * 2, 1.0f)}) {
    const HeldSound sound(samples);
    EXPECT_TRUE(musicIn(samples).empty());
    EXPECT_TRUE(findBreaths(sound, {0, sound.frames()}, BreathModel(kBreathModel)).empty());
    for (const float sample : layerOf(samples, plosiveLayer)) ASSERT_TRUE(std::isfinite(sample));
    for (const float sample : withoutNoise(samples)) ASSERT_TRUE(std::isfinite(sample));
  }
  EXPECT_FALSE(measureNoise(HeldSound(Samples(size_t(framesOf(3)) * 2)), job).isHeard());
}

TEST(Listening, AModelThatDoesNotFitIsRefused) {
  const TemporaryFolder folder;
  const std::filesystem::path path = folder.path("model").toStdString();
  EXPECT_THROW(NoiseModel{path}, EngineError) << "missing";
  for (const char* content : {"", "orvo-breath-parameters-1\noverestimate 2\nmemory 0.9\ndeepest_db -35\n",
                              "orvo-noise-parameters-1\noverestimate 2\nmemory 0.9\n",
                              "orvo-noise-parameters-1\noverestimate 2\nmemory 0.9\ndeepest_db\n",
                              "orvo-noise-parameters-1\noverestimate 2\nmemory nan\ndeepest_db -35\n",
                              "orvo-noise-parameters-1\noverestimate 2 3\nmemory 0.9\ndeepest_db -35\n"}) {
    replaceFile(path, content);
    EXPECT_THROW(NoiseModel{path}, EngineError) << content;
  }
  replaceFile(path, "orvo-noise-parameters-1\noverestimate 2\nmemory 0.9\ndeepest_db -35\n");
  EXPECT_EQ(NoiseModel(path).deepestDb, -35);
}

}  // namespace
}  // namespace engine::listening
