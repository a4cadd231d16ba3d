#pragma once

#include <QString>

/// What a sound or video file says of itself, read without decoding anything.
struct MediaHead {
  enum class Length {
    Kept,       ///< The file reaches as far as it says, or its format has no place to say so.
    CutOff,     ///< It ends earlier.
    Unwritten,  ///< It could say so, but doesn't: it may still be recorded.
  };
  Length length = Length::Kept;
  int audioTracks = 0;  ///< Of a video. 0 for other files.

  /// Blocks, so a worker does it.
  static MediaHead read(const QString& path);
};
