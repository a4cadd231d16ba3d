#pragma once

#include <array>
#include <cstdint>

#include "engine/media/file.h"
#include "engine/media/working_form.h"

namespace engine {

struct WavFormat {
  uint32_t sampleRate = kWorkingRate;
  uint16_t channels = kWorkingChannels;
  uint16_t bitsPerSample = 24;

  uint32_t frameBytes() const { return channels * (bitsPerSample / 8u); }
  bool operator==(const WavFormat&) const = default;
};

/// Every WAV file that we write has a header of this size, whatever its length: room for the 64-bit sizes
/// that a file of more than 4 GB needs is reserved from the start. `more` bytes may stand behind the samples.
inline constexpr uint64_t kWavHeaderBytes = 80;
using WavHeader = std::array<uint8_t, kWavHeaderBytes>;
WavHeader makeWavHeader(const WavFormat& format, uint64_t frames, uint64_t more = 0);

/// Writes samples as a WAV file holds them: whole numbers of `bytes` bytes each, the lowest byte first. The
/// target needs room for two bytes more.
void packSamples(const float* samples, size_t count, uint32_t bytes, uint8_t* target);

/// Reads samples of a WAV file in the working form, packed as packSamples() does. The source needs a byte
/// more.
void unpackSamples(const uint8_t* source, size_t count, float* samples);

/// A PCM WAV or RF64 file, open for reading by several threads.
class WavReader {
 public:
  /// Throws EngineError when it is no WAV file. A file that was cut off, or whose header was never finished,
  /// is read as far as it goes.
  explicit WavReader(File file);
  explicit WavReader(const std::filesystem::path& path) : WavReader(File::open(path)) {}

  const WavFormat& format() const { return format_; }
  uint64_t frames() const { return frames_; }
  bool isWorkingForm() const { return format_ == WavFormat(); }

  /// Reads raw frames as they are stored. What lies past the end is filled with silence. Throws EngineError
  /// when the file has lost some of them since it was opened.
  void read(void* target, uint64_t firstFrame, size_t frames) const;
  /// Reads frames of the working form as numbers from -1 to 1, left and right in turn.
  void readSamples(float* target, uint64_t firstFrame, size_t frames) const;

 private:
  File file_;
  WavFormat format_;
  uint64_t dataOffset_ = 0;
  uint64_t frames_ = 0;
};

}  // namespace engine
