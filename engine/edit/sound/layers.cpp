/*
 * Keeps a part of a sound in a nameless file and hands out steady views of it. LayerFile::write
 * packs one window at a time into the file, takes its peaks into memory and only then marks it as
 * there. Layer copies those marks once, when it is made, so its reads stay silent for a window
 * that is written later, and fade at the borders of such gaps.
 */
#include "engine/edit/sound/layers.h"

#include <algorithm>
#include <cmath>

#include "engine/edit/sound/fades.h"
#include "engine/media/engine_error.h"
#include "engine/media/wav.h"

namespace engine {

namespace {

constexpr size_t kBlock = 4096;  ///< frames that are written, or left out, together
constexpr uint64_t kPeakFrames = 256;
// A window has to begin where a peak begins: otherwise two windows would share a peak, and the
// later write would replace what the earlier one found.
static_assert(LayerFile::kWindow % kPeakFrames == 0);

// Over all channels together. The count must not be 0, since the lowest and the highest sample are
// dereferenced.
Peak peakOf(const float* samples, size_t count) {
  const auto [low, high] = std::minmax_element(samples, samples + count);
  const auto asNumber = [](float sample) {
    // Clamped first, so that 1.5 becomes 32767 instead of overflowing; -1 becomes -32767.
    return int16_t(std::lround(std::clamp(sample, -1.0f, 1.0f) * INT16_MAX));
  };
  return {asNumber(*low), asNumber(*high)};
}

}  // namespace

LayerFile::LayerFile(const std::filesystem::path& folder, uint64_t frames)
    : frames_(frames),
      written_((frames + kWindow - 1) / kWindow),
      peaks_((frames + kPeakFrames - 1) / kPeakFrames) {
  file_ = File::nameless(folder);
  // The full length from the start: blocks that write() leaves out still lie inside the file, so
  // read() gets its whole count of bytes.
  file_.resize(frames * kWorkingFrameBytes);
}

void LayerFile::write(size_t window, const float* samples) {
  const uint64_t start = window * kWindow, count = framesOf(window);
  std::vector<uint8_t> bytes(kBlock * kWorkingFrameBytes + 2);
  for (uint64_t at = 0; at < count; at += kBlock) {
    const size_t frames = size_t(std::min<uint64_t>(kBlock, count - at));
    const float* const block = samples + at * kWorkingChannels;
    // Relies on nothing having been written here before: a second write of the window would keep
    // the old sound wherever the new one is silent.
    if (std::all_of(block, block + frames * kWorkingChannels, [](float sample) { return sample == 0; }))
      continue;
    packSamples(block, frames * kWorkingChannels, kWorkingFrameBytes / kWorkingChannels, bytes.data());
    file_.write(bytes.data(), frames * kWorkingFrameBytes, (start + at) * kWorkingFrameBytes);
  }
  // Apart from the loop above, so that silent blocks get their peaks, too.
  for (uint64_t at = 0; at < count; at += kPeakFrames) {
    peaks_[(start + at) / kPeakFrames] = engine::peakOf(
        samples + at * kWorkingChannels, size_t(std::min(kPeakFrames, count - at)) * kWorkingChannels);
  }
  // Last, and with release: a thread that sees the mark through has() also sees the peaks stored
  // before it.
  written_[window].store(true, std::memory_order_release);
}

void LayerFile::read(float* target, uint64_t from, size_t frames) const {
  uint8_t bytes[kBlock * kWorkingFrameBytes + 1] = {};
  while (frames > 0) {
    const size_t count = std::min(frames, kBlock);
    if (file_.read(bytes, count * kWorkingFrameBytes, from * kWorkingFrameBytes) < count * kWorkingFrameBytes)
      throw EngineError("A separated layer can't be read");
    unpackSamples(bytes, count * kWorkingChannels, target);
    target += count * kWorkingChannels;
    from += count;
    frames -= count;
  }
}

Peak LayerFile::peakOf(uint64_t from, uint64_t to) const {
  Peak peak;
  // Whole peaks only: frames 300 to 600 take in peaks 1 and 2, which is frames 256 to 768.
  for (uint64_t i = from / kPeakFrames; i * kPeakFrames < std::min(to, frames_); ++i) peak.add(peaks_[i]);
  return peak;
}

Layer::Layer(std::shared_ptr<const LayerFile> file) : file_(std::move(file)), windows_(file_->windows()) {
  for (size_t i = 0; i < windows_.size(); ++i) windows_[i] = file_->has(i);
}

bool Layer::covers(uint64_t from, uint64_t to) const {
  for (uint64_t at = from / LayerFile::kWindow; at * LayerFile::kWindow < std::min(to, file_->frames());
       ++at) {
    if (!windows_[at]) return false;
  }
  return true;
}

void Layer::read(float* target, uint64_t from, size_t frames) const {
  std::fill_n(target, frames * kWorkingChannels, 0.0f);
  const uint64_t end = std::min<uint64_t>(from + frames, file_->frames());
  // Without the first condition, a start behind the end but still in its last window would make
  // the length below wrap around.
  for (size_t window = from / LayerFile::kWindow; from < end && window * LayerFile::kWindow < end; ++window) {
    if (!windows_[window]) continue;
    const uint64_t start = window * LayerFile::kWindow, next = start + file_->framesOf(window);
    const uint64_t first = std::max(from, start), last = std::min(end, next);
    float* const part = target + (first - from) * kWorkingChannels;
    file_->read(part, first, size_t(last - first));
    const SoundPart heard = {int64_t(first), int64_t(last), part};
    // The window's own edge is passed, not that of this read, so the fade belongs to the same
    // frames however the reads are cut. The first and last window have no neighbour on their outer
    // side and get no fade there.
    if (window > 0 && !windows_[window - 1]) fadeIn(heard, int64_t(start));
    if (window + 1 < windows_.size() && !windows_[window + 1]) fadeOut(heard, int64_t(next));
  }
}

}  // namespace engine
