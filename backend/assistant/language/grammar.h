#pragma once

#include "backend/assistant/language/words.h"

/// What a request wants done, as the rows of the grammar tell it
enum class Deed {
  Cut,
  Keep,
  StartAt,
  EndAt,
  MoveBefore,
  MoveAfter,
  MoveToStart,
  MoveToEnd,
  Swap,
  Up,
  Down,
  Mute,
  Unmute,
  Solo,
  Faster,
  Slower,
  Undo,
  BringBack,
  Redo,
  Accept,
  Reject,
  Copy,
  CopyWithout,
  CopyOnly,
  NameVersion,
  OpenVersion,
  Play,
  Show,
  Spare,
  Too,
  Unable,
  CantSend,
  CantWrite,
  Even,
  Fix,
  SaidBy,
  Rename
};

/// Some words of a request, from one to another
struct Stretch {
  int begin = 0;
  int end = 0;
  bool isEmpty() const { return end <= begin; }
  int length() const { return end - begin; }
  bool operator==(const Stretch&) const = default;
};

/// A row that fits
struct Fit {
  Deed deed = Deed::Cut;
  float cost = 0;       ///< how seldom who says so wants that
  Stretch slots[2];     ///< what it is done to, and where or how it is called
  Stretch amount = {};  ///< "A bit", "by 3 dB"
};

/// A request's words as the grammar sees them: without apostrophes, and with slips put right.
class GrammarWords {
 public:
  explicit GrammarWords(const Words& words, const QString& spoken);
  /// All rows that say these words, and nothing else
  QList<Fit> fitsOf(Stretch part) const;
  /// Without what only leads to a request, as "okay, can you", or follows it, as "please"
  Stretch bare(Stretch part) const;
  /// Whether one of a class's phrases stands there; where it ends
  int endOf(const char* name, int at) const;
  bool has(const char* name, Stretch part) const;

 private:
  std::vector<int> ids_;
};
