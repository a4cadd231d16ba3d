#pragma once

#include "engine/edit/sound/mix.h"
#include "engine/media/working_form.h"

namespace engine {

/// Who is heard, and how loud.
struct HeardSpeaker {
  uint16_t number = 0;  ///< Material; 0: nobody that is known
  float level = 0;      ///< from 0 to 1
};

/// Sound on a timeline: of an edit, or of a mix of tracks. It never changes, and any thread may read any
/// part.
class TimelineSound {
 public:
  virtual ~TimelineSound() = default;

  virtual uint64_t frames() const = 0;
  /// Stereo samples at the working rate. Before the start and past the end there is silence.
  virtual void read(int64_t from, size_t frames, float* target) const = 0;
  /// As much as a player reads at a time. More costs less, and tells less often who speaks.
  virtual size_t framesTogether() const { return kWorkingRate / 10; }
  /// Reads as read() does, and tells who speaks at the beginning.
  virtual HeardSpeaker readHeard(int64_t from, size_t frames, float* target) const {
    read(from, frames, target);
    return {};
  }
  /// The effects and the master gain that it is still to go through.
  virtual const Mix& mix() const = 0;
  /// Where the sound at a frame is found in what takes the place of this.
  virtual uint64_t frameIn(const TimelineSound& next, uint64_t frame) const {
    return std::min(frame, next.frames());
  }
};

}  // namespace engine
