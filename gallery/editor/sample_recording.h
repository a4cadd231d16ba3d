#pragma once

#include <QString>

/// A conversation of two and a half minutes: the sentences of a real voice, said by three speakers in turn.
struct SampleRecording {
  QString audioPath, transcriptPath;

  /// Writes both files into a folder.
  static SampleRecording writeTo(const QString& folder);
};
