/*
 * Gives each lane its place from top to bottom and finds the lane at a height. All measures shrink
 * with `progress`, and clip lanes move up when those above them are missing.
 */
#include "ui_kit/views/editor/timeline/timeline_geometry.h"

TimelineGeometry::Band TimelineGeometry::band(TimelineLane lane) const {
  const auto clips = [this](int before) {
    // With music and noise above it, the background music begins at 150 + 64 = 214.
    return Band{(150 + 32 * before) * progress, clipHeight * progress};
  };
  switch (lane) {
    case TimelineLane::Ruler:
      return {10 * progress, 20 * progress};
    case TimelineLane::Speakers:
      return {38 * progress, clipHeight * progress};
    case TimelineLane::Media:
      return {70 * progress, 76 * progress};
    case TimelineLane::Music:
      return clips(0);
    case TimelineLane::Noise:
      return clips(lanes.music);
    case TimelineLane::BackgroundMusic:
      return clips(lanes.music + lanes.noise);
  }
  return {};
}

bool TimelineGeometry::has(TimelineLane lane) const {
  switch (lane) {
    case TimelineLane::Music:
      return lanes.music;
    case TimelineLane::Noise:
      return lanes.noise;
    case TimelineLane::BackgroundMusic:
      return lanes.backgroundMusic;
    default:
      return true;
  }
}

std::optional<TimelineLane> TimelineGeometry::laneAt(double y) const {
  using enum TimelineLane;
  // Lanes are 28 high but 32 apart, so y = 180, between 178 and 182, belongs to none.
  for (const TimelineLane lane : {Ruler, Speakers, Media, Music, Noise, BackgroundMusic})
    if (has(lane) && band(lane).contains(y)) return lane;
  return std::nullopt;
}
