#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QString>

#include "ui_kit/views/editor/model/transcript_word.h"

/// A run of one speaker's words, or one imported sound.
struct TranscriptSegment {
  Q_GADGET
  QML_VALUE_TYPE(transcriptSegment)
  Q_PROPERTY(int index MEMBER index)
  Q_PROPERTY(QString speakerId MEMBER speakerId)
  /// When it begins, as the transcript writes it.
  Q_PROPERTY(QString timestamp READ timestamp)
  Q_PROPERTY(bool isImported MEMBER isImported)
  Q_PROPERTY(QString importFilename MEMBER importFilename)

 public:
  int index = 0;
  WordRange words;
  QString speakerId;  ///< Empty: not known.
  Milliseconds start{0};
  Milliseconds end{0};
  bool isImported = false;
  QString importFilename;
  bool isMusicLocked = false;  ///< All of it lies in music that hasn't been separated: it can't be edited.

  QString timestamp() const;
  /// A time at which this speaker is heard.
  Seconds middle() const { return Seconds(start + end) / 2; }
  bool operator==(const TranscriptSegment&) const = default;
};
