#pragma once

#include <QString>
#include <memory>
#include <vector>

#include "engine/media/working_form.h"

namespace engine {

/// A point of a track's volume: seconds from the track's start, and a factor.
struct VolumePoint {
  double time = 0;
  double gain = 1;
  bool isSmooth = false;  ///< the shape of the line to the next point

  bool operator==(const VolumePoint&) const = default;
};
using VolumePoints = std::vector<VolumePoint>;

/// One microphone's recording on the timeline that all share. Its points are shared by all steps of the
/// history that don't change them.
struct Track {
  QString id;
  QString name;
  uint64_t frames = 0;  ///< holds also where the audio, decoded anew, turns out a little longer or shorter
  double offset = 0;    ///< seconds from the timeline's start
  float gain = 1;
  bool isMuted = false;
  uint8_t reverbLevel = 0;  ///< how much of the room's reverb goes: from 0, nothing, to 4
  std::shared_ptr<const VolumePoints> points = std::make_shared<const VolumePoints>();

  uint64_t firstFrame() const { return frameAt(offset); }
  uint64_t endFrame() const { return firstFrame() + frames; }
  bool operator==(const Track& other) const;
};

/// Never changed once it is made: whoever holds it may read it on any thread.
using TrackList = std::shared_ptr<const std::vector<Track>>;

inline constexpr uint8_t kHighestReverbLevel = 4;

/// Null for a track that isn't there.
const Track* findTrack(const TrackList& tracks, const QString& id);
/// Where the last track ends, muted ones counted.
uint64_t framesOf(const TrackList& tracks);

/// Throws EngineError for values that no track can have, whoever they come from.
void checkTrack(const Track& track);

}  // namespace engine
