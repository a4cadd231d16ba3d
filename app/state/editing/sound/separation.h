#pragma once

#include "app/state/editing/sound/sound_controller.h"

/// What became of a separation, and how many stretches it found.
struct SeparationResult {
  EditResult result = EditResult::NothingToDo;
  quint32 musicRegionsAuthored = 0;
  quint32 noiseRegionsAuthored = 0;
  QString error = {};  ///< Why it failed.
};

/// Takes music and noise apart from the speech, and follows the engine while it prepares the separated sound.
class Separation : public SoundController {
 public:
  explicit Separation(EditSession& session);

  /// Of the whole recording.
  Task<SeparationResult> applySeparation(EditScope scope, bool music, bool noise);
  Task<SeparationResult> separateMusic(EditScope scope, UnitRange units);

  /// The engine prepares nothing before somebody looks at the recording.
  Task<> setStemFillPaused(EditScope scope, bool paused);
  /// Ends when the separated sound around these units is there, or won't come soon: a correction needs it.
  Task<> ensureInpaintStemCoverage(EditScope scope, UnitRange units);

 private:
  Task<SeparationResult> separate(EditScope scope, bool music, bool noise, std::optional<UnitRange> units);
  Task<> separateOnOpen(EditScope scope);
  void showFoundMusic(bool hasFound);

  void follow(EditScope scope);
  Task<> look(EditScope scope);
  void show(const StemCacheStatus& status);
  Task<> waitForStems(EditScope scope, UnitRange units);

  bool isFillPaused_ = true;
  Clock::Timer poll_;
  std::optional<qint64> epochShownAt_;
  Subscription loaded_, analyzed_, closing_;
};
