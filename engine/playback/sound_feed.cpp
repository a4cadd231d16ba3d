/*
 * Turns a timeline's sound into blocks of equal length for playback. A block goes from the reader
 * through a fade after a change, the effects and the master gain, then through the stretcher
 * unless the speed is 1, and is measured last. Two positions are kept: the reader's frame, which
 * runs ahead by what the stretcher holds, and the frame that is heard, which the blocks report.
 * start must come before next and change, as it sets the sound and the loudness meter.
 */
#include "engine/playback/sound_feed.h"

#include <algorithm>
#include <cmath>

#include "engine/playback/stretcher.h"

namespace engine {

namespace {

constexpr size_t kFrames = PlaybackBlock::kFrames;
constexpr size_t kSamples = kFrames * kWorkingChannels;
constexpr int64_t kRunUp = 2 * kWorkingRate;  ///< what effects hear before they are heard
constexpr float kRelease = 0.9f;              ///< how much of a meter's level is left after each block
constexpr uint32_t kBlocksPerLoudness = 10;   ///< working out the loudness costs more than adding to it
constexpr uint32_t kShortTermBlocks = 300;    ///< the standard's 3 s: before that it would read too low

/// Of one channel.
float peakOf(const float* samples) {
  float peak = 0;
  for (size_t i = 0; i < kSamples; i += kWorkingChannels) peak = std::max(peak, std::abs(samples[i]));
  return peak;
}

void fadeFrom(const float* old, float* target) {
  // Both channels of a frame share a weight, taken at the frame's middle: with 480 frames it runs
  // from 0.001 to 0.999.
  for (size_t i = 0; i < kSamples; ++i)
    target[i] = std::lerp(old[i], target[i], (float(i / kWorkingChannels) + 0.5f) / float(kFrames));
}

}  // namespace

SoundFeed::SoundFeed(std::shared_ptr<const EffectRack> effects) : effects_(std::move(effects)) {}
SoundFeed::~SoundFeed() = default;

void SoundFeed::start(std::shared_ptr<const TimelineSound> sound, double frame, double speed) {
  heard_ = std::round(frame);
  speed_ = speed;
  reader_ = {std::move(sound), int64_t(heard_)};
  before_.reset();
  chain_ = {};
  isBeginning_ = true;
  stretcher_ = speed == 1 ? nullptr : makeStretcher(speed);
  loudness_ = makeLoudnessMeter(EBUR128_MODE_S | EBUR128_MODE_I);
  measuredBlocks_ = 0;
  meter_ = {};
}

void SoundFeed::change(std::shared_ptr<const TimelineSound> sound) {
  const double ahead = double(reader_.frame) - heard_;  // What the stretcher holds.
  // With the reader at 10000, 9000 heard and 4800 frames erased before them, the reader goes on at
  // 5200 and 4200 is heard.
  const auto frame = int64_t(reader_.sound->frameIn(*sound, uint64_t(reader_.frame)));
  Reader next = {std::move(sound), frame};
  heard_ = std::max(0.0, double(next.frame) - ahead);
  Reader old = std::exchange(reader_, std::move(next));
  // After two changes within one block the first reader stays, for its sound is what was really
  // heard last; the one between never sounded.
  if (!before_) before_ = std::move(old);
}

void SoundFeed::next(PlaybackBlock& block) {
  block.position = heard_;
  block.step = speed_;
  if (stretcher_) {
    stretch(block.samples.data());
  } else {
    read(block.samples.data());
  }
  heard_ += speed_ * kFrames;
  // Goes by what is heard, as the reader may reach the end while the stretcher still holds sound.
  block.isLast = heard_ >= double(reader_.sound->frames());
  measure(block);
}

void SoundFeed::Reader::next(float* target) {
  // Also true at the start, when both are 0. The piece must be a whole number of blocks long, or
  // the copy below would run past its end.
  if (used == ahead.size()) {
    ahead.resize(sound->framesTogether() * kWorkingChannels);
    speaker = sound->readHeard(frame, ahead.size() / kWorkingChannels, ahead.data());
    used = 0;
  }
  std::copy_n(&ahead[used], kSamples, target);
  used += kSamples;
  frame += kFrames;
}

void SoundFeed::read(float* target) {
  // Taken before the reader moves on, since a new effect chain must know where this block begins.
  const int64_t frame = reader_.frame;
  reader_.next(target);
  meter_.speaker = reader_.speaker.number;
  meter_.speakerLevel = reader_.speaker.level;
  if (before_) {
    float old[kSamples];
    before_->next(old);
    fadeFrom(old, target);
    before_.reset();
  }
  applyEffects(target, frame);
}

/// An effect comes and goes over one block, and so does a change of the master gain.
void SoundFeed::applyEffects(float* target, int64_t frame) {
  const Mix& mix = reader_.sound->mix();
  const auto modules = effects_->modules();
  // Only other switches need a new chain. Changed parameters reach the running one through the
  // mix.
  if (EffectChain::switchesOf(mix, modules.get()) == chain_.switches()) {
    chain_.process(mix, target);
  } else {
    float old[kSamples];
    // process works in place, so the old chain gets its own copy of the same input to fade from.
    std::copy_n(target, kSamples, old);
    chain_.process(mix, old);
    chain_ = EffectChain(*reader_.sound, frame, kRunUp, modules);
    chain_.process(mix, target);
    if (!isBeginning_) fadeFrom(old, target);
  }
  const float gain = factorOf(mix.masterDb);
  // The first block has nothing to join and gets its gain at once instead of a ramp from the last
  // playback's.
  const float before = isBeginning_ ? gain : masterGain_;
  for (size_t i = 0; i < kSamples && (gain != 1 || before != 1); ++i)
    target[i] *= std::lerp(before, gain, (float(i / kWorkingChannels) + 0.5f) / float(kFrames));
  masterGain_ = gain;
  isBeginning_ = false;
}

void SoundFeed::stretch(float* target) {
  // At double speed about two blocks go in for each that comes out, at half speed about one for
  // every two.
  while (stretcher_->numSamples() < kFrames) {
    float samples[kSamples];
    read(samples);
    stretcher_->putSamples(samples, kFrames);
  }
  stretcher_->receiveSamples(target, kFrames);
}

void SoundFeed::measure(PlaybackBlock& block) {
  const float* samples = block.samples.data();
  const float left = peakOf(samples);
  const float right = peakOf(samples + 1);
  // The chain is asked first, so that high peaks can't keep its answer for a later block.
  block.isClipped = chain_.takeClipped() || left > 1 || right > 1;
  // Without new sound a level falls below a tenth after 22 blocks.
  meter_.left = std::max(left, meter_.left * kRelease);
  meter_.right = std::max(right, meter_.right * kRelease);
  ebur128_add_frames_float(loudness_.get(), samples, kFrames);
  if (++measuredBlocks_ % kBlocksPerLoudness == 0) {
    if (measuredBlocks_ >= kShortTermBlocks)
      ebur128_loudness_shortterm(loudness_.get(), &meter_.shortTermLufs);
    ebur128_loudness_global(loudness_.get(), &meter_.integratedLufs);
  }
  block.meter = meter_;
}

}  // namespace engine
