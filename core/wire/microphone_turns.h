#pragma once

#include <QByteArray>
#include <QString>
#include <vector>

/// The microphone at which somebody speaks, up to `end` in milliseconds. It begins where the one before ends.
struct MicrophoneTurn {
  quint32 end = 0;
  quint32 microphone = 0;
  bool operator==(const MicrophoneTurn&) const = default;
};

/// A mix of several microphones tells whose turn it is at the end of its WAV file, in a chunk of its own.
QByteArray chunkOf(const std::vector<MicrophoneTurn>& turns);
/// Empty for every other file.
std::vector<MicrophoneTurn> microphoneTurnsIn(const QString& file);
