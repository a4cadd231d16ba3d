#pragma once

#include "backend/assistant/language/request.h"
#include "core/values/level_limits.h"

/// A level that requests move. All are moved in the same words ("more", "a bit less", "to 3", "by 10 %", "all
/// the way down", "back to normal", "how high is it?"), so that a new one needs a row in the table, and no
/// wordings of its own.
struct Control {
  enum class Unit { Decibels, Percent, Factor };
  /// How far "a bit", no such word, and "a lot" go.
  struct Steps {
    double little;
    double usual;
    double large;
    /// `vague` is a meaning of the lexicon, or nothing.
    double of(const QString& vague) const {
      return vague == u"a lot" ? large : vague == u"a bit" ? little : usual;
    }
  };

  Level level;
  const char* names;               ///< what people call it, as a part of a pattern
  const char* called;              ///< one of these names
  const char* makers = nullptr;    ///< what it comes from: "the street" is turned down, but not removed
  const char* silenced = nullptr;  ///< the words that switch it off
  const char* besides = nullptr;   ///< more parts for each pattern
  const char* tool;
  const char* argument = "gain_db";
  Unit unit = Unit::Decibels;
  double lowest = kLowestLevel;
  double highest = kHighestLevel;
  std::optional<double> normal = 0;
  Steps steps = {3, 3, 6};
  /// Where the editor's state tells it. None: only its tool knows. A speaker's stands with the speaker.
  const char* group = nullptr;
  const char* key = nullptr;
  double scale = 1;      ///< what people say for 1 of the tool's
  bool isVague = false;  ///< Where another level was spoken of, the name means that.

  QString text(double value) const;  ///< "-3 dB"
  QString range() const;             ///< "-60 to 6"
};

const QList<Control>& controls();
const Control& controlOf(Level level);

/// How much slower or faster a part of the recording gets, in per cent
inline constexpr Control::Steps kSpeechSteps = {10, 15, 25};
