/*
 * Finds whether a layer can be set in a range: speech in any, noise or music only where a
 * separated clip of that kind overlaps it, so without lanes neither.
 */
#include "ui_kit/views/editor/shell/levels/level_targets.h"

bool LevelTargets::has(VolumeLayer layer, const TimeRange& range) const {
  if (layer == VolumeLayer::Speech) return true;
  const TimelineClips* clips = lanes_ ? lanes_->clips() : nullptr;
  return clips && std::ranges::any_of(clips->separated, [&](const VideoTimelineSeparatedClip& clip) {
           return clip.isNoise == (layer == VolumeLayer::Noise) && clip.span.overlaps(range);
         });
}
