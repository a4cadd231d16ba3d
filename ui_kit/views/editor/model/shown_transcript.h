#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "ui_kit/views/editor/model/transcript_changes.h"
#include "ui_kit/views/editor/model/transcript_segment.h"

/// The words as the transcript shows them: those of a snapshot, and what the view of changes or a running
/// drag adds. An immutable value; a copy is a pointer, and any thread may read it.
class ShownTranscript {
 public:
  ShownTranscript();
  explicit ShownTranscript(TranscriptSnapshot snapshot);
  /// This transcript, marked with the changes that were found for it.
  ShownTranscript withChanges(std::shared_ptr<const TranscriptChanges> changes) const;
  /// This transcript as if a pending deletion held just these words.
  ShownTranscript withDeletion(GroupId group, UnitRange words) const;

  const TranscriptSnapshot& snapshot() const;

  // Words, by their place among those that are shown

  int wordCount() const;
  TranscriptWord word(int index) const;
  /// Calls use(word, index) for some words in their order; faster than one by one.
  template <class Use>
  void forEach(WordRange words, Use use) const;

  std::optional<int> wordOfState(qint64 stateIndex) const;
  std::optional<int> wordOfUnit(UnitId unit) const;
  /// Where some words of an older version stand now. Nothing when an edit has changed one of them, or put
  /// others between them.
  std::optional<WordRange> find(WordRange words, const ShownTranscript& older) const;
  /// From the first to the last of some words that stand in the edit. Nothing when none does.
  std::optional<UnitRange> statesOf(WordRange words) const;
  /// The runs of words that belong to an edit.
  std::vector<WordRange> wordsOf(EditId edit) const;
  /// Whether a pending edit only gives pauses their length, be they old or new.
  bool setsOnlyPauses(GroupId group) const;

  const std::vector<TranscriptSegment>& segments() const;
  int segmentOf(int word) const;
  /// These are no words, but a sound from a file.
  bool isImport(WordRange words) const;

  /// The words from `start` to `oldEnd` of an older version have given way to those up to `newEnd` here.
  struct Difference {
    int start = 0;
    int oldEnd = 0;
    int newEnd = 0;

    bool isEmpty() const { return oldEnd == start && newEnd == start; }
    /// Where words stand afterwards. Nothing when some of them are others now.
    std::optional<WordRange> moved(WordRange words) const {
      const int by = newEnd - oldEnd;
      if (words.end <= start) return words;
      return words.start >= oldEnd ? std::optional(WordRange{words.start + by, words.end + by})
                                   : std::nullopt;
    }
    bool operator==(const Difference&) const = default;
  };
  Difference differenceFrom(const ShownTranscript& older) const;
  /// Several in their order, with words between them that have stayed. Each counts words as they stand once
  /// those before it have happened.
  using Differences = std::vector<Difference>;
  Differences differencesFrom(const ShownTranscript& older) const;

 private:
  struct Groups;
  struct Content;
  struct Deletion {
    GroupId group;
    UnitRange words;
    bool operator==(const Deletion&) const = default;
  };

  explicit ShownTranscript(std::shared_ptr<const Content> content) : content_(std::move(content)) {}
  static std::shared_ptr<const Content> make(TranscriptSnapshot snapshot,
                                             std::shared_ptr<const TranscriptChanges> changes,
                                             std::shared_ptr<Groups> groups);
  /// Words that are shown before a unit's place, those that the view of changes puts there not counted.
  int wordsBefore(qint64 stateIndex) const;
  TranscriptWord describe(const TranscriptUnit& unit) const;
  /// Words from some place on that come from one source: the removed ones, or units from a state index.
  struct Stretch {
    const TranscriptWord* removed = nullptr;
    qint64 state = 0;
    int count = 0;
  };
  Stretch stretchAt(int index) const;

  std::shared_ptr<const Content> content_;
};

template <class Use>
void ShownTranscript::forEach(WordRange words, Use use) const {
  int index = std::max(0, words.start);
  const int end = std::min(words.end, wordCount());
  while (index < end) {
    const Stretch stretch = stretchAt(index);
    const int count = std::min(stretch.count, end - index);
    if (stretch.removed) {
      for (int i = 0; i < count; ++i) use(stretch.removed[i], index++);
    } else {
      for (const TranscriptUnit& unit :
           snapshot().units({quint32(stretch.state), quint32(stretch.state + count)}))
        use(describe(unit), index++);
    }
  }
}
