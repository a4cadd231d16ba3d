/*
 * Writes the headers of WAV files, converts samples between floats and packed whole numbers, and
 * reads files back. makeWavHeader() gives short and very long files the same layout, so the
 * samples begin at the same place in both. WavReader walks through the chunks once when it opens a
 * file and keeps format, offset and length; later reads change none of these.
 */
#include "engine/media/wav.h"

#include <algorithm>
#include <concepts>
#include <cstring>
#include <string_view>

#include "engine/media/engine_error.h"

namespace engine {

namespace {

// In a 32-bit size field this says that the true size stands in the ds64 chunk.
constexpr uint32_t kSizeElsewhere = 0xFFFFFFFF;

// The type of `value` decides how many bytes are written, so callers cast to the width of the
// field.
template <std::integral T>
void put(WavHeader& header, size_t at, T value) {
  for (size_t i = 0; i < sizeof(T); ++i) header[at + i] = uint8_t(uint64_t(value) >> (8 * i));
}

void putName(WavHeader& header, size_t at, std::string_view name) {
  std::copy(name.begin(), name.end(), header.begin() + ptrdiff_t(at));
}

uint64_t get(const uint8_t* from, size_t bytes) {
  uint64_t value = 0;
  for (size_t i = 0; i < bytes; ++i) value |= uint64_t(from[i]) << (8 * i);
  return value;
}

bool isNamed(const uint8_t* from, std::string_view name) { return std::memcmp(from, name.data(), 4) == 0; }

}  // namespace

WavHeader makeWavHeader(const WavFormat& format, uint64_t frames, uint64_t more) {
  const uint64_t dataBytes = frames * format.frameBytes();
  // Counts all that follows the first eight bytes, with a filling byte after data of odd length.
  // One second of the working form has 288000 bytes of data and gives 288072.
  const uint64_t riffBytes = kWavHeaderBytes - 8 + dataBytes + (dataBytes & 1) + more;
  const bool large = riffBytes >= kSizeElsewhere;
  WavHeader header = {};
  putName(header, 0, large ? "RF64" : "RIFF");
  put(header, 4, large ? kSizeElsewhere : uint32_t(riffBytes));
  putName(header, 8, "WAVE");
  // The JUNK chunk takes the same 36 bytes as ds64, so a header can be replaced by one with large
  // sizes without moving the samples.
  putName(header, 12, large ? "ds64" : "JUNK");
  put(header, 16, uint32_t(28));
  if (large) {
    put(header, 20, riffBytes);
    put(header, 28, dataBytes);
    put(header, 36, frames);
  }
  putName(header, 48, "fmt ");
  put(header, 52, uint32_t(16));
  // Format 1 is plain PCM.
  put(header, 56, uint16_t(1));
  put(header, 58, format.channels);
  put(header, 60, format.sampleRate);
  put(header, 64, format.sampleRate * format.frameBytes());
  put(header, 68, uint16_t(format.frameBytes()));
  put(header, 70, format.bitsPerSample);
  putName(header, 72, "data");
  put(header, 76, large ? kSizeElsewhere : uint32_t(dataBytes));
  return header;
}

void packSamples(const float* samples, size_t count, uint32_t bytes, uint8_t* target) {
  // For three bytes this is 8388607. `bytes` may be 3 at most: with 4 the number would no longer
  // fit.
  const auto most = float((1 << (8 * bytes - 1)) - 1);
  for (size_t i = 0; i < count; ++i) {
    const float value = std::clamp(samples[i] * (most + 1), -most - 1, most);
    // The cast cuts towards zero, so half a step is added away from zero first, which rounds to
    // the nearest number.
    const auto sample = int32_t(value + (value < 0 ? -0.5f : 0.5f));
    std::memcpy(target + i * bytes, &sample, 4);  // The next one overwrites what is too much.
  }
}

void unpackSamples(const uint8_t* source, size_t count, float* samples) {
  for (size_t i = 0; i < count; ++i) {
    uint32_t sample;
    std::memcpy(&sample, source + i * 3, 4);
    // The shift drops the foreign fourth byte and brings the sign to the top. The bytes 00 00 C0
    // become -2^30, which is -0.5.
    samples[i] = float(int32_t(sample << 8)) * (1.0f / 2147483648.0f);
  }
}

WavReader::WavReader(File file) : file_(std::move(file)) {
  const uint64_t size = file_.size();
  uint8_t riff[12] = {};
  const bool isLarge = file_.read(riff, sizeof riff, 0) == sizeof riff && isNamed(riff, "RF64");
  if ((!isLarge && !isNamed(riff, "RIFF")) || !isNamed(riff + 8, "WAVE")) throw EngineError("Not a WAV file");

  uint64_t largeBytes = 0;
  // Emptied, so that a data chunk before any format is noticed by its frames of 0 bytes and
  // refused.
  format_ = {0, 0, 0};
  for (uint64_t at = 12; at + 8 <= size;) {
    // Zeroed, because a chunk near the end of the file may fill it in part. The 28 bytes behind
    // the chunk's own header reach all fields used below.
    uint8_t chunk[8 + 28] = {};
    file_.read(chunk, sizeof chunk, at);
    const uint64_t length = get(chunk + 4, 4);
    if (isNamed(chunk, "ds64")) largeBytes = get(chunk + 16, 8);
    if (isNamed(chunk, "fmt ")) {
      format_ = {uint32_t(get(chunk + 12, 4)), uint16_t(get(chunk + 10, 2)), uint16_t(get(chunk + 22, 2))};
    }
    if (isNamed(chunk, "data")) {
      if (format_.frameBytes() == 0) break;
      dataOffset_ = at + 8;
      const uint64_t rest = size - dataOffset_;
      // A writer that streamed or crashed leaves 0 or the largest number: then the sound is all that follows.
      uint64_t bytes = length == kSizeElsewhere ? largeBytes : length;
      if (bytes == 0 || bytes > rest) bytes = rest;
      // An incomplete frame at the end is dropped.
      frames_ = bytes / format_.frameBytes();
      return;
    }
    // Chunks begin at even places: one of odd length is followed by a filling byte that its length
    // doesn't count.
    at += 8 + length + (length & 1);
  }
  throw EngineError("The WAV file holds no audio data");
}

void WavReader::read(void* target, uint64_t firstFrame, size_t frames) const {
  const uint64_t frameBytes = format_.frameBytes();
  const size_t wanted = frames * frameBytes;
  size_t got = 0;
  if (firstFrame < frames_) {
    // Of 20 frames asked from frame 90 of a sound of 100, ten come from the file and ten are
    // silence.
    const size_t there = size_t(std::min<uint64_t>(frames, frames_ - firstFrame) * frameBytes);
    got = file_.read(target, there, dataOffset_ + firstFrame * frameBytes);
    if (got < there) throw EngineError("The audio file was cut off while it was open");
  }
  std::memset(static_cast<char*>(target) + got, 0, wanted - got);
}

void WavReader::readSamples(float* target, uint64_t firstFrame, size_t frames) const {
  // 100 ms at a time keep the buffer small enough for the stack.
  constexpr size_t kPart = 4800;
  uint8_t bytes[kPart * kWorkingFrameBytes + 1];  // Four bytes are read for every three.
  while (frames > 0) {
    const size_t count = std::min(frames, kPart);
    read(bytes, firstFrame, count);
    unpackSamples(bytes, count * kWorkingChannels, target);
    target += count * kWorkingChannels;
    firstFrame += count;
    frames -= count;
  }
}

}  // namespace engine
