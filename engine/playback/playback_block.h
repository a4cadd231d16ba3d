#pragma once

#include <array>
#include <atomic>
#include <cmath>
#include <cstddef>
#include <cstdint>

namespace engine {

/// What is heard at one moment, as meters show it. Levels run from 0 to 1.
struct PlaybackMeter {
  float left = 0;
  float right = 0;
  uint16_t speaker = 0;  ///< number (Material) of who speaks
  float speakerLevel = 0;
  double shortTermLufs = -HUGE_VAL;  ///< minus infinity while it isn't known
  double integratedLufs = -HUGE_VAL;
};

/// 10 ms of sound on their way to the device.
struct PlaybackBlock {
  static constexpr size_t kFrames = 480;

  std::array<float, 2 * kFrames> samples;
  double position = 0;  ///< its first frame, on the timeline
  double step = 1;      ///< timeline frames for each of its frames
  bool isLast = false;
  bool isClipped = false;
  PlaybackMeter meter;
  uint32_t run = 0;    ///< what it was made for: Player
  uint32_t sound = 0;  ///< which sound its position belongs to
};

/// Blocks on their way from one thread to another. Neither waits.
class BlockQueue {
 public:
  /// The place for the next block; null while the queue is full. push() hands it over.
  PlaybackBlock* free() {
    const uint32_t written = written_.load(std::memory_order_relaxed);
    return written - read_.load(std::memory_order_acquire) == blocks_.size()
               ? nullptr
               : &blocks_[written % blocks_.size()];
  }
  void push() { written_.fetch_add(1, std::memory_order_release); }

  /// The oldest block; null while there is none. pop() gives it back.
  const PlaybackBlock* front() const {
    const uint32_t read = read_.load(std::memory_order_relaxed);
    return read == written_.load(std::memory_order_acquire) ? nullptr : &blocks_[read % blocks_.size()];
  }
  void pop() { read_.fetch_add(1, std::memory_order_release); }

 private:
  std::array<PlaybackBlock, 16> blocks_;
  std::atomic<uint32_t> written_ = 0;
  std::atomic<uint32_t> read_ = 0;
};

}  // namespace engine
