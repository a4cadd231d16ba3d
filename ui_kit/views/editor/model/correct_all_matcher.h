#pragma once

#include <QStringList>
#include <vector>

#include "ui_kit/views/editor/model/shown_transcript.h"

/// Finds every place where the same words follow each other, whatever their case and the marks around them.
/// It may run on a worker.
namespace CorrectAllMatcher {

/// What stays of some words where a text takes their place.
struct Frame {
  QString lead;   ///< The marks before the first word
  QString trail;  ///< and behind the last.
  bool beginsSentence = false;

  /// The text in it. Marks and capitals of its own take the place of the frame's.
  QString around(const QString& text) const;
  bool operator==(const Frame&) const = default;
};
Frame frameOf(const ShownTranscript& transcript, WordRange words);

struct Match {
  UnitRange words;
  QList<UnitId> units;  ///< What stood there. Another edit may have changed it since.
  Frame frame;

  bool operator==(const Match&) const = default;
};

struct Scan {
  std::vector<Match> matches;
  int skippedInterrupted = 0;  ///< A pause, or what is to be deleted, stands between the words.
  int skippedLocked = 0;
  int skippedMusic = 0;

  int occurrences() const { return int(matches.size()) + skippedInterrupted + skippedLocked + skippedMusic; }
  bool operator==(const Scan&) const = default;
};

struct Replacement {
  Match match;
  QString text;
};

struct Affixes {
  QString lead;
  QString core;
  QString trail;
  bool operator==(const Affixes&) const = default;
};

Affixes splitAffixes(const QString& word);
/// The words of a text, in lower case and without the marks around them.
QStringList targetCores(const QString& text);
Scan scan(const QStringList& cores, const ShownTranscript& transcript);
/// What to put in place of each match, the last one first.
std::vector<Replacement> replacements(const Scan& scan, const QString& text);

}  // namespace CorrectAllMatcher
