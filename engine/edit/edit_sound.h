#pragma once

#include <vector>

#include "engine/edit/editor.h"

namespace engine {

/// What an edit sounds like: its units one after the other, each at its gain, with short fades where the
/// sound jumps, and the added music beside them. Any stretch can be read on its own, from any thread.
class EditSound {
 public:
  explicit EditSound(const Snapshot& snapshot);

  uint64_t frames() const { return frames_; }

  /// Stereo samples at the working rate. Before the start and past the end there is silence.
  void read(int64_t from, size_t frames, float* target) const;

 private:
  /// Neighbouring units whose sound goes on without a seam.
  struct Run {
    uint64_t at = 0;
    uint64_t frames = 0;
    uint32_t source = 0;
    uint64_t start = 0;
    uint64_t recorded = 0;  ///< the rest is silent
    float gain = 1;
  };
  struct Music {
    int64_t at = 0;
    uint64_t frames = 0;
    uint32_t source = 0;
    uint64_t start = 0;
    float gain = 1;
  };

  void readRun(const Run& run, uint64_t from, size_t frames, float* target) const;

  std::shared_ptr<const Material> material_;
  std::vector<Run> runs_;
  std::vector<Music> music_;
  uint64_t frames_ = 0;
};

}  // namespace engine
