#include "engine/export/loudness.h"

#include <cmath>

#include "bridge/wire/engine_failures.h"
#include "engine/export/audio_export.h"
#include "engine/media/loudness_meter.h"
#include "engine/media/parallel.h"

namespace engine {

namespace {

constexpr int64_t kStretch = 30 * kWorkingRate;
constexpr int64_t kPart = kWorkingRate;
/// The standard looks at 400 ms every 100 ms: with this much before each stretch, all stretches together are
/// measured as if it were one.
constexpr int64_t kRunUp = 3 * kWorkingRate / 10;

std::vector<LoudnessMeter> measure(const ExportSound& sound, int modes, Job& job, size_t every = 1,
                                   uint64_t worth = 0) {
  std::vector<LoudnessMeter> meters((loudnessStretches(sound) + every - 1) / every);
  inParallel(job.threads(), meters.size(), [&] {
    return [&, reader = ExportReader(sound)](size_t place) mutable {
      const size_t stretch = place * every;
      meters[place] = makeLoudnessMeter(modes);
      const int64_t start = int64_t(stretch) * kStretch;
      const int64_t end = std::min(sound.frames, start + kStretch);
      for (int64_t at = stretch == 0 ? 0 : start - kRunUp; at < end; at += kPart) {
        job.throwIfCancelled(kExportCancelled);
        const auto frames = size_t(std::min(kPart, end - at));
        ebur128_add_frames_float(meters[place].get(), reader.read(at, frames), frames);
      }
      job.advance(worth * (place + 1) / meters.size() - worth * place / meters.size());
    };
  });
  return meters;
}

double loudnessOf(const std::vector<LoudnessMeter>& meters) {
  std::vector<ebur128_state*> all;
  for (const auto& meter : meters) all.push_back(meter.get());
  double loudness = -HUGE_VAL;
  if (!all.empty()) ebur128_loudness_global_multiple(all.data(), all.size(), &loudness);
  return loudness;
}

}  // namespace

size_t loudnessStretches(const ExportSound& sound) {
  return size_t((sound.frames + kStretch - 1) / kStretch);
}

double measureLoudness(const ExportSound& sound, Job& job, size_t every, uint64_t worth) {
  return loudnessOf(measure(sound, EBUR128_MODE_I, job, every, worth));
}

Loudness measureLoudnessAndPeak(const ExportSound& sound, Job& job) {
  const std::vector<LoudnessMeter> meters = measure(sound, EBUR128_MODE_I | EBUR128_MODE_TRUE_PEAK, job);
  double highest = 0;
  for (const LoudnessMeter& meter : meters) {
    for (unsigned channel = 0; channel < kWorkingChannels; ++channel) {
      double peak = 0;
      ebur128_true_peak(meter.get(), channel, &peak);
      highest = std::max(highest, peak);
    }
  }
  return {loudnessOf(meters), 20 * std::log10(highest)};
}

}  // namespace engine
