/*
 * Builds a large synthetic transcript that comes out the same for the same segment count, and a
 * copy of a shown transcript with one word gone. The second regenerates the units to find the
 * block it must rebuild, so it fits a transcript made from longTranscript() with the same
 * `segments` and with ids counted from 1.
 */
#pragma once

#include <random>

#include "bridge/transcript/transcript_builder.h"
#include "ui_kit/views/editor/model/shown_transcript.h"

/// Three hours of talk, for benchmarks: 100,000 words, 25,000 pauses and 1,000 pending edits, as this many
/// segments of 8 speakers.
inline QList<TranscriptUnitRecord> longTranscript(int segments) {
  constexpr int kUnits = 125000;
  static const char* const common[] = {"the",  "and",  "of",  "to",     "that",   "a",    "in",
                                       "it",   "was",  "I",   "we",     "you",    "so",   "is",
                                       "then", "they", "but", "really", "people", "think"};
  static const char* const parts[] = {"ta", "re", "mi", "son", "ver", "lo", "ca", "the", "ing", "qu",
                                      "er", "st", "po", "ff",  "li",  "wa", "y",  "ble", "o",   "an"};
  // The fixed seed repeats the sequence at each call; without() relies on it.
  std::mt19937 random(7);
  QStringList rare;
  for (int i = 0; i < 6000; ++i) {
    QString word;
    for (int count = 1 + int(random() % 4); count > 0; --count) word += QLatin1String(parts[random() % 20]);
    rare << (i % 150 == 0 ? word + u'-' + word : word);
  }
  QList<TranscriptUnitRecord> units;
  units.reserve(kUnits);
  for (int i = 0; i < kUnits; ++i) {
    TranscriptUnitRecord unit;
    // With 1,000 segments a turn lasts 125 units: unit 125 gives speaker 1, unit 1,000 speaker 0
    // again. The product can exceed an int.
    unit.speakerId = QStringLiteral("speaker %1").arg(qint64(i) * segments / kUnits % 8);
    unit.startsParagraph = i % 190 == 0;
    if (i % 5 == 3) {
      unit.isSilence = true;
      unit.durationMs = 50 + random() % 1000;
    } else {
      unit.durationMs = 50 + random() % 60;
      unit.text = random() % 2 ? QString::fromLatin1(common[random() % 20]) : rare[int(random() % 6000)];
      if (random() % 12 == 0) unit.text += random() % 2 ? u',' : u'.';
    }
    // Units 0 and 1 are deleted and 2 inserted as group 1. Pauses come at remainder 3 of 5, so
    // none falls in here.
    if (i % 125 < 3) {
      unit.groupId = quint64(i / 125 + 1);
      (i % 125 == 2 ? unit.isPendingInsert : unit.isPendingDelete) = true;
    }
    units << unit;
  }
  return units;
}

/// The transcript as the engine gives it after a deletion: all blocks but one are shared.
inline ShownTranscript without(const ShownTranscript& transcript, int64_t segments, int word) {
  constexpr int kBlock = 192;
  // Word 200 lies in the block that begins at 192, as its unit 8.
  const int first = word / kBlock * kBlock;
  QList<TranscriptUnitRecord> units = longTranscript(int(segments)).mid(first, kBlock);
  for (int i = 0; i < int(units.size()); ++i) units[i].id = quint64(first + i + 1);
  units.removeAt(word - first);
  ApiTranscriptBlocks reply = makeTranscriptBlocks(units);
  WireList<quint64> ids = transcript.snapshot().blockIds();
  ids[word / kBlock] = reply.blockIds[0];
  reply.blockIds = ids;
  return ShownTranscript(transcript.snapshot().updated(reply));
}
