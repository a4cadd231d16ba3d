/*
 * Measures a sound in stretches of 30 seconds, which threads take side by side, and joins the
 * results into one figure. Each stretch adds to its own meter, found by its place, so the threads
 * share no measuring state and need no lock. The meters are joined only when all stretches are
 * through.
 */
#include "engine/export/loudness.h"

#include <cmath>

#include "bridge/wire/engine_failures.h"
#include "engine/export/audio_export.h"
#include "engine/export/loudness_powers.h"
#include "engine/media/loudness_meter.h"
#include "engine/media/parallel.h"

namespace engine {

namespace {

constexpr int64_t kStretchSeconds = 30;

/// Hands the sound out in its stretches: add(number of the stretch, samples, frames).
template <class Add>
void inStretches(const ExportSound& sound, Job& job, Add add, size_t every = 1, uint64_t worth = 0,
                 uint32_t rate = kWorkingRate) {
  // The standard looks at 400 ms every 100 ms: with this much before each stretch, all stretches together are
  // measured as if it were one.
  const int64_t runUp = 3 * rate / 10;
  const int64_t stretchFrames = kStretchSeconds * rate;
  const auto all = int64_t(sound.framesAt(rate));
  // Rounds up, so that the last stretches count too: 5 stretches with every = 2 give 3 places, for
  // stretches 0, 2 and 4. `every` must not be 0.
  const size_t count = (loudnessStretches(sound) + every - 1) / every;
  inParallel(job.threads(), count, [&] {
    return [&, reader = ExportReader(sound, rate)](size_t place) mutable {
      const size_t stretch = place * every;
      const int64_t start = int64_t(stretch) * stretchFrames;
      const int64_t end = std::min(all, start + stretchFrames);
      // Reads a second at a time, so cancelling takes effect within a stretch. The first stretch
      // has nothing before it to run up on.
      for (int64_t at = stretch == 0 ? 0 : start - runUp; at < end; at += rate) {
        job.throwIfCancelled(kExportCancelled);
        const auto frames = size_t(std::min<int64_t>(rate, end - at));
        add(place, reader.read(at, frames), frames);
      }
      // The differences add up to exactly `worth` in whatever order the places finish: 10 over 3
      // places gives 3, 3 and 4.
      job.advance(worth * (place + 1) / count - worth * place / count);
    };
  });
}

}  // namespace

size_t loudnessStretches(const ExportSound& sound) {
  constexpr int64_t kFrames = kStretchSeconds * kWorkingRate;
  return size_t((sound.frames + kFrames - 1) / kFrames);
}

double measureLoudness(const ExportSound& sound, Job& job, size_t every, uint64_t worth, uint32_t rate) {
  // Must have as many entries as inStretches counts places, as `place` is the index.
  std::vector<LoudnessPowers> powers((loudnessStretches(sound) + every - 1) / every, LoudnessPowers(rate));
  inStretches(
      sound, job,
      [&](size_t place, const float* samples, size_t frames) { powers[place].add(samples, frames); }, every,
      worth, rate);
  return LoudnessPowers::loudnessOf(powers);
}

Loudness measureLoudnessAndPeak(const ExportSound& sound, Job& job) {
  std::vector<LoudnessMeter> meters(loudnessStretches(sound));
  for (LoudnessMeter& meter : meters) meter = makeLoudnessMeter(EBUR128_MODE_I | EBUR128_MODE_TRUE_PEAK);
  inStretches(sound, job, [&](size_t place, const float* samples, size_t frames) {
    ebur128_add_frames_float(meters[place].get(), samples, frames);
  });
  // Averaging the stretches' own results would be wrong: what counts as a pause depends on the
  // loudness of the whole.
  std::vector<ebur128_state*> all;
  double highest = 0;
  for (const LoudnessMeter& meter : meters) {
    all.push_back(meter.get());
    for (unsigned channel = 0; channel < kWorkingChannels; ++channel) {
      double peak = 0;
      ebur128_true_peak(meter.get(), channel, &peak);
      // The run-ups are heard twice, which can't change a maximum.
      highest = std::max(highest, peak);
    }
  }
  // Stays so for a sound without frames, which has no meters.
  double loudness = -HUGE_VAL;
  if (!all.empty()) ebur128_loudness_global_multiple(all.data(), all.size(), &loudness);
  return {loudness, 20 * std::log10(highest)};
}

}  // namespace engine
