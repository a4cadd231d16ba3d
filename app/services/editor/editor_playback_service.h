#pragma once

#include "app/services/editor/open_editor.h"

enum class PlaybackAction { Play, Pause, Stop };

/// Where a jump has led.
struct PlaybackPosition {
  double positionSeconds = 0;
  quint64 stateIndex = 0;
  bool operator==(const PlaybackPosition&) const = default;
};

/// The transport of the open project.
class EditorPlaybackService {
 public:
  /// Playing at the end begins again at the start. Throws when there is nothing to play.
  static Task<> setPlayback(OpenEditor editor, PlaybackAction action);
  /// Moves the playhead to a unit, and plays from there if asked to.
  static Task<PlaybackPosition> goToStateIndex(OpenEditor editor, quint64 stateIndex, bool play);

  /// So close to the end that nothing is left to hear.
  static bool isAtEnd(const PlaybackSnapshot& playback);
};
