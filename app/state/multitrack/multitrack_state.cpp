/*
 * Looks up an open track by its id, with null for an unknown one, and picks the duration of what
 * plays.
 */
#include "app/state/multitrack/multitrack_state.h"

#include <algorithm>

const PreparationTrack* MultitrackState::track(const QString& id) const {
  const auto found = std::ranges::find(tracks, id, &PreparationTrack::id);
  return found == tracks.end() ? nullptr : &*found;
}

double MultitrackState::playbackDuration() const {
  // An id that isn't among the tracks falls back to the mix's duration.
  const PreparationTrack* alone = playbackTrackId ? track(*playbackTrackId) : nullptr;
  return alone ? alone->duration : duration;
}
