/*
 * Adds up the tracks that play in a stretch of the timeline. read() clears the target, cuts each
 * track's share into pieces and hands them to add(), which applies the track's gain and the volume
 * of its points.
 */
#include "engine/multitrack/mix_sound.h"

#include "engine/multitrack/envelope.h"

namespace engine {

namespace {

constexpr size_t kTogether = 4800;  ///< frames: what a player reads at a time

// `from` counts from the track's own start, as do the times of its points. `frames` must not
// exceed kTogether, the size of the buffer.
void add(const MixSound::Part& part, int64_t from, size_t frames, float* target) {
  Envelope envelope(*part.track.points);
  const double start = double(from) / kWorkingRate, end = double(from + int64_t(frames)) / kWorkingRate;
  const bool isEven = envelope.isEven(start, end);
  const auto gain = float(envelope.at(start) * part.track.gain);
  // A piece that is silent throughout is not even read from the file.
  if (isEven && gain == 0) return;
  float samples[kTogether * kWorkingChannels];
  part.sound->readSamples(samples, uint64_t(from), frames);
  if (isEven) {
    for (size_t i = 0; i < frames * kWorkingChannels; ++i) target[i] += samples[i] * gain;
    return;
  }
  for (size_t i = 0; i < frames; ++i) {
    const auto here = float(envelope.at(double(from + int64_t(i)) / kWorkingRate) * double(part.track.gain));
    target[2 * i] += samples[2 * i] * here;
    target[2 * i + 1] += samples[2 * i + 1] * here;
  }
}

}  // namespace

MixSound::MixSound(std::vector<Part> parts, uint64_t frames, bool isCompressed)
    : parts_(std::move(parts)), frames_(frames) {
  static const auto plain = std::make_shared<const Mix>();
  static const auto compressed = std::make_shared<const Mix>(Mix{.compressor = kUntouchedCompressor});
  mix_ = isCompressed ? compressed : plain;
}

void MixSound::read(int64_t from, size_t frames, float* target) const {
  std::fill_n(target, frames * kWorkingChannels, 0.0f);
  const int64_t to = from + int64_t(frames);
  for (const Part& part : parts_) {
    const auto first = int64_t(part.track.firstFrame()), last = int64_t(part.track.endFrame());
    // For frames 0 to 10000 and a track from 3000 to 20000, the pieces start at 3000 and 7800,
    // with 4800 and 2200 frames.
    for (int64_t at = std::max(from, first); at < std::min(to, last); at += int64_t(kTogether)) {
      const auto count = size_t(std::min({int64_t(kTogether), to - at, last - at}));
      add(part, at - first, count, target + (at - from) * int64_t(kWorkingChannels));
    }
  }
}

}  // namespace engine
