#pragma once

#include "backend/assistant/language/request.h"
#include "backend/assistant/language/words/small_words.h"

// What a request says of more and less, and what that makes of a step: "a bit louder", "still too long",
// "make it 5 dB".

/// What "louder", "faster", "longer" and "stronger" are about
enum class Axis { Any, Loudness, Speed, Length, Strength };

/// Which way something is to go on.
struct Way {
  enum Kind { Again, Back, Less, Up, Down } kind;
  Axis axis = Axis::Any;
};

/// A number with its unit
struct Amount : Span {
  enum Kind { Decibels, Percent, Duration, Number } kind = Number;
  double value = 0;
};

/// The last amount that is named
std::optional<Amount> amountIn(const Words& words);
/// Which way the words tell to go, if they don't contradict each other.
std::optional<Way> wayIn(const Words& words);
/// "Louder"
bool isComparative(const Word& word);
/// "Loud"
bool isQuality(const Word& word);

/// "What's Bob's level?" may be followed by "make it 0": the step that sets what was asked for. Others stay.
Step settable(const Step& step);
/// What a step sets more or less of. Nothing when it is no level or length.
std::optional<Axis> axisOf(const Step& step);
/// The step with this amount instead of its own. Nothing when it has none of that kind, or it would be the
/// same.
std::optional<Step> setTo(Step step, const Amount& amount);
/// Whether both set more, or both less, than the first step did.
bool agree(const Step& step, const Step& one, const std::optional<Step>& other);
/// The step that goes on from this one, by the amount or by a usual one. `before` sets everything as it was
/// before this one.
std::optional<Step> moved(Step step, const Way& way, const std::optional<Amount>& amount,
                          const QList<Step>& before);
