#pragma once

#include <optional>
#include <vector>

#include "engine/edit/sound/edit_sound.h"
#include "engine/export/effected_sound.h"
#include "engine/export/limiter.h"
#include "engine/export/rate_converter.h"

namespace engine {

/// A stretch of an edit as a file gets it.
struct ExportSound {
  EditSound edit;
  std::shared_ptr<const EffectedSound> effected;  ///< null: the edit has no effects
  int64_t from = 0;
  int64_t frames = 0;
  double gainDb = 0;                 ///< beside the edit's own master gain
  std::optional<double> ceilingDb;   ///< nothing gets louder
  bool limitsBetweenSamples = true;  ///< the ceiling holds there, too

  uint64_t framesAt(uint32_t rate) const {
    return (uint64_t(frames) * rate + kWorkingRate - 1) / kWorkingRate;
  }
};

/// Reads any part of it, at any rate. One for each thread; the sound must outlive it.
class ExportReader {
 public:
  explicit ExportReader(const ExportSound& sound, uint32_t rate = kWorkingRate);

  /// Two channels. Before the start and past the end there is silence. Valid until the next call.
  const float* read(int64_t from, size_t frames);
  /// Nothing gets louder from now on.
  void limitTo(double ceilingDb);

 private:
  void readPlain(int64_t from, size_t frames, float* target) const;

  const ExportSound& sound_;
  const float gain_;
  std::optional<Limiter> limiter_;
  std::optional<RateConverter> converter_;
  std::vector<float> unconverted_;
  std::vector<float> samples_;
};

}  // namespace engine
