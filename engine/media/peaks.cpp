/*
 * Reduces a sound to the lowest and highest sample of every 256 frames and builds coarser levels
 * from these, each peak covering four of the level below. of() fills the finest level on several
 * threads, and the constructor derives the others. between() then answers for a long stretch with
 * a few peaks from each level, while save() and load() keep the finest level in a file.
 */
#include "engine/media/peaks.h"

#include <algorithm>
#include <cstring>

#include "engine/media/engine_error.h"
#include "engine/media/file.h"
#include "engine/media/parallel.h"

namespace engine {

namespace {

constexpr uint64_t kBaseFrames = 256;
constexpr size_t kStep = 4;
constexpr size_t kSmallestLevel = 64;
constexpr size_t kPartPeaks = 2048;  ///< computed in one go
constexpr char kMagic[8] = {'O', 'R', 'V', 'O', 'P', 'E', 'A', '1'};

/// The peak over both channels of packed 24-bit frames.
Peak peakOf(const uint8_t* frames, size_t count) {
  // The limits start the wrong way round, so the first sample replaces both.
  int16_t low = INT16_MAX, high = INT16_MIN;
  for (size_t i = 0; i < count * kWorkingChannels; ++i) {
    int16_t sample;
    // The lowest of the three bytes is skipped: the upper two are the sample as a 16-bit number.
    std::memcpy(&sample, frames + i * 3 + 1, 2);
    low = std::min(low, sample);
    high = std::max(high, sample);
  }
  return {low, high};
}

}  // namespace

Peaks::Peaks(uint64_t frames, std::vector<Peak> finest) : frames_(frames) {
  levels_.push_back(std::move(finest));
  // For example, 1000 peaks get levels of 250 and 63, and 63 is small enough to stop.
  while (levels_.back().size() > kSmallestLevel) {
    const std::vector<Peak>& below = levels_.back();
    std::vector<Peak> level((below.size() + kStep - 1) / kStep);
    for (size_t i = 0; i < below.size(); ++i) level[i / kStep].add(below[i]);
    // `below` refers into levels_ and is invalid once this has moved the vectors, so the new level
    // must be complete before.
    levels_.push_back(std::move(level));
  }
}

Peaks Peaks::of(const WavReader& sound, const Job& job) {
  const uint64_t frames = sound.frames();
  std::vector<Peak> peaks((frames + kBaseFrames - 1) / kBaseFrames);
  // The vector has its full size already and each part writes its own range of it, so the threads
  // need no lock.
  inParallel(job.threads(), (peaks.size() + kPartPeaks - 1) / kPartPeaks, [&] {
    return [&, bytes =
                   std::vector<uint8_t>(kPartPeaks * kBaseFrames * kWorkingFrameBytes)](size_t part) mutable {
      job.throwIfCancelled();
      const size_t first = part * kPartPeaks;
      const size_t last = std::min(first + kPartPeaks, peaks.size());
      const uint64_t end = std::min(last * kBaseFrames, frames);
      sound.read(bytes.data(), first * kBaseFrames, size_t(end - first * kBaseFrames));
      for (size_t i = first; i < last; ++i) {
        // The last block of the sound may be shorter than 256 frames.
        const size_t count = size_t(std::min(kBaseFrames, end - i * kBaseFrames));
        peaks[i] = peakOf(&bytes[(i - first) * kBaseFrames * kWorkingFrameBytes], count);
      }
    };
  });
  return Peaks(frames, std::move(peaks));
}

Peak Peaks::between(const WavReader& sound, uint64_t from, uint64_t to) const {
  to = std::min(to, frames_);
  if (from >= to) return {0, 0};
  if (to - from < 2 * kBaseFrames) {
    uint8_t bytes[2 * kBaseFrames * kWorkingFrameBytes];
    sound.read(bytes, from, size_t(to - from));
    return peakOf(bytes, size_t(to - from));
  }
  Peak peak;
  // The start is rounded down and the end up, so frames 300 to 1000 become blocks 1 up to 4.
  size_t first = size_t(from / kBaseFrames);
  size_t last = size_t((to + kBaseFrames - 1) / kBaseFrames);
  // The ends are taken from the fine levels, the middle from the coarse ones.
  for (const std::vector<Peak>& level : levels_) {
    // Blocks 5 up to 23 take 5, 6, 7 and 20, 21, 22 from the finest level. Blocks 8 up to 20
    // remain, which are 2 up to 5 one level higher: nine peaks read instead of 18. The coarsest
    // level takes all that is left.
    const bool isCoarsest = &level == &levels_.back();
    while (first < last && (first % kStep != 0 || isCoarsest)) peak.add(level[first++]);
    while (first < last && last % kStep != 0) peak.add(level[--last]);
    if (first >= last) break;
    // Both are multiples of four here, so nothing is lost in the division.
    first /= kStep;
    last /= kStep;
  }
  return peak;
}

std::optional<Peaks> Peaks::load(const std::filesystem::path& path) {
  try {
    const std::string content = readFile(path);
    uint64_t frames = 0;
    constexpr size_t kHeader = sizeof kMagic + sizeof frames;
    if (content.size() < kHeader || std::memcmp(content.data(), kMagic, sizeof kMagic) != 0)
      return std::nullopt;
    std::memcpy(&frames, content.data() + sizeof kMagic, sizeof frames);
    std::vector<Peak> peaks((content.size() - kHeader) / sizeof(Peak));
    // The number of peaks must match the stored length, which a file that was cut short fails.
    if (peaks.size() != (frames + kBaseFrames - 1) / kBaseFrames) return std::nullopt;
    std::memcpy(peaks.data(), content.data() + kHeader, peaks.size() * sizeof(Peak));
    return Peaks(frames, std::move(peaks));
  } catch (const EngineError&) {
    return std::nullopt;
  }
}

// Stores the length and the finest level alone, in the byte order of the machine; load() has the
// constructor rebuild the coarser levels.
void Peaks::save(const std::filesystem::path& path) const {
  std::string content(kMagic, sizeof kMagic);
  content.append(reinterpret_cast<const char*>(&frames_), sizeof frames_);
  const std::vector<Peak>& finest = levels_.front();
  content.append(reinterpret_cast<const char*>(finest.data()), finest.size() * sizeof(Peak));
  replaceFile(path, content);
}

}  // namespace engine
