/*
 * Measures how a room echoes in seven bands of pitch and takes that echo out of a track.
 * measureRoom gathers the power of each band from windows spread over the sound, and fit finds a
 * decay and a strength for it. reverbLayer predicts the late echo from these and renders it as
 * samples. reduceReverb measures once for the whole track, then subtracts the layer window by
 * window and writes the result as a WAV file.
 */
#include "engine/listening/reverb.h"

#include <array>

#include "engine/listening/spectrogram.h"

namespace engine::listening {

namespace {

constexpr Spectrogram::Shape kShape = {1536, 384};
constexpr int kLate = 6;  // steps, 48 ms: what comes sooner is heard as part of the voice
constexpr std::array<float, 8> kEdges = {0, 300, 600, 1200, 2400, 4000, 7000, kWorkingRate / 2};
constexpr size_t kBands = kEdges.size() - 1;

// The factor for power in one step, if it falls by 60 dB in the given time: 0.4 seconds at 8 ms a
// step make -1.2 dB, or about 0.76.
float decayPerStep(float seconds) { return powerOf(-60.0f * kShape.hop / kWorkingRate / seconds); }

/// A sound can't fall below its own echo. For each decay, the lowest values of "power over echo" tell how
/// strong an echo of that decay can be at most; the decay whose echo then explains the most is the room's.
RoomBand fit(const std::vector<float>& power) {
  std::vector<float> heard;
  std::ranges::copy_if(power, back_inserter(heard), [](float value) { return value > kSilence; });
  const float loud = quantile(heard, 0.95f) * powerOf(-20);
  RoomBand best;
  float bestExplained = 0;
  for (const float seconds : {0.2f, 0.3f, 0.4f, 0.55f, 0.7f, 0.9f, 1.2f, 1.6f, 2.2f}) {
    const float decay = decayPerStep(seconds);
    std::vector<float> ratios;
    float echo = 0, recent = 0;
    for (size_t step = kLate; step + 1 < power.size(); ++step) {
      echo = decay * echo + (1 - decay) * power[step - kLate];
      // This falls at a fixed pace, not at the decay being tried. So all decays are judged by the
      // same moments, and their sums can be compared.
      recent = std::max(recent * decayPerStep(1.2f), power[step - kLate]);
      const float now = mean(part(power, int(step) - 1, int(step) + 2));
      if (recent > loud && now > kSilence) ratios.push_back(now / (echo + kSilence));
    }
    // A low quantile instead of the minimum, so that a few odd moments don't set the strength.
    const float strength = quantile(ratios, 0.05f);
    float explained = 0;
    // With a strength of 0.2, a moment at 0.4 times the echo counts half, and one at 0.2 or less
    // counts fully. Without ratios the sum stays 0 and no decay is chosen.
    for (const float ratio : ratios) explained += std::min(1.0f, strength / ratio);
    if (explained > bestExplained) {
      best = {seconds, std::min(strength, 1.0f)};
      bestExplained = explained;
    }
  }
  return best;
}

}  // namespace

Room measureRoom(const Sound& sound, Job& job) {
  std::array<std::vector<float>, kBands> bands;
  // A stride is never shorter than a window, so no sound is counted twice.
  const int64_t stride = std::max(kWindow, sound.frames() / 6 + 1);
  for (int64_t at = 0; at < sound.frames(); at += stride) {
    job.throwIfCancelled();
    const Spectrogram spectrogram(sound, {at, std::min(at + kWindow, sound.frames())}, kShape);
    for (size_t band = 0; band < kBands; ++band)
      std::ranges::copy(spectrogram.band(kEdges[band], kEdges[band + 1]), back_inserter(bands[band]));
  }
  Room room;
  for (const auto& power : bands) room.push_back(fit(power));
  return room;
}

Samples reverbLayer(const Sound& sound, Range window, const Room& room, int level) {
  struct Level {
    float overestimate, deepestDb;
  };
  constexpr Level kLevels[] = {{1.5f, -6}, {2, -10}, {3, -15}, {4.5f, -22}};
  const auto [overestimate, deepestDb] = kLevels[std::clamp(level, 1, 4) - 1];

  // The echo below starts from nothing, so it needs the sound before the window to build up.
  // Without it, each window would begin with too little echo.
  const Spectrogram spectrogram(sound, window.widened(framesOf(2)), kShape);
  Grid echo(spectrogram.steps(), spectrogram.bins());
  for (size_t band = 0; band < kBands; ++band) {
    if (room[band].strength == 0) continue;
    const float decay = decayPerStep(room[band].seconds);
    // The factor 1 - decay must stay as in fit, where the strength was measured against an echo
    // scaled in this way.
    const float feed = (1 - decay) * room[band].strength * overestimate;
    const int low = spectrogram.binOf(kEdges[band]), high = spectrogram.binOf(kEdges[band + 1]);
    // Steps must run in order, as each builds on the one before. The tiny constant keeps a long
    // silence from driving the echo down to denormal numbers.
    for (int step = kLate; step < echo.steps(); ++step)
      for (int bin = low; bin < high; ++bin)
        echo[step][bin] =
            decay * echo[step - 1][bin] + feed * spectrogram.power()[step - kLate][bin] + 1e-25f;
  }
  Grid shares = wantedShares(spectrogram.power(), echo, 0.7f);
  // Level 1 takes at most about half of the amplitude in a bin, level 4 about 0.92.
  const float most = 1 - std::sqrt(powerOf(deepestDb));
  for (int step = 0; step < shares.steps(); ++step)
    for (float& share : shares[step]) share = most * (1 - share);
  return spectrogram.render(shares, window);
}

void reduceReverb(const Sound& track, int level, const std::filesystem::path& output, Job& job) {
  if (level < 1 || level > 4) throw EngineError("A reverb level lies between 1 and 4");
  const KeptMemory memory;
  const Room room = measureRoom(track, job);
  PendingFile pending(output);
  const WavHeader header = makeWavHeader({}, uint64_t(track.frames()));
  pending.file().write(header.data(), header.size(), 0);
  job.expect(uint64_t(track.frames()));
  for (int64_t at = 0; at < track.frames(); at += kWindow) {
    job.throwIfCancelled();
    const Range window = {at, std::min(at + kWindow, track.frames())};
    Samples heard = track.read(window);
    {
      Samples layer = reverbLayer(track, window, room, level);
      for (size_t i = 0; i < heard.size(); ++i) heard[i] = std::clamp(heard[i] - layer[i], -1.0f, 1.0f);
      KeptMemory::giveBack(std::move(layer));
    }
    const size_t bytes = size_t(window.frames()) * kWorkingFrameBytes;
    std::vector<uint8_t> packed(bytes + 2);
    packSamples(heard.data(), heard.size(), 3, packed.data());
    // The offset follows from the window's place, so the windows lie end to end behind the header.
    pending.file().write(packed.data(), bytes, kWavHeaderBytes + uint64_t(at) * kWorkingFrameBytes);
    job.advance(uint64_t(window.frames()));
  }
  // A job cancelled during the last window still stops here, before the output is committed.
  job.throwIfCancelled();
  pending.commit();
}

}  // namespace engine::listening
