#pragma once

#include <QString>

#include "core/values/units.h"

/// The sounds that a recording is made of.
enum class VolumeLayer { Speech, Noise, Music };

/// Something whose level can be changed.
struct LevelTarget {
  enum Kind {
    Speaker,
    MusicClip,       ///< separated from the recording
    BackgroundClip,  ///< added to it
    NoiseLayer,      ///< all of the background noise
    LayerRange,      ///< a stretch of one layer
  };

  Kind kind = Speaker;
  QString id = {};  ///< Of a speaker or a clip.
  VolumeLayer layer = VolumeLayer::Speech;
  TimeRange range = {};

  bool operator==(const LevelTarget&) const = default;
};
