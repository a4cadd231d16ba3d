#pragma once

#include <QByteArray>
#include <QString>

#include "engine/edit/editor.h"

namespace engine {

/// An edit for a video editor, as an OpenTimelineIO file: the parts of the video that are left, and beside
/// them the edited sound.
struct CutList {
  QByteArray timeline;
  uint32_t clips = 0;
  uint32_t gaps = 0;  ///< sound that the video has no picture for
  double seconds = 0;
};

/// The video is named by its path, the sound by the name of a file in the timeline's folder. Cuts lie on
/// frames of the video.
CutList makeCutList(const Snapshot& edit, double framesPerSecond, const QString& videoPath,
                    const QString& audioFileName);

}  // namespace engine
