#pragma once

#include <QString>
#include <vector>

#include "ui_kit/views/editor/model/search_hit.h"
#include "ui_kit/views/editor/model/shown_transcript.h"

/// Finds text in a transcript, as all searches do. Pauses are passed over, also between the words of one hit.
class TranscriptSearch {
 public:
  TranscriptSearch() = default;
  explicit TranscriptSearch(const ShownTranscript& transcript);

  /// All hits in their order; they may overlap. None for a query of blanks.
  std::vector<SearchHit> find(const QString& query) const;

 private:
  struct Start {
    int offset;
    int word;
  };

  QString text_;
  std::vector<Start> starts_;
};
