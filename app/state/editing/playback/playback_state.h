#pragma once

#include <optional>

#include "core/values/units.h"

/// Where playback is. Many times a second, so it is an observable of its own: `EditSession::playhead()`.
struct Playhead {
  Seconds position{0};
  /// The unit under it.
  std::optional<qint64> stateIndex;
  /// It was moved there, not played there.
  bool isSeek = false;
  bool operator==(const Playhead&) const = default;
};

struct PlaybackState {
  bool isPlaying = false;
  /// The unit that is highlighted before playback has got there.
  std::optional<qint64> optimisticStateIndex;
  bool operator==(const PlaybackState&) const = default;
};
