#pragma once

#include <QProcess>
#include <stdexcept>

/// Writes a file in which a voice speaks English; its extension says in which format. The speech recognition
/// understands this voice well.
inline void speakToFile(const QString& text, const QString& path) {
  QProcess program;
  program.start(QStringLiteral("ffmpeg"), {"-v", "error", "-y", "-f", "lavfi", "-i",
                                           "flite=text='" + text + "':voice=rms", "-ar", "44100", path});
  if (!program.waitForFinished(60'000) || program.exitCode() != 0)
    throw std::runtime_error("ffmpeg can't speak: " + program.readAllStandardError().toStdString());
}
