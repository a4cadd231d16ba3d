#pragma once

#include <QList>
#include <QString>
#include <QStringList>

#include "core/values/json.h"

/// One spoken word, in milliseconds of the recording's audio.
struct SpokenWord {
  QString text;  ///< As written, with its punctuation.
  qint64 start = 0;
  qint64 end = 0;
  int speaker = 0;        ///< Index into the transcript's speakers.
  double confidence = 1;  ///< 0 to 1.
  bool operator==(const SpokenWord&) const = default;
};

/// Where a subject begins.
struct SpokenTopic {
  qsizetype firstWord = 0;
  QString title;
  bool operator==(const SpokenTopic&) const = default;
};

/// The transcript file of a recording, as the back end writes and the editing engine reads it:
/// {"version": 1, "language", "duration" (ms), "speakers": [id], "words": [[text, start, end, speaker,
/// confidence]], "topics": [[index of the first word, title]]}. A file can be without topics.
struct Transcript {
  QString language;
  qint64 duration = 0;
  QStringList speakers;  ///< Ids of voices: 20 or more hexadecimal digits and hyphens.
  QList<SpokenWord> words;
  QList<SpokenTopic> topics = {};  ///< In the order of their words.
  bool operator==(const Transcript&) const = default;

  /// The text kept in the recording's row: "[speaker id]: words" for each run of one speaker, in lines.
  QString plainText() const;

  QByteArray toFile() const;
  /// Throws JsonError for what is no transcript, a word of an unknown speaker or an end before a start.
  static Transcript fromFile(const QByteArray& content);
};
