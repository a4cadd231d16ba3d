/*
 * Finds, measures, compares and validates tracks: lookups read a shared, immutable TrackList,
 * while checkTrack() throws at the first bad value, so that whoever builds a new list can test it
 * before handing it on.
 */
#include "engine/multitrack/track.h"

#include <algorithm>
#include <cmath>

#include "engine/media/engine_error.h"

namespace engine {

namespace {

constexpr double kLatestSecond = 1e6;
constexpr double kHighestGain = 1000;

bool isGain(double gain) { return gain >= 0 && gain <= kHighestGain; }

}  // namespace

// Tracks that share one vector of points are equal in it at once; the points themselves are
// compared where the pointers differ.
bool Track::operator==(const Track& other) const {
  return id == other.id && name == other.name && frames == other.frames && offset == other.offset &&
         gain == other.gain && isMuted == other.isMuted && reverbLevel == other.reverbLevel &&
         (points == other.points || *points == *other.points);
}

const Track* findTrack(const TrackList& tracks, const QString& id) {
  const auto track = std::ranges::find(*tracks, id, &Track::id);
  return track == tracks->end() ? nullptr : &*track;
}

uint64_t framesOf(const TrackList& tracks) {
  uint64_t end = 0;
  for (const Track& track : *tracks) end = std::max(end, track.endFrame());
  return end;
}

void checkTrack(const Track& track) {
  if (track.id.isEmpty()) throw EngineError("A track needs an id");
  if (secondsOf(track.frames) > kLatestSecond) throw EngineError("The track is too long");
  // Asked as a negated range so that NaN, which fails each comparison, is refused too; the points
  // below are tested alike.
  if (!(track.offset >= 0 && track.offset <= kLatestSecond)) throw EngineError("A track can't start there");
  if (!isGain(track.gain)) throw EngineError("A track can't have this volume");
  if (track.reverbLevel > kHighestReverbLevel) throw EngineError("There is no such reverb level");
  double last = 0;
  for (const VolumePoint& point : *track.points) {
    // Equal times may follow each other: 0, 2, 2 passes, 0, 2, 1 throws.
    if (!(point.time >= last && point.time <= kLatestSecond) || !isGain(point.gain))
      throw EngineError("The points of a track's volume aren't valid");
    last = point.time;
  }
}

}  // namespace engine
