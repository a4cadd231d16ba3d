#include "engine/listening/noise.h"

#include "engine/listening/spectrogram.h"

namespace engine::listening {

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
