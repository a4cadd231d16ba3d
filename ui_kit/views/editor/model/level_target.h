#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QString>

#include "core/values/units.h"

/// The sounds that a recording is made of.
namespace VolumeLayers {
Q_NAMESPACE
QML_NAMED_ELEMENT(VolumeLayer)
enum class Value { Speech, Noise, Music };
Q_ENUM_NS(Value)
}  // namespace VolumeLayers
using VolumeLayer = VolumeLayers::Value;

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
