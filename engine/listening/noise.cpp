/*
 * Estimates the steady background of a sound, renders it as samples, makes hiss where it is
 * lacking, and measures its level. steadyNoise turns estimates of the background's power into
 * shares of the spectrum and renders those. The bins of backgroundAt feed missingNoise, so both
 * must keep the same spectrogram shape. measureNoise hands some stretches, with the steadyNoise of
 * each, to a NoiseMeter and reads the levels once all are added.
 */
#include "engine/listening/noise.h"

#include <numeric>
#include <random>

#include "engine/listening/spectrogram.h"

namespace engine::listening {

namespace {

/// Short enough for the moments in which a mouth is closed.
constexpr Spectrogram::Shape kBrief = {1024, 256};

}  // namespace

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
    // With five estimates a place of 4 takes the pair 3 and 4 with a factor of 1, so before + 1
    // stays inside. A range that isn't empty gives at least two estimates, which size() - 2 relies
    // on.
    const size_t before = std::min(size_t(place), steady.size() - 2);
    for (int bin = 0; bin < noise.bins(); ++bin)
      noise[step][bin] =
          kCaution * std::lerp(steady[before][bin], steady[before + 1][bin], place - float(before));
  }

  // Shape and range equal those above, so steps and bins of both spectrograms match.
  if (found != nullptr) {
    constexpr float kLeft = 0.03f;
    const Spectrogram other(*found, range.widened(kSpacing), {2048, 512});
    for (int step = 0; step < noise.steps(); ++step)
      for (int bin = 0; bin < noise.bins(); ++bin) noise[step][bin] += kLeft * other.power()[step][bin];
  }

  Grid shares = wantedShares(spectrogram.power(), noise, kMemory);
  // The root of -35 dB is about 0.018, so a layer holds at most 0.982 of the amplitude in a bin,
  // even where nothing is wanted.
  const float most = 1 - std::sqrt(powerOf(kDeepest));
  for (int step = 0; step < shares.steps(); ++step)
    for (float& share : shares[step]) share = most * (1 - share);
  return spectrogram.render(shares, range);
}

std::vector<float> backgroundAt(const Sound& sound, int64_t place) {
  const Range around = Range{place, place}.widened(kWindow / 8);
  return steadyPower(Spectrogram(sound, around, kBrief), around);
}

Samples missingNoise(const Sound& sound, const std::vector<float>& background) {
  constexpr int kNear = 2;  // bins
  const Range all = {0, sound.frames()}, spoken = all.widened(kBrief.size);
  const Range wide = spoken.widened(kBrief.size);
  Samples hiss(size_t(wide.frames()) * 2);
  // The seed is the default one: equal input gives equal hiss.
  std::minstd_rand random;
  for (size_t i = 0; i < hiss.size(); i += 2)
    hiss[i] = hiss[i + 1] = std::uniform_real_distribution<float>(-1, 1)(random);
  const Spectrogram present(sound, spoken, kBrief), white(PartOfSound(wide, hiss), spoken, kBrief);
  const float everywhere = 1.0f / 3 / float(white.bins());  // The power of the hiss in a bin.
  Grid shares(white.steps(), white.bins());
  for (int step = 0; step < shares.steps(); ++step)
    for (int bin = 0; bin < shares.bins(); ++bin) {
      const float there = mean(part(present.power()[step], bin - kNear, bin + kNear + 1));
      // Shares scale amplitude, hence the root: where a quarter of the hiss's power is lacking,
      // the share is 0.5. Where the sound has enough already, it is 0.
      shares[step][bin] = std::sqrt(std::max(background[bin] - there, 0.0f) / everywhere);
    }
  return white.render(shares, all);
}

void NoiseMeter::add(const Samples& sound, const Samples& noise) {
  constexpr size_t kMoment = size_t(framesOf(0.1)) * 2;
  constexpr float kHiddenDb = 20;  // beside a voice
  for (size_t at = 0; at < sound.size(); at += kMoment) {
    const auto levelOf = [&](const Samples& samples) {
      const size_t count = std::min(kMoment, samples.size() - at);
      const float* const first = &samples[at];
      return decibelsOf(std::inner_product(first, first + count, first, 0.0f) / float(count));
    };
    sounds_.push_back(levelOf(sound));
    const float level = levelOf(noise);
    // Beside a sound of -30 dB, noise of -45 dB counts, while noise of -55 dB is entered as
    // silence. The noise must be as long as the sound, whose size alone ends the loop.
    noises_.push_back(level > sounds_.back() - kHiddenDb ? level : decibelsOf(0));
  }
}

NoiseLevels NoiseMeter::levels() const {
  return {.noiseDb = quantileOfCopy(noises_, 0.98f), .soundDb = quantileOfCopy(sounds_, 0.9f)};
}

NoiseLevels measureNoise(const Sound& sound, Job& job) {
  constexpr int64_t kStretch = kWindow / 4;
  // The + 1 keeps the count at 6: 601 frames in strides of 100 would begin a seventh stretch.
  const int64_t stride = std::max(kStretch, sound.frames() / 6 + 1);
  NoiseMeter meter;
  for (int64_t at = 0; at < sound.frames(); at += stride) {
    job.throwIfCancelled();
    const Range stretch = {at, std::min(at + kStretch, sound.frames())};
    meter.add(sound.read(stretch), steadyNoise(sound, stretch));
  }
  return meter.levels();
}

}  // namespace engine::listening
