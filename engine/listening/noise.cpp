#include "engine/listening/noise.h"

#include "engine/listening/spectrogram.h"

namespace engine::listening {

Samples steadyNoise(const Sound& sound, Range range, const Sound* found) {
  constexpr int64_t kSpacing = kWindow / 8;
  constexpr float kCaution = 2, kMemory = 0.88f, kDeepest = -35;
  // The noise is judged at some places, each from the sound between its neighbours, and glides from one to
  // the next.
  const Spectrogram spectrogram(sound, range.widened(kSpacing), {2048, 512});
  std::vector<std::vector<float>> steady;
  for (int64_t at = range.start; at < range.end + kSpacing; at += kSpacing) {
    const int64_t inside = std::clamp<int64_t>(at, 0, sound.frames());
    steady.push_back(steadyPower(spectrogram, Range{inside, inside}.widened(kSpacing)));
  }

  Grid noise(spectrogram.steps(), spectrogram.bins());
  for (int step = 0; step < noise.steps(); ++step) {
    const float place =
        std::clamp(float(spectrogram.frameOf(step) - range.start) / kSpacing, 0.0f, steady.size() - 1.0f);
    const size_t before = std::min(size_t(place), steady.size() - 2);
    for (int bin = 0; bin < noise.bins(); ++bin)
      noise[step][bin] =
          kCaution * std::lerp(steady[before][bin], steady[before + 1][bin], place - float(before));
  }

  if (found != nullptr) {
    constexpr float kLeft = 0.03f;
    const Spectrogram other(*found, range.widened(kSpacing), {2048, 512});
    for (int step = 0; step < noise.steps(); ++step)
      for (int bin = 0; bin < noise.bins(); ++bin) noise[step][bin] += kLeft * other.power()[step][bin];
  }

  Grid shares = wantedShares(spectrogram.power(), noise, kMemory);
  const float most = 1 - std::sqrt(powerOf(kDeepest));
  for (int step = 0; step < shares.steps(); ++step)
    for (float& share : shares[step]) share = most * (1 - share);
  return spectrogram.render(shares, range);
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
