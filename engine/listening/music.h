#pragma once

#include <array>

#include "engine/listening/parameters.h"
#include "engine/listening/sound.h"
#include "engine/media/job.h"

namespace engine::listening {

struct MusicModel {
  /// Tells how sure it is that there is one thing.
  struct Output {
    Weights hidden, weights;

    /// The logarithm of the odds.
    float odds(std::span<const float> features) const;
  };

  /// Throws EngineError when the file is no such model.
  explicit MusicModel(const std::filesystem::path& path);

  Output music, voice;
};

/// What the model judges music by: one for each `kMusicStep` of a window.
struct MusicStep {
  static constexpr int kTicks = 12;

  std::vector<float> features;
  std::array<float, kTicks> levels;  ///< in decibels, one after the other
};
inline constexpr int64_t kMusicStep = framesOf(0.5);
std::vector<MusicStep> musicSteps(const Sound& sound, Range window);

/// Words without a pause between them.
struct SpokenWords {
  Range range;
  uint32_t letters = 0;
};

/// Music that is shorter isn't heard by itself.
inline constexpr int64_t kShortestAlone = framesOf(2);

struct HeardMusic {
  std::vector<Finding> music;  ///< alone, or under speech
  std::vector<Finding> alone;  ///< of it, where nobody speaks
};

/// Where music plays in a part of a sound, and where it plays by itself. The words, in order, tell it from a
/// voice far better than the ear: without them only `music` is to be relied on. The job advances by the
/// frames heard; a cancelled one throws CancelledError.
HeardMusic findMusic(const Sound& sound, Range part, std::span<const SpokenWords> text,
                     const MusicModel& model, Job& job);

}  // namespace engine::listening
