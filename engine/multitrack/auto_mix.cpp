/*
 * Finds out who speaks when from recordings of several microphones that may also hear each other's
 * speakers. listenTo() measures each recording in blocks, smooths the levels, estimates how loud
 * each voice arrives at the other microphones, and accepts as speech what stands out from both the
 * background and that bleed. Each stage needs the finished results of the one before for all
 * microphones, so their order is fixed. autoMix() turns the speech into volume points, and
 * microphoneTurns() into a list of who is loudest when.
 */
#include "engine/multitrack/auto_mix.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numbers>

#include "engine/media/parallel.h"
#include "engine/multitrack/envelope.h"

namespace engine {

namespace {

constexpr uint64_t kBlock = kWorkingRate / 100;  ///< 10 ms: levels and speech are known in these steps
constexpr double kBlockSeconds = 0.01;
constexpr size_t kPart = 6000;   ///< blocks that one thread measures at a time
constexpr size_t kRunUp = 10;    ///< blocks until the filter has forgotten how it began
constexpr size_t kTogether = 4;  ///< frames that become one sample: voices are told apart below 6 kHz

// As a power this is -80 dB.
constexpr float kSilence = 1e-8f;     ///< a floor is never taken as lower
constexpr ptrdiff_t kHeldBlocks = 3;  ///< either way
constexpr float kFallingDb = 0.8f;    ///< of a held level, for each block
// The bleed in both directions added up: above this, two microphones count as hearing one voice.
constexpr double kSameVoiceDb = -6;
constexpr double kAboveFloorDb = 10;
constexpr double kAboveBleedDb = 4;
constexpr double kNearBleedDb = -3;

// These five count blocks: runs with fewer than 30 ms of sure speech are dropped, pauses below 500
// ms are bridged, and a reaction is shorter than 800 ms.
constexpr ptrdiff_t kBeside = 5;
constexpr ptrdiff_t kShortestSpeech = 3;
constexpr ptrdiff_t kShortestPause = 50;
constexpr ptrdiff_t kLongestReaction = 80;
constexpr ptrdiff_t kNearReaction = 40;

constexpr double kBefore = 0.15, kAfter = 0.25;  ///< seconds at full volume around speech
constexpr double kRamp = 0.05;

// The small addend keeps the logarithm finite: no power at all gives -200 dB.
double decibels(double power) { return 10 * std::log10(power + 1e-20); }
// For powers, not amplitudes: 10 dB are a factor of 10, and -6 dB about 0.25.
float powerOf(double decibels) { return float(std::pow(10, decibels / 10)); }

/// Blocks of the timeline from `start` up to `end`.
struct Stretch {
  ptrdiff_t start = 0;
  ptrdiff_t end = 0;

  ptrdiff_t length() const { return end - start; }
};
using Speech = std::vector<Stretch>;

/// Leaves out what lies below a voice, which would hide how loud it is.
class HighPass {
 public:
  double operator()(double sample) {
    // The weights 1, -2 and 1 add up to 0, so a constant offset in the recording disappears.
    const double result = kB * (sample - 2 * x1_ + x2_) - kA1 * y1_ - kA2 * y2_;
    // Each history moves on by one: the older place gets the previous value, and the newer one the
    // current.
    x2_ = std::exchange(x1_, sample);
    y2_ = std::exchange(y1_, result);
    return result;
  }

 private:
  // Second order, 120 Hz at 12 kHz.
  static inline const double kTan = std::tan(std::numbers::pi * 120 / (double(kWorkingRate) / kTogether));
  // A Butterworth filter by the bilinear transform. Dividing by the leading coefficient here
  // spares a division for each sample.
  static inline const double kNorm = 1 / (1 + std::numbers::sqrt2 * kTan + kTan * kTan);
  static inline const double kB = kNorm;
  static inline const double kA1 = 2 * (kTan * kTan - 1) * kNorm;
  static inline const double kA2 = (1 - std::numbers::sqrt2 * kTan + kTan * kTan) * kNorm;

  // The past of one continuous stretch of sound; another stretch needs a new filter.
  double x1_ = 0, x2_ = 0, y1_ = 0, y2_ = 0;
};

/// How loud a microphone is over time.
struct Levels {
  ptrdiff_t first = 0;        ///< block of the timeline
  std::vector<float> powers;  ///< averaged over 30 ms
  std::vector<float> held;    ///< what a voice that was just heard may still cause elsewhere
  float floor = 0;
  double loudness = 0;             ///< of its loudest blocks
  std::vector<ptrdiff_t> loudest;  ///< of the timeline

  ptrdiff_t end() const { return first + ptrdiff_t(powers.size()); }
};

float percentileOf(std::vector<float> values, double part) {
  if (values.empty()) return 0;
  const auto place = values.begin() + ptrdiff_t(double(values.size() - 1) * part);
  std::ranges::nth_element(values, place);
  return *place;
}

/// The power of each block of a part, from the sound itself.
class BlockMeter {
 public:
  void measure(const Microphone& microphone, size_t from, size_t count, float* powers) {
    // At the start of the sound there is less, or nothing, to run up on.
    const size_t runUp = std::min(from, kRunUp);
    HighPass filter;
    const uint8_t* source = nullptr;
    // A part from block 6000 begins at block 5990 and throws the first ten results away, so its
    // powers hardly depend on where the parts were divided.
    for (size_t block = 0; block < runUp + count; ++block) {
      if (block % kRead == 0) {
        // This may ask for more than the sound has: read() fills the rest with silence, which also
        // completes a last block that is short.
        microphone.sound->read(bytes_.data(), (from - runUp + block) * kBlock, kRead * kBlock);
        source = bytes_.data();
      }
      double sum = 0;
      for (size_t i = 0; i < kBlock / kTogether; ++i) {
        // Four frames of two channels make eight samples of 24 bits; their sum stays within 2^26
        // and fits.
        int32_t together = 0;
        for (size_t k = 0; k < kTogether * kWorkingChannels; ++k, source += 3) {
          uint32_t sample;
          std::memcpy(&sample, source, 4);
          // Shifting up and back drops the byte of the next sample and extends the sign.
          together += int32_t(sample << 8) >> 8;
        }
        const double sample = filter(together);
        sum += sample * sample;
      }
      // The largest sum of eight samples, so that a power of 1 stands for full level.
      constexpr double kFull = 8388608.0 * kTogether * kWorkingChannels;
      if (block >= runUp) powers[block - runUp] = float(sum / (kFull * kFull * (kBlock / kTogether)));
    }
  }

 private:
  static constexpr size_t kRead = 20;  ///< blocks: they stay in the processor's cache
  std::vector<uint8_t> bytes_ = std::vector<uint8_t>(kRead * kBlock * kWorkingFrameBytes + 1);
};

std::vector<Levels> measure(const std::vector<Microphone>& microphones, Job& job, bool isAll) {
  struct Part {
    size_t microphone = 0;
    size_t from = 0;
  };
  std::vector<Levels> levels(microphones.size());
  std::vector<Part> parts;
  for (size_t i = 0; i < microphones.size(); ++i) {
    // Rounded to the nearest block: a start at frame 700 becomes block 1. Levels are thus up to 5
    // ms off the timeline, but those of different microphones can be compared block by block.
    levels[i].first = ptrdiff_t((microphones[i].firstFrame + kBlock / 2) / kBlock);
    // The full size is set before the threads start; each part then writes its own range of the
    // vector.
    levels[i].powers.resize(size_t((microphones[i].sound->frames() + kBlock - 1) / kBlock));
    for (size_t from = 0; from < levels[i].powers.size(); from += kPart) parts.push_back({i, from});
  }
  inParallel(job.threads(), parts.size(), [&] {
    return [&, meter = BlockMeter()](size_t number) mutable {
      job.throwIfCancelled();
      const Part& part = parts[number];
      std::vector<float>& powers = levels[part.microphone].powers;
      const size_t count = std::min(kPart, powers.size() - part.from);
      meter.measure(microphones[part.microphone], part.from, count, &powers[part.from]);
      if (isAll) job.advance(count * kBlock);
    };
  });
  return levels;
}

// Smooths the powers and derives from them all that the comparison between microphones needs.
// measure() must have filled them before.
void complete(Levels& levels) {
  std::vector<float>& powers = levels.powers;
  const size_t count = powers.size();
  float before = 0;
  for (size_t i = 0; i < count; ++i) {
    const float after = i + 1 < count ? powers[i + 1] : 0;
    const float own = powers[i];
    powers[i] = (before + own + after) / 3;
    // Kept apart because the vector already holds the average at this place. Powers of 3, 6 and 0
    // become 3, 3 and 2.
    before = own;
  }
  // The level that one block in twenty stays at or below is taken for the background.
  levels.floor = std::max(kSilence, percentileOf(powers, 0.05));

  const float falling = powerOf(-kFallingDb);
  levels.held.resize(count);
  float held = 0;
  for (size_t i = 0; i < count; ++i) {
    const size_t from = i - std::min(i, size_t(kHeldBlocks));
    const size_t to = std::min(count, i + kHeldBlocks + 1);
    // The loudest block within 30 ms either way counts in full, which allows for small shifts
    // between recordings. After that the level sinks slowly, by 20 dB in 25 blocks, as an echo
    // might.
    held = std::max(held * falling, *std::max_element(&powers[from], &powers[from] + (to - from)));
    levels.held[i] = held;
  }

  const float loud = percentileOf(powers, 0.98);
  levels.loudness = decibels(loud);
  // A silent recording gets no loudest blocks, so no bleed is derived from it.
  if (loud <= kSilence) return;
  for (size_t i = 0; i < count; ++i)
    if (powers[i] >= loud) levels.loudest.push_back(levels.first + ptrdiff_t(i));
}

/// How loud the voice at one microphone arrives at another one, in dB; none when they never ran together.
std::optional<double> bleedOf(const Levels& from, const Levels& into) {
  std::vector<float> differences;
  for (const ptrdiff_t block : from.loudest) {
    // The recordings may begin and end at different times; blocks that the other one lacks tell
    // nothing.
    if (block < into.first || block >= into.end()) continue;
    differences.push_back(float(decibels(into.held[size_t(block - into.first)]) -
                                decibels(from.held[size_t(block - from.first)])));
  }
  if (differences.empty()) return std::nullopt;
  // Where the other speaker talks at the same moment the difference comes out too high, so a value
  // from the lower part is nearer to the bleed alone.
  return percentileOf(std::move(differences), 0.3);
}

using Bleeds = std::vector<std::optional<double>>;  ///< in dB, into each microphone

// The entry of the microphone itself stays empty and becomes the 0 on the diagonal.
Bleeds bleedsOf(size_t from, const std::vector<Levels>& levels) {
  Bleeds bleeds(levels.size());
  for (size_t into = 0; into < levels.size(); ++into)
    if (into != from) bleeds[into] = bleedOf(levels[from], levels[into]);
  return bleeds;
}

/// As factors, [from][into]. 0 on the diagonal.
std::vector<std::vector<float>> factorsOf(const std::vector<Bleeds>& decibels,
                                          const std::vector<Levels>& levels) {
  const size_t count = levels.size();
  // Pairs that never ran together keep the factor 0 and have no effect on each other.
  std::vector<std::vector<float>> factors(count, std::vector<float>(count, 0));
  for (size_t from = 0; from < count; ++from)
    for (size_t into = 0; into < count; ++into)
      if (decibels[from][into]) factors[from][into] = powerOf(*decibels[from][into]);
  for (size_t a = 0; a < count; ++a) {
    for (size_t b = a + 1; b < count; ++b) {
      // -2 dB one way and -3 dB back add up to -5: each hears the other's loudest moments almost
      // as well as its own. With a speaker at each microphone, -15 and -12 dB would be usual
      // values and pass.
      if (!decibels[a][b] || !decibels[b][a] || *decibels[a][b] + *decibels[b][a] <= kSameVoiceDb) continue;
      // Both hear one voice: the quieter one has none of its own to give.
      const size_t quieter = levels[a].loudness < levels[b].loudness ? a : b;
      // Just the row of what it gives is cleared. The louder one still counts against the quieter
      // one, so the voice is credited once; otherwise each could suppress the other.
      std::ranges::fill(factors[quieter], 0.0f);
    }
  }
  return factors;
}

// Compares each block of a microphone with its own background and with the bleed expected from all
// others, then joins what passes into stretches of the timeline.
Speech speechAt(size_t microphone, const std::vector<Levels>& levels,
                const std::vector<std::vector<float>>& bleeds) {
  const Levels& own = levels[microphone];
  std::vector<float> others(own.powers.size(), 0);
  for (size_t i = 0; i < levels.size(); ++i) {
    const Levels& other = levels[i];
    // The margin is part of the factor, so the sums in `others` are thresholds already.
    const float bleed = bleeds[i][microphone] * powerOf(kAboveBleedDb);
    if (bleed == 0) continue;
    const ptrdiff_t from = std::max(own.first, other.first), to = std::min(own.end(), other.end());
    // Powers of different voices add up, so several speakers at once raise the threshold together.
    // Without common blocks the loop doesn't run.
    for (ptrdiff_t block = from; block < to; ++block)
      others[size_t(block - own.first)] += other.held[size_t(block - other.first)] * bleed;
  }
  const float floor = own.floor * powerOf(kAboveFloorDb);
  // `share` lowers the threshold against bleed but not the one against the background. With 1 a
  // block must be 4 dB above the expected bleed; with `less`, about 0.2, it may lie up to 3 dB
  // below it.
  const auto isAbove = [&](ptrdiff_t block, float share) {
    const float power = own.powers[size_t(block)];
    return power > floor && power > others[size_t(block)] * share;
  };
  // Beside a moment when somebody surely speaks, less is enough: under a louder voice only peaks stand out.
  const float less = powerOf(kNearBleedDb - kAboveBleedDb);
  const auto count = ptrdiff_t(own.powers.size());
  struct Run {
    Stretch stretch;
    ptrdiff_t sure = 0;  ///< blocks of it
  };
  std::vector<Run> runs;
  for (ptrdiff_t block = 0; block < count; ++block) {
    if (!isAbove(block, 1)) continue;
    // The sure block is widened by up to five blocks either way, as long as the weaker test holds
    // without a gap.
    ptrdiff_t start = block, end = block + 1;
    while (start > std::max(ptrdiff_t(0), block - kBeside) && isAbove(start - 1, less)) --start;
    while (end < std::min(count, block + 1 + kBeside) && isAbove(end, less)) ++end;
    // Stretches that overlap or touch become one run, whose sure blocks are counted together.
    if (runs.empty() || start > runs.back().stretch.end) runs.push_back({{start, end}});
    runs.back().stretch.end = end;
    ++runs.back().sure;
  }
  Speech speech;
  for (const auto& [stretch, sure] : runs) {
    // A click may pass the strict test for a block or two; speech has to do so more often.
    if (sure < kShortestSpeech) continue;
    const ptrdiff_t start = own.first + stretch.start, end = own.first + stretch.end;
    // After a stretch that ends at block 300, one from 340 is joined to it, while one from 350
    // stands alone.
    if (speech.empty() || start - speech.back().end >= kShortestPause) speech.push_back({start, end});
    speech.back().end = end;
  }
  return speech;
}

/// Whether somebody speaks for longer than the reaction, just before it and on after it.
bool isAmid(const Speech& other, const Stretch& reaction) {
  bool isBefore = false, isAfter = false;
  // The search relies on stretches in order of time, as speechAt() delivers them, and skips those
  // that end more than 400 ms before the reaction.
  const auto first = std::ranges::lower_bound(other, reaction.start - kNearReaction, {}, &Stretch::end);
  for (auto stretch = first; stretch != other.end() && stretch->start <= reaction.end + kNearReaction;
       ++stretch) {
    if (stretch->length() <= reaction.length()) continue;
    // One long stretch may fulfil both, or two may share them: around a reaction at 500 to 560,
    // speech at 100 to 480 and at 590 to 900 counts.
    isBefore |= stretch->start < reaction.start;
    isAfter |= stretch->end > reaction.end;
  }
  return isBefore && isAfter;
}

// Turns stretches of the timeline into volume points in seconds from the start of the sound.
// Speech from block 200 to 300 in a sound that starts at 0 rises from 1.80 s to 1.85 s, stays full
// until 3.25 s and is back at rest at 3.30 s.
VolumePoints pointsFor(const Speech& speech, const Microphone& microphone, float restGain) {
  const double duration = secondsOf(microphone.sound->frames());
  const double offset = secondsOf(microphone.firstFrame);
  VolumePoints points;
  for (const Stretch& stretch : speech) {
    const double start = double(stretch.start) * kBlockSeconds - offset - kBefore;
    const double end = double(stretch.end) * kBlockSeconds - offset + kAfter;
    const double rise = std::max(0.0, start - kRamp);
    if (!points.empty() && rise <= points.back().time) {
      // The two points removed are the end of the full volume and the end of the fall after it, so
      // the volume stays up. A pause of 0.5 s is just used up by 0.3 s after the speech and 0.2 s
      // before the next.
      points.resize(points.size() - 2);  // No room to rest.
    } else {
      // Speech right at the start has no time to rise, and the volume begins at full.
      if (start > 0) points.push_back({rise, restGain});
      points.push_back({std::max(0.0, start), 1});
    }
    points.push_back({std::min(end, duration), 1});
    // Likewise there is no fall when full volume lasts to the end of the sound.
    if (end < duration) points.push_back({std::min(end + kRamp, duration), restGain});
  }
  // Without any speech a single point keeps the whole sound at rest.
  if (points.empty()) points.push_back({0, restGain});
  return points;
}

/// What each microphone hears.
struct Listened {
  std::vector<Levels> levels;
  std::vector<Speech> speech;  ///< of its own speaker
};

/// The job advances if that is all there is to do.
Listened listenTo(const std::vector<Microphone>& microphones, Job& job, bool isAll) {
  std::vector<Levels> levels = measure(microphones, job, isAll);
  // Each call returns after its threads have ended, so the next stage may read the results of all
  // microphones. Within a stage, work for `i` writes nothing but element `i`.
  const auto forEach = [&](auto work) {
    inParallel(job.threads(), microphones.size(), [&] {
      return [&](size_t i) {
        job.throwIfCancelled();
        work(i);
      };
    });
  };
  // Held levels and loudest blocks must be there for every microphone before any bleed is
  // measured.
  forEach([&](size_t i) { complete(levels[i]); });
  std::vector<Bleeds> bleeds(microphones.size());
  forEach([&](size_t i) { bleeds[i] = bleedsOf(i, levels); });
  const auto factors = factorsOf(bleeds, levels);
  std::vector<Speech> speech(microphones.size());
  forEach([&](size_t i) { speech[i] = speechAt(i, levels, factors); });
  return {std::move(levels), std::move(speech)};
}

/// A number for each part's microphone. What plays one after the other may be one microphone's: whoever goes
/// on talking in the next file is the same person.
std::vector<quint32> microphonesOf(const std::vector<MixSound::Part>& parts) {
  const auto playAtOnce = [](const Track& one, const Track& other) {
    // Who sets by hand where the next file begins may be off by so much.
    const uint64_t joint = std::min({uint64_t(2 * kWorkingRate), one.frames / 2, other.frames / 2});
    // Tracks count as simultaneous once they overlap by more than the joint: 2 s for long files,
    // 1.5 s when the shorter one lasts 3 s.
    return std::max(one.firstFrame(), other.firstFrame()) + joint <
           std::min(one.endFrame(), other.endFrame());
  };
  std::vector<quint32> microphones;
  for (const MixSound::Part& part : parts) {
    // Takes the lowest number that is free. With two files from 0 to 60 s and a third from 60 to
    // 120 s, the numbers are 0, 1 and 0.
    quint32 microphone = 0;
    const auto isTaken = [&] {
      for (size_t i = 0; i < microphones.size(); ++i)
        if (microphones[i] == microphone && playAtOnce(part.track, parts[i].track)) return true;
      return false;
    };
    while (isTaken()) ++microphone;
    microphones.push_back(microphone);
  }
  return microphones;
}

}  // namespace

TrackEditor::Changes autoMix(const std::vector<Microphone>& microphones, const AutoMixSettings& settings,
                             Job& job) {
  uint64_t frames = 0;
  for (const Microphone& microphone : microphones) frames += microphone.sound->frames();
  job.expect(frames);
  const std::vector<Speech> speech = listenTo(microphones, job, true).speech;
  TrackEditor::Changes changes;
  for (size_t i = 0; i < microphones.size(); ++i) {
    // A copy, because the reactions of other microphones are judged against the speech as it was
    // found, before anything is dropped.
    Speech kept = speech[i];
    std::erase_if(kept, [&](const Stretch& stretch) {
      if (!settings.dropsShortReactions || stretch.length() >= kLongestReaction) return false;
      for (size_t other = 0; other < speech.size(); ++other)
        if (other != i && isAmid(speech[other], stretch)) return true;
      return false;
    });
    // Every microphone gets points, also one with no speech left, which then rests throughout.
    changes.emplace_back(microphones[i].id, pointsFor(kept, microphones[i], settings.restGain));
  }
  // A job that was cancelled late delivers no changes.
  job.throwIfCancelled();
  return changes;
}

std::vector<MicrophoneTurn> microphoneTurns(const std::vector<MixSound::Part>& parts, Job& job) {
  std::vector<Microphone> microphones;
  for (const auto& [track, sound] : parts) microphones.push_back({track.id, track.firstFrame(), sound});
  // Progress of the job isn't reported from here, as the measuring is just a part of the caller's
  // work.
  const auto [levels, speech] = listenTo(microphones, job, false);
  struct Loudest {
    double power = 0;
    quint32 microphone = 0;
  };
  const std::vector<quint32> numbers = microphonesOf(parts);
  std::vector<Loudest> blocks;
  for (size_t i = 0; i < parts.size(); ++i) {
    Envelope envelope(*parts[i].track.points);
    for (const Stretch& stretch : speech[i]) {
      if (blocks.size() < size_t(stretch.end)) blocks.resize(size_t(stretch.end));
      for (ptrdiff_t block = stretch.start; block < stretch.end; ++block) {
        const double gain =
            parts[i].track.gain * envelope.at(double(block) * kBlockSeconds - parts[i].track.offset);
        // The gain applies to amplitudes, so it enters the power squared. Who is loudest is thus
        // judged as the mix sounds, not as it was recorded.
        const double power = levels[i].powers[size_t(block - levels[i].first)] * gain * gain;
        // On equal power the earlier part keeps the block, and a muted one with a power of 0 can't
        // take any.
        if (power > blocks[size_t(block)].power) blocks[size_t(block)] = {power, numbers[i]};
      }
    }
  }
  std::vector<MicrophoneTurn> turns;
  for (size_t block = 0; block < blocks.size(); ++block) {
    // Blocks where nobody is heard change nothing, so a speaker who goes on after a pause stays in
    // the same turn.
    if (blocks[block].power == 0) continue;
    if (turns.empty() || turns.back().microphone != blocks[block].microphone)
      turns.push_back({0, blocks[block].microphone});
    // In milliseconds. Microphone 0 in blocks 100 to 199 and microphone 1 in 250 to 299 give turns
    // that end at 2000 and 3000.
    turns.back().end = quint32((block + 1) * 10);
  }
  return turns;
}

}  // namespace engine
