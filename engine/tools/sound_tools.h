#pragma once

#include <filesystem>

#include "engine/media/job.h"
#include "engine/tools/edit_tools.h"

namespace engine {

/// Words with a sound that was made for them. It is saved as an added sound is, but they stay words.
struct RenderedWords {
  Source sound;
  struct Run {
    std::vector<Unit> before;  ///< as they stood in the edit, one after the other
    std::vector<Unit> after;   ///< their places in the sound; its number is still missing
  };
  std::vector<Run> runs;
};

/// Renders a stretch into a new file of the folder: faster or slower at the same pitch, with its separated
/// parts and breaths as loud as they are heard in `sound`. Units of pending edits and stretches of music are
/// left out. Leaves no file when it is cancelled or fails.
RenderedWords renderWords(const HeardEdit& edit, const Stretch& target, const Snapshot& sound, double speed,
                          const std::filesystem::path& folder, Job& job);

/// Puts the words in place of the old ones; none when these have changed since. `source` is the sound's
/// number.
std::optional<ToolPlan> planRendered(const HeardEdit& edit, const Stretch& target, const RenderedWords& words,
                                     uint32_t source);

/// Other gains for units, by their ids, as one group.
ToolPlan planGains(const HeardEdit& edit, const std::map<uint32_t, float>& gains);

}  // namespace engine
