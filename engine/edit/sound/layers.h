#pragma once

#include <atomic>
#include <filesystem>
#include <map>
#include <memory>
#include <mutex>
#include <vector>

#include "engine/media/file.h"
#include "engine/media/peaks.h"
#include "engine/media/working_form.h"

namespace engine {

/// A part of a sound, such as all but its voices, in a file that has no name and is gone with its last user.
/// It is written in windows, in any order, while others read those that are there.
class LayerFile {
 public:
  static constexpr uint64_t kWindow = 32 * kWorkingRate;

  /// Throws EngineError.
  LayerFile(const std::filesystem::path& folder, uint64_t frames);

  uint64_t frames() const { return frames_; }
  size_t windows() const { return written_.size(); }
  uint64_t framesOf(size_t window) const { return std::min(kWindow, frames_ - window * kWindow); }

  /// Silence takes no room on the disk. One thread at a time. Throws EngineError when the disk is full.
  void write(size_t window, const float* samples);
  bool has(size_t window) const { return written_[window].load(std::memory_order_acquire); }

  /// These are for windows that are there.
  void read(float* target, uint64_t from, size_t frames) const;
  Peak peakOf(uint64_t from, uint64_t to) const;

 private:
  File file_;
  const uint64_t frames_;
  std::vector<std::atomic<bool>> written_;
  std::vector<Peak> peaks_;
};

/// A layer as far as it was written at one moment: what is heard of it doesn't change in the middle of a
/// sound.
class Layer {
 public:
  explicit Layer(std::shared_ptr<const LayerFile> file);

  bool has(size_t window) const { return window < windows_.size() && windows_[window]; }
  /// Whether all windows that hold some of these frames are there.
  bool covers(uint64_t from, uint64_t to) const;
  /// Silence where nothing was written, with short fades beside it.
  void read(float* target, uint64_t from, size_t frames) const;
  const LayerFile& file() const { return *file_; }

 private:
  std::shared_ptr<const LayerFile> file_;
  std::vector<bool> windows_;
};

/// The layers of a project's sounds, by the number of the sound.
struct Layers {
  std::map<uint32_t, Layer> background;  ///< all that is no voice
  std::map<uint32_t, Layer> thumps;

  /// Null when there is none.
  const Layer* backgroundOf(uint32_t source) const {
    const auto layer = background.find(source);
    return layer == background.end() ? nullptr : &layer->second;
  }
};

}  // namespace engine
