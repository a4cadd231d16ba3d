#pragma once

#include "backend/assistant/language/grammar/grammar.h"

/// How another text is wanted: only written, or heard, too. Whatever reads a request that replaces words,
/// this alone decides it.
struct Hearing {
  bool isAsked = false;    ///< "..., audio as well", "Ann has to say ...", "so that people hear it"
  bool isSpared = false;   ///< "... but leave the audio alone"
  bool isWritten = false;  ///< "... in the transcript"
  QString speaker = {};    ///< "... in Bob's voice"

  bool isHeard() const { return isAsked && !isSpared; }
  void add(const Hearing& other);
  /// " in Bob's voice", for a request that asks for the same
  QString inWords() const;
};

/// What some words of a request tell of it
Hearing hearingIn(const Grammar& grammar, int begin, int end);
/// Whether they tell nothing else: "and have Ann speak it", "not only in the text". `texts` are those that
/// were replaced.
bool tellsOnlyOfHearing(const Grammar& grammar, int begin, int end, const QStringList& texts);
/// "Take the ums out of the text, but leave them in the audio": one of both shall stay as it is.
bool partsTextFromSound(const Words& words);
inline constexpr char kCutIsHeard[] =
    "Words that are deleted in the text aren't heard any more either, so I changed nothing.";
/// Who shall say something: "make Bob say", "she has to say", but not "where Bob says". Empty for "him".
std::optional<QString> sayerAt(const Grammar& grammar, int verb);
