#pragma once

#include <cstddef>
#include <memory>
#include <mutex>

#include "engine/output/audio_devices.h"

namespace engine {

/// Makes what an output plays.
class AudioRenderer {
 public:
  virtual ~AudioRenderer() = default;
  /// Fills in the next frames, two channels at 48 kHz. Called on the device's own thread, which must never
  /// wait: no lock, no allocation, no log.
  virtual void render(float* target, size_t frames) = 0;
};

/// Plays to the device that the user chose, and moves to another one when that changes. Any thread.
class AudioOutput {
 public:
  /// The renderer must outlive this object; nothing plays before play().
  explicit AudioOutput(AudioRenderer& renderer);
  ~AudioOutput();

  /// Makes sure that the sound goes to the right device. To be called now and then while it plays: that costs
  /// nothing unless the user changed something, or a device went away. False: there is nothing to play to.
  bool play();
  /// Lets go of the device. Afterwards the renderer isn't called any more.
  void stop();

  class Stream;

 private:
  bool open(const AudioDevices::Status& status);

  AudioRenderer& renderer_;
  std::mutex mutex_;
  std::unique_ptr<Stream> stream_;
  uint64_t seenChanges_ = 0;
};

}  // namespace engine
