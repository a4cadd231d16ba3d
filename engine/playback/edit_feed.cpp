/*
 * Reads an edit block by block, stretches it when the speed isn't 1, and measures the result.
 * next() takes the sound from read() directly or through stretch(), which calls read() as often as
 * SoundTouch needs input, and then hands the block to measure(). Two positions run side by side:
 * reader_.frame tells how far the edit was read, heard_ where the next block lies. start() must
 * come before next(), because it makes the loudness meter.
 */
#include "engine/playback/edit_feed.h"

#include <SoundTouch.h>

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

constexpr size_t kFrames = PlaybackBlock::kFrames;
constexpr size_t kSamples = kFrames * kWorkingChannels;
constexpr float kRelease = 0.9f;             ///< how much of a meter's level is left after each block
constexpr uint32_t kBlocksPerLoudness = 10;  ///< working out the loudness costs more than adding to it
constexpr uint32_t kShortTermBlocks = 300;   ///< the standard's 3 s: before that it would read too low

float peakOf(const float* samples, size_t step) {
  float peak = 0;
  for (size_t i = 0; i < kSamples; i += step) peak = std::max(peak, std::abs(samples[i]));
  return peak;
}

}  // namespace

EditFeed::EditFeed() = default;
EditFeed::~EditFeed() = default;

void EditFeed::start(const Snapshot& edit, double frame, double speed) {
  heard_ = std::round(frame);
  speed_ = speed;
  reader_ = {EditSound(edit), int64_t(heard_)};
  before_.reset();
  stretcher_.reset();
  if (speed != 1) {
    stretcher_ = std::make_unique<soundtouch::SoundTouch>();
    stretcher_->setSampleRate(kWorkingRate);
    stretcher_->setChannels(kWorkingChannels);
    stretcher_->setTempo(speed);
    // Lengths that suit speech.
    stretcher_->setSetting(SETTING_SEQUENCE_MS, 40);
    stretcher_->setSetting(SETTING_SEEKWINDOW_MS, 15);
    stretcher_->setSetting(SETTING_OVERLAP_MS, 8);
  }
  loudness_ = makeLoudnessMeter(EBUR128_MODE_S | EBUR128_MODE_I);
  measuredBlocks_ = 0;
  meter_ = {};
}

void EditFeed::change(const Snapshot& edit) {
  const double ahead = double(reader_.frame) - heard_;  // What the stretcher holds.
  Reader next = {EditSound(edit), int64_t(reader_.sound.list().placeIn(edit.list, uint64_t(reader_.frame)))};
  // With the reader at 48000, heard_ at 46000 and the same place at 38000 in the new edit, heard_
  // becomes 36000.
  heard_ = std::max(0.0, double(next.frame) - ahead);
  Reader old = std::exchange(reader_, std::move(next));
  // Of several changes before the next read, the first old reader stays, since the ones between
  // were never read from.
  if (!before_) before_ = std::move(old);
}

void EditFeed::next(PlaybackBlock& block) {
  block.position = heard_;
  block.step = speed_;
  if (stretcher_) {
    stretch(block.samples.data());
  } else {
    read(block.samples.data());
  }
  heard_ += speed_ * kFrames;
  block.isLast = heard_ >= double(reader_.sound.frames());
  measure(block);
}

void EditFeed::read(float* target) {
  reader_.sound.readSpeech(reader_.frame, kFrames, target);
  const EditList& list = reader_.sound.list();
  const auto unit = list.indexAt(uint64_t(reader_.frame));
  meter_.speaker = unit ? list[*unit].speaker : 0;
  // Taken before the music is mixed in, so that the meter shows speech alone.
  meter_.speakerLevel = peakOf(target, 1);
  reader_.sound.addMusic(reader_.frame, kFrames, target);
  reader_.frame += kFrames;
  if (!before_) return;
  float old[kSamples];
  before_->sound.read(before_->frame, kFrames, old);
  for (size_t i = 0; i < kSamples; ++i) {
    // The half frame centres the fade: the share of the new sound runs from about 0.001 in the
    // first frame to 0.999 in the last, the same for both channels.
    target[i] = std::lerp(old[i], target[i], (float(i / kWorkingChannels) + 0.5f) / float(kFrames));
  }
  before_.reset();
}

void EditFeed::stretch(float* target) {
  // The stretcher may hold input without giving any output yet, so blocks go in until a whole one
  // can come out.
  while (stretcher_->numSamples() < kFrames) {
    float samples[kSamples];
    read(samples);
    stretcher_->putSamples(samples, kFrames);
  }
  stretcher_->receiveSamples(target, kFrames);
}

void EditFeed::measure(PlaybackBlock& block) {
  const float* samples = block.samples.data();
  const float left = peakOf(samples, kWorkingChannels);
  const float right = peakOf(samples + 1, kWorkingChannels);
  block.isClipped = left > 1 || right > 1;
  meter_.left = std::max(left, meter_.left * kRelease);
  meter_.right = std::max(right, meter_.right * kRelease);
  ebur128_add_frames_float(loudness_.get(), samples, kFrames);
  // Counted from start(): the integrated value is first asked for after 100 ms, the short-term one
  // after 3 s.
  if (++measuredBlocks_ % kBlocksPerLoudness == 0) {
    if (measuredBlocks_ >= kShortTermBlocks)
      ebur128_loudness_shortterm(loudness_.get(), &meter_.shortTermLufs);
    ebur128_loudness_global(loudness_.get(), &meter_.integratedLufs);
  }
  block.meter = meter_;
}

}  // namespace engine
