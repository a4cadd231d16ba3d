#include "engine/listening/noise.h"

#include "engine/listening/parameters.h"
#include "engine/listening/spectrogram.h"

namespace engine::listening {

NoiseModel::NoiseModel(const std::filesystem::path& path) {
  const Parameters numbers(path, "orvo-noise-parameters-1");
  overestimate = numbers.number("overestimate");
  memory = numbers.number("memory");
  deepestDb = numbers.number("deepest_db");
}

Samples noiseLayer(const Sound& sound, Range window, const NoiseModel& model) {
  // The noise is judged at fixed places, each from the sound between its neighbours, and glides from one to
  // the next: two windows agree at their seam without knowing of each other.
  constexpr int64_t kSpacing = kWindow / 8;
  const Spectrogram spectrogram(sound, window.widened(kSpacing), {2048, 512});
  std::vector<std::vector<float>> steady;
  for (int64_t at = window.start; at < window.end + kSpacing; at += kSpacing) {
    const int64_t inside = std::min(at, sound.frames());
    steady.push_back(steadyPower(spectrogram, Range{inside, inside}.widened(kSpacing)));
  }

  const float caution = model.overestimate;
  Grid noise(spectrogram.steps(), spectrogram.bins());
  for (int step = 0; step < noise.steps(); ++step) {
    const float place =
        std::clamp(float(spectrogram.frameOf(step) - window.start) / kSpacing, 0.0f, steady.size() - 1.0f);
    const size_t before = std::min(size_t(place), steady.size() - 2);
    for (int bin = 0; bin < noise.bins(); ++bin)
      noise[step][bin] = caution * (steady[before][bin] +
                                    (place - before) * (steady[before + 1][bin] - steady[before][bin]));
  }

  Grid shares = wantedShares(spectrogram.power(), noise, model.memory);
  const float most = 1 - std::sqrt(powerOf(model.deepestDb));
  for (int step = 0; step < shares.steps(); ++step)
    for (float& share : shares[step]) share = most * (1 - share);
  return spectrogram.render(shares, window);
}

NoiseLevels measureNoise(const Sound& sound, Job& job) {
  const int64_t stride = std::max(kWindow, sound.frames() / 6 + 1);
  std::vector<float> levels;
  float noise = 0;
  int windows = 0;
  for (int64_t at = 0; at < sound.frames(); at += stride) {
    job.throwIfCancelled();
    const Range window = {at, std::min(at + kWindow, sound.frames())};
    const Spectrogram spectrogram(sound, window, {2048, 512});
    for (const float power : steadyPower(spectrogram, window)) noise += power;
    std::ranges::copy(spectrogram.band(0, kWorkingRate / 2), back_inserter(levels));
    ++windows;
  }
  return {decibelsOf(noise / float(std::max(windows, 1))), decibelsOf(quantile(levels, 0.9f))};
}

}  // namespace engine::listening
