#pragma once

#include "backend/assistant/language/grammar/grammar.h"

/// What a request wants left as it is: "but leave Ann's", "the words must all stay", "don't touch the music".
struct Limit {
  std::vector<int> things = {};  ///< "the pauses", by their meanings
  QStringList texts = {};        ///< Words that are said: "uh", "you know"
  QStringList speakers = {};
  QString format = {};                    ///< "not as mp3"
  int occurrence = 0;                     ///< "the second one"
  bool isOfWords = false;                 ///< whatever is said
  bool isOfSound = false;                 ///< "the audio": how it is said, too
  bool isOfSentence = false;              ///< in which some words go
  bool isOfWhole = false;                 ///< this version
  bool isOfRest = false;                  ///< what the request doesn't speak of
  bool isOfSame = false;                  ///< "it": what is edited
  bool isOfRemoval = false;               ///< "don't delete Bob": he may be made quieter.
  bool isOfDegree = false;                ///< "not completely"
  bool isOfEveryone = false;              ///< The speakers are spared by an edit of all of them.
  bool isOfMiddle = false;                ///< all but the ends
  bool isOfPlayer = false;                ///< "don't play it yet"
  bool isOfFile = false;                  ///< "don't export it yet"
  bool isOfLevel = false;                 ///< "don't turn it down": it may be put on its own layer.
  bool isOfShort = false;                 ///< "the short ones": no long pause
  std::optional<double> highest = {};     ///< "not over 0 dB"
  std::optional<double> mostChange = {};  ///< "not more than 2 dB"
  int edge = 0;                           ///< "the end is fine": 1, "the start": -1
  bool isOfBothEdges = false;

  /// Whether these edits leave it alone. Those that can do the same without it are narrowed.
  bool permits(QList<Step>& steps) const;

 private:
  bool caps(QList<Step>& steps) const;
  bool touches(const Step& step) const;
  bool touchesEdge(const Step& step) const;
  /// What is left of an edit that may not touch it
  QList<Step> without(const Step& step) const;
  bool isOfSpeaker(const QString& name) const;
};

/// Nothing, where these words ask for something, or restrict it in a way that nobody here can keep.
std::optional<Limit> limitIn(const Grammar& grammar, int begin, int end);
/// "Make Bob louder | without Ann changing": who stays as he is, where such words begin.
std::optional<Grammar::Person> unchangedAt(const Grammar& grammar, int at);
