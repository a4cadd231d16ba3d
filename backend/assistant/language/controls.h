#pragma once

#include "backend/assistant/language/request.h"
#include "core/values/level_limits.h"

/// A level that requests move, all in the same words: a new one needs a row here, and a name.
struct Control {
  enum class Unit { Decibels, Percent, Factor, Milliseconds };

  Level level = Level::None;
  const char* called = "";
  const char* tool = "";
  const char* argument = "gain_db";
  Unit unit = Unit::Decibels;
  double lowest = kLowestLevel;
  double highest = kHighestLevel;
  double step = 3;  ///< how far it goes where nobody says it
  /// Where the editor's state tells it. None: only its tool knows. A speaker's stands with the speaker.
  const char* group = nullptr;
  const char* key = nullptr;
  double scale = 1;  ///< what people say for 1 of the tool's

  /// Its value in the editor's state, or a speaker's. Null where nobody tells it
  Json valueIn(const Json& state, const Json& speaker) const;
  QString text(double value) const;  ///< "-3 dB"
  QString range() const;             ///< "-60 to 6"
};

const QList<Control>& controls();
const Control& controlOf(Level level);
