#pragma once

#include "ui_kit/views/editor/transcript/editing/transcript_notices.h"
#include "ui_kit/views/editor/transcript/transcript_content.h"

/// Puts typed words in place of others: once, or wherever the same words stand.
class TextCorrections : public CubitBase {
  Q_OBJECT

 public:
  TextCorrections(TranscriptViewerDelegate& delegate, std::shared_ptr<TranscriptContent> content,
                  TranscriptNotices notices)
      : delegate_(delegate), content_(std::move(content)), notices_(std::move(notices)) {}

  Task<EditResult> correct(WordRange words, QString text, bool regenerateAudio);
  /// Goes on after a place that couldn't be corrected, and says in the end how many there were.
  Task<EditResult> correctAll(QString from, QString to, bool regenerateAudio);
  /// How many places correctAll() would find, those that it must leave included.
  Task<int> occurrences(QString text);

  /// The words that are being spoken anew, or wait for that. stateChanged() tells when they are others.
  std::vector<WordRange> processing() const;

 private:
  Task<CorrectAllMatcher::Scan> scan(QString text) const;
  /// Where a match stands now. Nothing when something else stands there.
  std::optional<UnitRange> find(const CorrectAllMatcher::Match& match) const;

  TranscriptViewerDelegate& delegate_;
  std::shared_ptr<TranscriptContent> content_;
  TranscriptNotices notices_;
  QList<std::pair<UnitId, UnitId>> processing_;  // The first and the last one of each place.
};
