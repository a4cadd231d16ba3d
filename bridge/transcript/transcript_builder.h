// Transcripts without an engine, for tests and the gallery:
//
//   const TranscriptSnapshot transcript = makeTranscript({
//       {.text = "Hello", .speakerId = "ann", .startsParagraph = true},
//       {.durationMs = 800, .isSilence = true, .speakerId = "ann"},
//       {.text = "there.", .speakerId = "ann"},
//   });
#pragma once

#include "bridge/transcript/transcript_snapshot.h"

/// One unit, in plain words. The members mean what those of `TranscriptUnit` mean.
struct TranscriptUnitRecord {
  quint64 id = 0;  ///< 0: its place, counted from 1
  QString text;
  qint64 durationMs = 300;
  bool isSilence = false;
  QString speakerId;
  bool startsParagraph = false;
  quint64 groupId = 0;  ///< 0: no pending edit
  bool isPendingInsert = false;
  bool isPendingDelete = false;
  bool isImported = false;
  QString importFilename;
  bool hasMusic = false;
  bool isProcessing = false;
  QString topic;
  quint64 variantGroupId = 0;
  float gainDb = 0;
};

TranscriptSnapshot makeTranscript(const QList<TranscriptUnitRecord>& units, quint64 version = 1);

/// These units as the engine would answer them to `getTranscriptBlocks`, for a fake engine.
ApiTranscriptBlocks makeTranscriptBlocks(const QList<TranscriptUnitRecord>& units, quint64 version = 1);
