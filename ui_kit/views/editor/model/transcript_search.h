#pragma once

#include <QStringList>
#include <vector>

#include "ui_kit/views/editor/model/search_hit.h"
#include "ui_kit/views/editor/model/shown_transcript.h"

/// Finds text in a transcript, as all searches do. Pauses are passed over, also between the words of one hit,
/// and so are marks that the query doesn't have: "yes i do" finds "Yes, I do".
class TranscriptSearch {
 public:
  TranscriptSearch() = default;
  explicit TranscriptSearch(const ShownTranscript& transcript);

  /// All hits in their order; they may overlap. None for a query of blanks.
  std::vector<SearchHit> find(const QString& query) const;

 private:
  /// Where the last of the words ends, if they follow one another from `at` on. -1: they don't.
  qsizetype endOfMatch(const QStringList& words, qsizetype at) const;

  struct Start {
    int offset;
    int word;
  };

  QString text_;
  std::vector<Start> starts_;
};
