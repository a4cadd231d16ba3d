#include "engine/listening/plosives.h"

#include "engine/listening/spectrogram.h"

namespace engine::listening {

Samples plosiveLayer(const Sound& sound, Range window) {
  constexpr int64_t kContext = framesOf(3);
  const Spectrogram spectrogram(sound, window.widened(kContext + framesOf(0.5)), {2048, 512, 1000});
  const std::vector<float> rumble = spectrogram.band(0, 60), voice = spectrogram.band(100, 1000);
  const int reach = spectrogram.stepOf(spectrogram.frameOf(0) + kContext);
  Grid shares(spectrogram.steps(), spectrogram.binOf(250));
  std::vector<float> column;
  int last = -1;  // the step of a thump that was found last
  for (int step = reach; step + reach < spectrogram.steps(); ++step) {
    // No voice is so low: a thump is strong there beside the voice of the moment and of the seconds around.
    // It ends when it has died away: cut off earlier, its rest would be another thump.
    if (rumble[step] < mean(part(voice, step - 1, step + 2)) * powerOf(-12)) continue;
    const bool isRest = last == step - 1;
    if (!isRest &&
        rumble[step] < quantileOfCopy(part(voice, step - reach, step + reach), 0.9f) * powerOf(-15))
      continue;
    if (rumble[step] <= quantileOfCopy(part(rumble, step - reach, step + reach), 0.75f) * powerOf(12))
      continue;
    last = step;

    // Each low bin comes down to what is usual for it. One that is far stronger than the rumble is a voice.
    for (int bin = 0; bin < shares.bins(); ++bin) {
      column.clear();
      for (int other = step - reach; other < step + reach; ++other)
        column.push_back(spectrogram.power()[other][bin]);
      const float usual = quantile(column, 0.8f);
      for (int near = step - 1; near <= step + 1; ++near) {
        const float power = spectrogram.power()[near][bin] + kSilence;
        shares[near][bin] =
            std::clamp(std::min(1 - std::sqrt(usual / power), 2 * rumble[near] / power), 0.0f, 1.0f);
      }
    }
  }
  return spectrogram.render(shares, window);
}

}  // namespace engine::listening
