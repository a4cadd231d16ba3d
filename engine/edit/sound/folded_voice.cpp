#include "engine/edit/sound/folded_voice.h"

#include <algorithm>
#include <cmath>
#include <mutex>
#include <numbers>

#include "engine/media/engine_error.h"

namespace engine {

namespace {

constexpr uint64_t kEnoughFrames = 20ull * kWorkingRate;

float measure(const Snapshot& edit, uint16_t speaker) {
  double recorded = 0, folded = 0;
  uint64_t frames = 0;
  std::vector<float> samples;
  const auto listen = [&](const Unit& unit, uint32_t, uint64_t) {
    if (unit.speaker != speaker || unit.is(kSilence) || unit.is(kImported)) return;
    for (const Unit& part : unit.sounds()) {
      const auto& sound = edit.material->source(part.source).sound;
      if (frames >= kEnoughFrames || !sound || part.is(kSilence)) continue;
      const size_t count = std::min<uint64_t>(part.soundEnd() - part.soundStart(), kEnoughFrames - frames);
      samples.resize(count * kWorkingChannels);
      sound->readSamples(samples.data(), part.soundStart(), count);
      for (size_t i = 0; i < samples.size(); i += kWorkingChannels) {
        const double left = samples[i], right = samples[i + 1], middle = (left + right) / 2;
        recorded += (left * left + right * right) / 2;
        folded += middle * middle;
      }
      frames += count;
    }
  };
  try {
    // As they were recorded: so no cut changes it.
    edit.original.forEach(0, edit.original.size(), listen);
    if (frames == 0) edit.list.forEach(0, edit.list.size(), listen);
  } catch (const EngineError&) {  // Whoever plays the damaged file is told.
  }
  if (recorded == 0) return 1;
  return float(std::clamp(std::sqrt(recorded / folded), 1.0, std::numbers::sqrt2));
}

}  // namespace

float foldedGain(const Snapshot& edit, uint16_t speaker) {
  struct Known {
    std::weak_ptr<const Material> material;
    uint16_t speaker = 0;
    float gain = 1;
  };
  static std::mutex mutex;
  static std::vector<Known> known;
  std::lock_guard lock(mutex);
  std::erase_if(known, [](const Known& each) { return each.material.expired(); });
  for (const Known& each : known)
    if (each.speaker == speaker && each.material.lock() == edit.material) return each.gain;
  known.push_back({edit.material, speaker, measure(edit, speaker)});
  return known.back().gain;
}

}  // namespace engine
