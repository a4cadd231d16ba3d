// Fits the numbers by which the engine tells a voice from music. tools/fit_voice fetches what this listens
// to.
#include <iostream>
#include <random>
#include <sstream>

#include "engine/listening/measures.h"
#include "engine/listening/music.h"
#include "engine/listening/testing/held_sound.h"
#include "engine/media/parallel.h"

using namespace engine;
using namespace engine::listening;

namespace {

constexpr size_t kHidden = 8, kStepSamples = size_t(kMusicStep) * 2;
constexpr int64_t kScene = framesOf(64);

struct Random : std::mt19937 {
  using std::mt19937::mt19937;
  double between(double low, double high) { return low + (high - low) * double((*this)()) / double(max()); }
  size_t below(size_t count) { return (*this)() % count; }
};

using Sounds = std::vector<RecordedSound>;

Sounds soundsIn(const std::filesystem::path& folder) {
  std::vector<std::filesystem::path> paths;
  for (const auto& file : std::filesystem::directory_iterator(folder)) paths.push_back(file.path());
  std::ranges::sort(paths);
  Sounds sounds;
  for (const auto& path : paths) sounds.emplace_back(std::make_shared<WavReader>(path));
  return sounds;
}

float loudnessOf(std::span<const float> samples) {
  double sum = 1e-12;
  for (const float sample : samples) sum += double(sample) * sample;
  return decibelsOf(float(sum / double(samples.size())));
}

/// Stretches from anywhere in a sound, with silence between them.
Samples track(const RecordedSound& sound, double longestStretch, double longestSilence, Random& random) {
  Samples samples(size_t(kScene) * 2);
  int64_t at = framesOf(random.between(0, longestSilence));
  while (at < kScene) {
    const int64_t frames = std::min(framesOf(random.between(3, longestStretch)), kScene - at);
    const int64_t from = int64_t(random.between(0, double(std::max<int64_t>(sound.frames() - frames, 0))));
    std::ranges::copy(sound.read({from, from + frames}), samples.begin() + at * 2);
    at += frames + framesOf(random.between(0, longestSilence));
  }
  return samples;
}

struct Step {
  std::vector<float> features;
  bool isVoice;
};

/// Somebody speaks and music plays, each now and then, in a room with some hiss.
std::vector<Step> listenTo(const RecordedSound& speaker, const RecordedSound& piece, Random random) {
  constexpr float kVoice = -20, kNoVoice = -45;  // against its loudness; what lies between says nothing
  const Samples speech = track(speaker, 16, 16, random), music = track(piece, 50, 10, random);
  const float loudness = loudnessOf(speech);
  const float gain = std::sqrt(powerOf(loudness - loudnessOf(music) - float(random.between(-4, 18))));
  const float hiss = std::sqrt(powerOf(loudness - float(random.between(25, 60))));
  std::normal_distribution<float> noise;
  Samples scene = speech;
  for (size_t i = 0; i < scene.size(); ++i) scene[i] += gain * music[i] + hiss * noise(random);
  std::vector<std::vector<float>> features = musicFeatures(HeldSound(std::move(scene)), {0, kScene});
  std::vector<Step> steps;
  for (size_t i = 0; i < features.size(); ++i) {
    const float voice = loudnessOf(std::span(speech).subspan(i * kStepSamples, kStepSamples)) - loudness;
    if (voice > kVoice || voice < kNoVoice) steps.push_back({std::move(features[i]), voice > kVoice});
  }
  return steps;
}

/// Weights that learn from mistakes, each at its own pace (Adam).
class Learner {
 public:
  Learner(size_t count, float spread, Random& random)
      : weights(count), slopes(count), means_(count), squares_(count) {
    for (float& weight : weights) weight = float(random.between(-1, 1)) * spread;
  }
  void learn(int round, float pace) {
    const float young = 1 - std::pow(0.9f, float(round)), old = 1 - std::pow(0.999f, float(round));
    for (size_t i = 0; i < weights.size(); ++i) {
      means_[i] += 0.1f * (slopes[i] - means_[i]);
      squares_[i] += 0.001f * (slopes[i] * slopes[i] - squares_[i]);
      weights[i] -= pace * means_[i] / young / (std::sqrt(squares_[i] / old) + 1e-8f);
      slopes[i] = 0;
    }
  }

  std::vector<float> weights, slopes;

 private:
  std::vector<float> means_, squares_;
};

/// The lines of the model's file: rows of weights, each followed by a constant.
std::string fit(const std::vector<Step>& steps, Random random) {
  constexpr int kRounds = 6000, kSteps = 2048;
  const size_t count = steps[0].features.size();
  std::vector<float> means(count), spreads(count);
  for (const Step& step : steps)
    for (size_t i = 0; i < count; ++i) means[i] += step.features[i] / float(steps.size());
  for (const Step& step : steps)
    for (size_t i = 0; i < count; ++i)
      spreads[i] += std::pow(step.features[i] - means[i], 2.0f) / float(steps.size());
  for (float& spread : spreads) spread = std::sqrt(spread) + 1e-3f;

  const size_t row = count + 1;
  Learner hidden(kHidden * row, 0.2f, random), output(kHidden + 1, 0.5f, random);
  std::vector<float> inputs(row, 1), units(kHidden + 1, 1);
  for (int round = 1; round <= kRounds; ++round) {
    for (int i = 0; i < kSteps; ++i) {
      const Step& step = steps[random.below(steps.size())];
      for (size_t k = 0; k < count; ++k) inputs[k] = (step.features[k] - means[k]) / spreads[k];
      float odds = output.weights[kHidden];
      for (size_t h = 0; h < kHidden; ++h) {
        float sum = 0;
        for (size_t k = 0; k < row; ++k) sum += hidden.weights[h * row + k] * inputs[k];
        units[h] = std::tanh(sum);
        odds += output.weights[h] * units[h];
      }
      const float mistake = (chanceOf(odds) - float(step.isVoice)) / kSteps;
      for (size_t h = 0; h <= kHidden; ++h) output.slopes[h] += mistake * units[h];
      for (size_t h = 0; h < kHidden; ++h) {
        const float slope = mistake * output.weights[h] * (1 - units[h] * units[h]);
        for (size_t k = 0; k < row; ++k) hidden.slopes[h * row + k] += slope * inputs[k];
      }
    }
    const float pace = 0.003f * std::min(1.0f, 2.05f - 2 * float(round) / kRounds);
    hidden.learn(round, pace);
    output.learn(round, pace);
  }

  std::ostringstream lines;
  lines.precision(3);
  lines << std::fixed;
  for (size_t h = 0; h < kHidden; ++h) {
    lines << "voice_hidden";
    float constant = hidden.weights[h * row + count];
    for (size_t k = 0; k < count; ++k) {
      const float weight = hidden.weights[h * row + k] / spreads[k];
      lines << ' ' << weight;
      constant -= weight * means[k];
    }
    lines << ' ' << constant << '\n';
  }
  lines << "voice";
  for (const float weight : output.weights) lines << ' ' << weight;
  lines << '\n';
  return lines.str();
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 3)
    return std::cerr << "fit_voice FOLDER MODEL: the folder has sounds in speech and music\n", 2;
  const std::filesystem::path folder = arguments[1], model = arguments[2];
  const Sounds speakers = soundsIn(folder / "speech"), pieces = soundsIn(folder / "music");
  std::vector<std::vector<Step>> scenes(10 * pieces.size());
  inParallel(int(std::thread::hardware_concurrency()), scenes.size(), [&] {
    return [&](size_t i) {
      Random random(uint32_t(i + 1));
      scenes[i] = listenTo(speakers[random.below(speakers.size())], pieces[i % pieces.size()], random);
    };
  });
  std::vector<Step> steps;
  for (auto& scene : scenes) std::ranges::move(scene, std::back_inserter(steps));

  std::istringstream old(readFile(model));
  std::string lines;
  for (std::string line; std::getline(old, line);)
    if (!line.starts_with("voice ") && !line.starts_with("voice_hidden ")) lines += line + '\n';
  replaceFile(model, lines + fit(steps, Random(1)));
}
