#pragma once

#include <memory>
#include <vector>

#include "engine/media/wav.h"

/// What the engine hears in a sound: voices, breaths, noise, music, rooms and thumps. A layer is a part of a
/// sound. What is heard is `sound + (gain - 1) * layer`: the rest is never stored, the parts add up to the
/// sound by construction, and at a gain of 1 no sample changes.
namespace engine::listening {

constexpr int64_t framesOf(double seconds) { return int64_t(seconds * kWorkingRate + 0.5); }

/// Frames of a sound. May reach past its ends.
struct Range {
  int64_t start = 0;
  int64_t end = 0;

  int64_t frames() const { return end - start; }
  Range widened(int64_t margin) const { return {start - margin, end + margin}; }
  bool operator==(const Range&) const = default;
};

/// Something that was heard.
struct Finding {
  Range range;
  float confidence = 0;
};

/// Left and right in turn.
using Samples = std::vector<float>;

/// While it lives, the windows that its thread renders use the same memory, one after the other. Fresh memory
/// costs more than what is done with it.
class KeptMemory {
 public:
  KeptMemory();
  ~KeptMemory();
  KeptMemory(const KeptMemory&) = delete;

  /// So many numbers, all 0: from what was given back, or fresh.
  static Samples take(size_t count);
  /// The same, but they are any numbers.
  static Samples takeUsed(size_t count);
  static void giveBack(Samples&& values);

 private:
  const bool isFirst_;
};

/// Layers are rendered in windows of this length, each on its own, in any order, on any thread. They agree at
/// their seams only when they start on multiples of it.
inline constexpr int64_t kWindow = framesOf(32);

class Sound {
 public:
  virtual ~Sound() = default;
  virtual int64_t frames() const = 0;
  /// Silence before the start and past the end. Any thread may read.
  virtual Samples read(Range range) const = 0;
};

/// A file in the working form. Throws EngineError for any other.
class RecordedSound : public Sound {
 public:
  explicit RecordedSound(std::shared_ptr<const WavReader> wav);

  int64_t frames() const override { return int64_t(wav_->frames()); }
  Samples read(Range range) const override;

 private:
  std::shared_ptr<const WavReader> wav_;
};

/// A part of a sound, in memory: silence elsewhere.
class PartOfSound : public Sound {
 public:
  PartOfSound(Range range, const Samples& samples) : range_(range), samples_(samples) {}

  int64_t frames() const override { return range_.end; }
  Samples read(Range range) const override;

 private:
  const Range range_;
  const Samples& samples_;
};

}  // namespace engine::listening
