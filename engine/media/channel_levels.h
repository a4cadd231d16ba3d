#pragma once

#include <array>
#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "engine/media/job.h"
#include "engine/media/media_file.h"

namespace engine {

/// How loud one channel is. Sums are whole numbers, so that parts measured apart add up to the same result.
struct ChannelLevel {
  uint32_t peak = 0;    ///< of 32768; floating point may hold more
  uint64_t energy = 0;  ///< sum of the squares of 16-bit samples
  int64_t sum = 0;      ///< of the samples themselves: 0 but for an offset

  void add(int sample16) {
    const uint32_t size = uint32_t(sample16 < 0 ? -sample16 : sample16);
    peak = size > peak ? size : peak;
    energy += uint64_t(size) * size;
    sum += sample16;
  }
  void add(const ChannelLevel& other) {
    peak = other.peak > peak ? other.peak : peak;
    energy += other.energy;
    sum += other.sum;
  }
  bool operator==(const ChannelLevel&) const = default;
};

/// Which channels of a recording carry sound.
struct ChannelActivity {
  enum class Layout { AllActive, DeadChannel, AllDead };

  uint64_t frames = 0;
  std::vector<ChannelLevel> levels;
  ChannelLevel together;  ///< of a stereo file's channels as one

  /// A stereo file has a dead channel when one side is silent but for a trace of noise and the other is not:
  /// a single microphone recorded on a stereo track. One whose sides are opposite, and cancel each other out
  /// where they sound as one, has it, too: each side is one wire of the same microphone.
  Layout layout() const;
  /// The channel that carries the sound when the other one is dead.
  std::optional<uint32_t> liveChannel() const;
  /// Whether a recorder has added a constant to all samples of a channel.
  bool hasOffset() const;
  std::string summary() const;

  double peakDecibels(size_t channel) const;
  double averageDecibels(size_t channel) const;
};

/// Listens through a whole file. Throws EngineError when it has no readable audio.
ChannelActivity measureChannels(const std::filesystem::path& path, Job& job);

/// The loudest sample of all channels. Above 1 only in floating point.
double peakOf(MediaFile media, const Job& job);

/// Opens the first track of a file that isn't silent, or its main one when they all are. Throws EngineError
/// when the file can't be opened.
MediaFile openAudibleTrack(const std::filesystem::path& path, const Job& job);

}  // namespace engine
