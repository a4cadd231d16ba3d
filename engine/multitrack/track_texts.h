// How the application sends and reads tracks, and how they are stored.
#pragma once

#include <QByteArray>
#include <QJsonObject>

#include "engine/multitrack/track.h"

namespace engine {

/// From the application's JSON array. Throws EngineError when it isn't one.
VolumePoints volumePointsFrom(const QString& json);
QJsonObject toJson(const Track& track);

/// A preparation as one piece, which another computer may read. It names no path.
QByteArray storedTracks(const TrackList& tracks);
/// Throws EngineError for bytes that are damaged, or come from a later version.
TrackList tracksFrom(const QByteArray& stored);

}  // namespace engine
