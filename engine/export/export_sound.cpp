/*
 * Delivers a stretch of an edit as a file needs it. Sound comes from readPlain, out of the edit or
 * its effected copy, and passes the rate converter and the gain before it reaches the limiter.
 * Each call reads extra sound around what is asked for, so neighbouring calls fit together.
 */
#include "engine/export/export_sound.h"

#include <algorithm>

namespace engine {

ExportReader::ExportReader(const ExportSound& sound, uint32_t rate)
    : sound_(sound), gain_(factorOf(float(sound.gainDb) + sound.edit.mix().masterDb)) {
  if (sound.ceilingDb) limitTo(*sound.ceilingDb);
  if (rate != kWorkingRate) converter_.emplace(rate);
}

void ExportReader::limitTo(double ceilingDb) {
  limiter_.emplace(factorOf(float(ceilingDb)), sound_.limitsBetweenSamples);
}

const float* ExportReader::read(int64_t from, size_t frames) {
  const int64_t reach = limiter_ ? Limiter::kReach : 0;
  const int64_t begin = from - reach;
  // With the limiter's reach of 978, a call for 1000 frames prepares 2956 and returns the middle
  // ones.
  const size_t count = frames + 2 * size_t(reach);
  samples_.resize(count * kWorkingChannels);
  if (converter_) {
    const int64_t first = converter_->sourceOf(begin) - RateConverter::kReach;
    const int64_t end = converter_->sourceOf(begin + int64_t(count) - 1) + RateConverter::kReach;
    unconverted_.resize(size_t(end - first) * kWorkingChannels);
    readPlain(first, size_t(end - first), unconverted_.data());
    converter_->convert(unconverted_.data(), begin, count, samples_.data());
  } else {
    readPlain(begin, count, samples_.data());
  }
  if (gain_ != 1) {
    for (float& sample : samples_) sample *= gain_;
  }
  // At last: with another rate the peaks are others.
  if (limiter_) limiter_->apply(samples_.data(), int64_t(frames));
  return samples_.data() + size_t(reach) * kWorkingChannels;
}

void ExportReader::readPlain(int64_t from, size_t frames, float* target) const {
  if (sound_.effected) {
    sound_.effected->read(sound_.from + from, frames, target);
  } else {
    sound_.edit.read(sound_.from + from, frames, target);
  }
  // A clip is cut out of running sound: it fades at its ends, and nothing beyond them counts.
  const int64_t length = sound_.frames;
  const SoundPart part = {from, from + int64_t(frames), target};
  // The limiter looks past the ends, so loud sound left there would turn the clip down.
  for (const SoundPart& beyond : {part.between(from, 0), part.between(length, part.to)})
    std::fill(beyond.samples, beyond.at(beyond.to), 0.0f);
  const SoundPart clip = part.between(0, length);
  // An end that is also the edit's own isn't faded.
  if (sound_.from > 0) fadeIn(clip, 0);
  if (sound_.from + length < int64_t(sound_.edit.frames())) fadeOut(clip, length);
}

}  // namespace engine
