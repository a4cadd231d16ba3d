#pragma once

#include "engine/listening/parameters.h"
#include "engine/listening/sound.h"
#include "engine/media/job.h"

namespace engine::listening {

struct MusicModel {
  /// One thing that the model tells apart.
  struct Output {
    Weights hidden, weights;
    float price = 0;  ///< of each change between "yes" and "no"
    float lean = 0;   ///< towards "yes"
  };

  /// Throws EngineError when the file is no such model.
  explicit MusicModel(const std::filesystem::path& path);

  float shortestSeconds = 0;
  Output music, voice;
};

/// What the model judges music by: one row for each `kMusicStep` of a window.
inline constexpr int64_t kMusicStep = framesOf(0.5);
std::vector<std::vector<float>> musicFeatures(const Sound& sound, Range window);

/// Music without a voice that is shorter isn't heard by itself.
inline constexpr int64_t kShortestAlone = framesOf(2);

/// Where music plays, alone or under speech. Needs no transcript. The job advances by the frames heard; a
/// cancelled one throws CancelledError.
std::vector<Finding> findMusic(const Sound& sound, const MusicModel& model, Job& job);

/// Where in a range of music somebody may be speaking. In doubt somebody is, but not where no moment is
/// clearly a voice: of much music nobody could say.
std::vector<Range> findVoice(const Sound& sound, Range music, const MusicModel& model, Job& job);

}  // namespace engine::listening
