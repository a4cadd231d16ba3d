#pragma once

#include <QStringList>

#include "bridge/transcript/transcript_builder.h"
#include "ui_kit/views/editor/model/shown_transcript.h"

// Transcripts in one line, for tests. Each word is a unit of its own id, which stays when `ids` gives it:
//
//   "ann: hello 0.5s there. || bob: hi -um- +well+ *la*"
//
// "0.5s" is a pause, "|" before a word begins a paragraph, "-um-" is to be deleted and "+well+" inserted,
// both by the pending edit with the number that stands behind them ("-um-7"), else 1. "*la*" has music.
inline QList<TranscriptUnitRecord> unitsOf(const QString& text, quint64 firstId = 1) {
  QList<TranscriptUnitRecord> units;
  QString speaker;
  bool startsParagraph = false;
  for (QString word : text.split(u' ', Qt::SkipEmptyParts)) {
    if (word == u"||") continue;
    if (word == u"|") {
      startsParagraph = true;
      continue;
    }
    if (word.endsWith(u':')) {
      speaker = word.chopped(1);
      continue;
    }
    TranscriptUnitRecord unit = {.id = firstId++, .speakerId = speaker, .startsParagraph = startsParagraph};
    startsParagraph = false;
    for (const QChar mark : QStringLiteral("-+")) {
      const qsizetype end = word.lastIndexOf(mark);
      if (word.size() < 3 || !word.startsWith(mark) || end < 2) continue;
      unit.groupId = std::max(1ULL, word.mid(end + 1).toULongLong());
      (mark == u'-' ? unit.isPendingDelete : unit.isPendingInsert) = true;
      word = word.mid(1, end - 1);
    }
    if (word.startsWith(u'*')) {
      unit.hasMusic = true;
      word = word.mid(1, word.size() - 2);
    }
    bool isLength = false;
    const double length = word.chopped(1).toDouble(&isLength);
    unit.isSilence = isLength && word.endsWith(u's');
    if (unit.isSilence) {
      unit.durationMs = qint64(length * 1000);
    } else {
      unit.text = word;
    }
    units << unit;
  }
  return units;
}

inline ShownTranscript transcriptOf(const QString& text) {
  return ShownTranscript(makeTranscript(unitsOf(text)));
}

/// What is shown, in the same form; applied changes are marked like pending edits, without a number.
inline QString shownText(const ShownTranscript& transcript) {
  QStringList parts;
  QString speaker;
  for (const TranscriptSegment& segment : transcript.segments()) {
    if (!segment.speakerId.isEmpty()) parts << segment.speakerId + u':';
    transcript.forEach(segment.words, [&](const TranscriptWord& word, int) {
      QString text = word.isSilence ? QString::number(double(word.silence.count()) / 1000) + u's' : word.text;
      if (word.isPendingDelete) text = u'-' + text + u'-';
      if (word.isPendingInsert) text = u'+' + text + u'+';
      parts << text;
    });
  }
  return parts.join(u' ');
}
