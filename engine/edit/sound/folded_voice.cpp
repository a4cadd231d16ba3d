/*
 * Finds the gain that gives a speaker back the power lost when left and right are folded into
 * their middle. It gathers a limited amount of their sound, then compares the energy of both
 * channels with that of the middle. The result is kept per material and speaker, and measured
 * again once the gathered stretches differ.
 */
#include "engine/edit/sound/folded_voice.h"

#include <algorithm>
#include <cmath>
#include <mutex>
#include <numbers>

#include "engine/media/engine_error.h"

namespace engine {

namespace {

constexpr uint64_t kEnoughFrames = 20ull * kWorkingRate;

struct SoundStretch {
  uint32_t sound = 0;
  uint64_t start = 0, frames = 0;
  bool operator==(const SoundStretch&) const = default;
};

/// What is heard of somebody, as long as it takes to know where they are.
std::vector<SoundStretch> heardOf(const EditList& list, uint16_t speaker, const Material& material) {
  std::vector<SoundStretch> heard;
  uint64_t frames = 0;
  for (const EditList::Entry& entry : list.entries())
    for (const Unit& unit : entry.leaf->units) {
      if (unit.speaker != speaker || unit.is(kSilence) || unit.is(kImported)) continue;
      for (const Unit& part : unit.sounds()) {
        if (part.is(kSilence) || !material.source(part.source).sound) continue;
        // Cutting the last stretch to what is left makes the total land exactly on the limit,
        // which the equality test below relies on.
        const uint64_t count =
            std::min<uint64_t>(part.soundEnd() - part.soundStart(), kEnoughFrames - frames);
        heard.push_back({soundNumber(part.source), part.soundStart(), count});
        frames += count;
        if (frames == kEnoughFrames) return heard;
      }
    }
  return heard;
}

/// Throws EngineError for a damaged file.
float measure(const std::vector<SoundStretch>& heard, const Material& material) {
  double recorded = 0, folded = 0;
  std::vector<float> samples;
  for (const SoundStretch& part : heard) {
    samples.resize(part.frames * kWorkingChannels);
    material.source(part.sound).sound->readSamples(samples.data(), part.start, part.frames);
    for (size_t i = 0; i < samples.size(); i += kWorkingChannels) {
      const double left = samples[i], right = samples[i + 1], middle = (left + right) / 2;
      recorded += (left * left + right * right) / 2;
      folded += middle * middle;
    }
  }
  // Silence, or nothing heard at all, would otherwise divide zero by zero.
  if (recorded == 0) return 1;
  // Equal channels give 1. One channel alone gives (1/2) / (1/4) = 2, so the square root of 2.
  // Opposite channels cancel to a folded energy of 0, and the clamp turns that infinity into the
  // same upper bound.
  return float(std::clamp(std::sqrt(recorded / folded), 1.0, std::numbers::sqrt2));
}

}  // namespace

float foldedGain(const Snapshot& edit, uint16_t speaker) {
  // As they were recorded: so no cut changes it. Who got their name later isn't found there.
  std::vector<SoundStretch> heard = heardOf(edit.original, speaker, *edit.material);
  if (heard.empty()) heard = heardOf(edit.list, speaker, *edit.material);

  struct Known {
    std::weak_ptr<const Material> material;
    uint16_t speaker = 0;
    std::vector<SoundStretch> heard;
    float gain = 1;
  };
  static std::mutex mutex;
  static std::vector<Known> all;
  // Held while measuring too, so a second caller waits and finds the finished gain.
  std::lock_guard lock(mutex);
  // The weak pointers don't keep a material alive, so entries of released ones are dropped here.
  std::erase_if(all, [](const Known& each) { return each.material.expired(); });
  auto known = std::ranges::find_if(all, [&](const Known& each) {
    return each.speaker == speaker && each.material.lock() == edit.material;
  });
  if (known != all.end() && known->heard == heard) return known->gain;
  try {
    const float gain = measure(heard, *edit.material);
    // Added only after measuring succeeded, so a failure leaves no entry behind and the next call
    // tries again.
    if (known == all.end()) known = all.insert(known, {.material = edit.material, .speaker = speaker});
    known->heard = std::move(heard);
    return known->gain = gain;
  } catch (const EngineError&) {  // Whoever plays the damaged file is told.
    return 1;
  }
}

}  // namespace engine
