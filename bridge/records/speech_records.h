// Records about takes of synthesised speech and the timing of words.
#pragma once

#include "bridge/wire/wire_types.h"

/// The takes of one pending group.
struct TtsPreviewStateDto {
  quint64 groupId = 0;
  quint32 count = 0;
  quint32 selected = 0;                                 // counted from 0
  WireList<std::optional<quint32>> replacedWordCounts;  // one for each take
  std::optional<QString> correctionText;

  bool operator==(const TtsPreviewStateDto&) const = default;
  WIRE_FIELDS(groupId, count, selected, replacedWordCounts, correctionText)
};

/// How far a word's borders may move, in seconds of its source audio; absent: no limit.
struct RecalibrationBounds {
  std::optional<double> minStartSeconds;
  std::optional<double> maxEndSeconds;

  bool operator==(const RecalibrationBounds&) const = default;
  WIRE_FIELDS(minStartSeconds, maxEndSeconds)
};

WIRE_ENUM(SideOutcome, noOp, silenceResized, silenceZeroed, wordResized, wordZeroed)

/// What gave way on each side of a word, and the word's place afterwards.
struct RecalibrationOutcome {
  SideOutcome leftOutcome = SideOutcome::noOp;
  SideOutcome rightOutcome = SideOutcome::noOp;
  quint64 newStateIndex = 0;

  bool operator==(const RecalibrationOutcome&) const = default;
  WIRE_FIELDS(leftOutcome, rightOutcome, newStateIndex)
};

/// The stretch that a take plays, in seconds.
struct PreviewRange {
  double start = 0;
  double end = 0;

  bool operator==(const PreviewRange&) const = default;
  WIRE_FIELDS(start, end)
};
