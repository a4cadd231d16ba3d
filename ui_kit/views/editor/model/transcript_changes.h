#pragma once

#include <QHash>
#include <vector>

#include "ui_kit/views/editor/model/transcript_records.h"

/// What the view of changes adds to a transcript: the words that were taken out, at their places, and marks
/// on those that are new. Each change can be taken back.
struct TranscriptChanges {
  /// Words of one speaker, shown before the unit with this state index.
  struct Removed {
    qint64 before = 0;
    QString speakerId = {};
    std::vector<TranscriptWord> words = {};
    /// The unit behind them begins a paragraph only in their place.
    bool handsParagraphOn = false;

    ChangeId change() const { return std::get<ChangeId>(*words.front().edit); }
  };
  struct Added {
    UnitRange words;
    ChangeId change;
  };

  std::vector<Removed> removed = {};  ///< Both ascend.
  std::vector<Added> added = {};
  QHash<ChangeId, TranscriptRestoreTarget> targets = {};

  bool isEmpty() const { return removed.empty() && added.empty(); }
};
