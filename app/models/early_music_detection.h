#pragma once

#include <QList>
#include <QString>

class Row;

/// A stretch of music, in seconds.
struct EarlyMusicRange {
  double start = 0;
  double end = 0;
  double confidence = 0;

  bool operator==(const EarlyMusicRange&) const = default;
};

/// The music that was found in a recording while the back end still transcribed it. It counts only for
/// exactly the audio file that it was found in.
struct EarlyMusicDetection {
  QString id;  ///< The recording's.
  QString ownerId;
  QString detectorVersion;
  QString audioPath;
  QList<EarlyMusicRange> ranges;
  QString createdAt;

  static EarlyMusicDetection create(const QString& recordingId, const QString& ownerId,
                                    const QString& detectorVersion, const QString& audioPath,
                                    const QList<EarlyMusicRange>& ranges);

  static EarlyMusicDetection fromRow(const Row& row);

  /// The ranges as the database stores them: a JSON list of {"start", "end", "confidence"}.
  QString rangesJson() const;
  /// Throws std::invalid_argument when the text is no such list; empty text is an empty list.
  static QList<EarlyMusicRange> rangesFromJson(const QString& json);

  bool operator==(const EarlyMusicDetection&) const = default;
};
