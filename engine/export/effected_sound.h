#pragma once

#include <filesystem>
#include <memory>

#include "engine/edit/sound/edit_sound.h"
#include "engine/effects/effect_rack.h"
#include "engine/media/file.h"
#include "engine/media/job.h"

namespace engine {

/// Where an export gets its effects, and room for what goes through them.
struct ExportEffects {
  std::shared_ptr<const EffectRack> rack;  ///< null: no effects
  std::filesystem::path folder;
};

/// A stretch of an edit as it comes out of its effects. These remember what they heard, but an export reads
/// any part, on any thread, again and again: so they run once, into a file that has no name.
class EffectedSound {
 public:
  /// Null when the mix has no effect on. Waits for effects that are being loaded. Throws EngineError.
  static std::shared_ptr<const EffectedSound> render(const EditSound& sound, int64_t from, int64_t frames,
                                                     const ExportEffects& effects, Job& job);
  static bool isNeeded(const Mix& mix, const ExportEffects& effects);

  /// Frames of the timeline. There is silence outside the stretch.
  void read(int64_t from, size_t frames, float* target) const;

 private:
  File file_;
  int64_t from_ = 0;
  int64_t end_ = 0;
};

}  // namespace engine
