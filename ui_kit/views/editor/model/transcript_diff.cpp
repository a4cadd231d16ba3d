/*
 * Compares two transcripts and turns the differences into removed and added runs, with targets
 * that tell what taking them back restores and where. Text flattens a transcript into the words to
 * compare, Aligner matches two such lists, and Changes walks the current words once to build the
 * result. An alignment counts by index in the Text lists while the result holds state indices and
 * unit ids, so the code between them has to convert. originalUnitsForSelection() uses the same
 * alignment, but with pauses and imported segments included.
 */
#include "ui_kit/views/editor/model/transcript_diff.h"

#include <algorithm>
#include <map>
#include <unordered_map>
#include <unordered_set>

namespace TranscriptDiff {

namespace {

// Limits the cells of the table in alignGap(), which costs time and memory by the product of both
// lengths. A gap of 1,024 by 1,024 words just fits, one of 1,100 by 1,000 doesn't.
constexpr qint64 kLargestTable = 1 << 20;

/// The words that are compared, with their places among all words.
struct Text {
  enum class Holds { Speech, Everything };

  Text(const ShownTranscript& transcript, Holds holds) {
    words.reserve(transcript.wordCount());
    for (const TranscriptSegment& segment : transcript.segments()) {
      if (segment.isImported && holds == Holds::Speech) continue;
      transcript.forEach(segment.words, [&](const TranscriptWord& word, int index) {
        if (word.isSilence && holds == Holds::Speech) return;
        words.push_back(word);
        places.push_back(index);
      });
    }
  }

  int size() const { return int(words.size()); }

  std::vector<TranscriptWord> words;
  // Runs parallel to `words`. Where a pause at index 2 is left out, the places go 0, 1, 3.
  std::vector<int> places;
};

/// Which words correspond. Everything counts by place in the two texts.
struct Alignment {
  std::vector<int> matches;                  // of each current word: the original one, or -1
  // The key is the number of current words for what was removed behind the last one.
  std::map<int, std::vector<int>> removals;  // shown before a current word: original ones without counterpart

  bool isAdded(int current) const { return matches[current] < 0; }
};

// Works from cheap to costly: equal words at both ends, then units that occur once on both sides,
// then a table of common words for the gaps that remain. It keeps references, so both texts must
// outlive it.
class Aligner {
 public:
  Aligner(const Text& original, const Text& current) : original_(original), current_(current) {
    // A current word counts as added until some step finds its counterpart.
    result_.matches.assign(current.size(), -1);
  }

  Alignment align() {
    const int shorter = std::min(original_.size(), current_.size());
    const auto agree = [&](int original, int current) {
      const TranscriptWord& a = original_.words[original];
      const TranscriptWord& b = current_.words[current];
      return a.unitId == b.unitId && a.text == b.text;
    };
    int start = 0;
    for (; start < shorter && agree(start, start); ++start) result_.matches[start] = start;
    int end = 0;
    // The bound keeps the two ends from claiming a word twice: with 5 and 3 words, of which 2
    // match in front, at most 1 more may match behind.
    for (; end < shorter - start && agree(original_.size() - 1 - end, current_.size() - 1 - end); ++end)
      result_.matches[current_.size() - 1 - end] = original_.size() - 1 - end;
    alignRange({start, original_.size() - end}, {start, current_.size() - end});
    // Moves the result out, so an Aligner can be used once.
    return std::move(result_);
  }

 private:
  struct Range {
    int start;
    int end;
    int length() const { return end - start; }
  };
  struct Anchor {
    int original;
    int current;
  };

  // Anchors ascend in both texts, so each one closes the gap before it and the ranges then go on
  // behind it. The last gap reaches to the ends of the ranges.
  void alignRange(Range original, Range current) {
    for (const Anchor& anchor : anchors(original, current)) {
      alignGap({original.start, anchor.original}, {current.start, anchor.current});
      result_.matches[anchor.current] = anchor.original;
      original.start = anchor.original + 1;
      current.start = anchor.current + 1;
    }
    alignGap(original, current);
  }

  // A unit that occurs more than once in the range gets -1, since it can't tell which of its
  // places is meant.
  static std::unordered_map<UnitId, int> uniqueUnits(const Text& text, Range range) {
    std::unordered_map<UnitId, int> places;
    for (int i = range.start; i < range.end; ++i) {
      const auto [known, isNew] = places.emplace(text.words[i].unitId, i);
      if (!isNew) known->second = -1;
    }
    return places;
  }

  /// The longest row of units that stand in the same order in both texts.
  std::vector<Anchor> anchors(Range original, Range current) const {
    const auto before = uniqueUnits(original_, original);
    const auto now = uniqueUnits(current_, current);
    std::vector<Anchor> pairs;
    for (int i = current.start; i < current.end; ++i) {
      const auto there = before.find(current_.words[i].unitId);
      // `now` was filled from this same range, so at() finds the unit.
      if (there != before.end() && there->second >= 0 && now.at(there->first) >= 0)
        pairs.push_back({there->second, i});
    }
    // Finds the longest ascending row. Original places 0, 3, 1, 2 in current order give the row 0,
    // 1, 2: the 1 displaces the 3 as the better end of a row of two, and the 2 then extends it.
    // The unit at 3 has moved and becomes no anchor.
    std::vector<int> tails;  // of each length: the row that ends earliest in the original
    std::vector<int> previous(pairs.size(), -1);
    for (int i = 0; i < int(pairs.size()); ++i) {
      const auto at = std::lower_bound(tails.begin(), tails.end(), pairs[i].original,
                                       [&](int tail, int place) { return pairs[tail].original < place; });
      if (at != tails.begin()) previous[i] = *(at - 1);
      if (at == tails.end()) {
        tails.push_back(i);
      } else {
        *at = i;
      }
    }
    std::vector<Anchor> row;
    // The links lead from the last anchor back to the first, hence the reversal.
    for (int i = tails.empty() ? -1 : tails.back(); i >= 0; i = previous[i]) row.push_back(pairs[i]);
    std::reverse(row.begin(), row.end());
    return row;
  }

  // Called with ascending original places, so each list is sorted. placesOf() needs that when it
  // walks a list backwards.
  void remove(int original, int before) { result_.removals[before].push_back(original); }

  void alignGap(Range original, Range current) {
    const int m = original.length();
    const int n = current.length();
    // With one side empty or the table too large, nothing is matched: the original words are
    // removed before the gap's first word and the current ones stay added.
    if (m < 1 || n < 1 || qint64(m) * n > kLargestTable) {
      for (int i = original.start; i < original.end; ++i) remove(i, current.start);
      return;
    }
    const auto isSame = [&](int i, int j) {
      return original_.words[original.start + i].text == current_.words[current.start + j].text;
    };
    // Cell (i, j) holds how many words the texts from i and from j on can have in common. The
    // additional row and column stay 0 as the base, which is why filling runs from the back.
    std::vector<int> lengths((m + 1) * (n + 1), 0);
    const auto at = [&](int i, int j) -> int& { return lengths[i * (n + 1) + j]; };
    for (int i = m - 1; i >= 0; --i)
      for (int j = n - 1; j >= 0; --j)
        at(i, j) = isSame(i, j) ? at(i + 1, j + 1) + 1 : std::max(at(i + 1, j), at(i, j + 1));
    int i = 0;
    int j = 0;
    while (i < m && j < n) {
      if (isSame(i, j)) {
        result_.matches[current.start + j++] = original.start + i++;
      } else if (at(i + 1, j) < at(i, j + 1)) {
        ++j;
      } else {
        // A tie also ends here, so a removal comes before the new word. For "a b" against "a c", b
        // is removed before place 1, where c stands, and take() sees both as one replacement.
        remove(original.start + i++, current.start + j);
      }
    }
    for (; i < m; ++i) remove(original.start + i, current.end);
  }

  const Text& original_;
  const Text& current_;
  Alignment result_;
};

/// Turns an alignment into changes that can be shown and taken back.
class Changes {
 public:
  Changes(const ShownTranscript& current, const ShownTranscript& original)
      : currentTranscript_(current),
        originalTranscript_(original),
        current_(current, Text::Holds::Speech),
        original_(original, Text::Holds::Speech),
        alignment_(Aligner(original_, current_).align()) {
    // Covers pauses and imported sounds too, though the texts leave them out: placesOf() looks for
    // them to find where words belong.
    current.forEach({0, current.wordCount()},
                    [&](const TranscriptWord& word, int) { states_[word.unitId] = word.stateIndex; });
    original.forEach({0, original.wordCount()}, [&](const TranscriptWord& word, int) {
      beganParagraph_[word.unitId] = word.paragraphStart;
    });
  }

  TranscriptChanges take() {
    // Goes one past the last word to reach what was removed at the end.
    for (int i = 0; i <= current_.size(); ++i) {
      std::optional<ChangeId> replaced;
      const int runEnd = addedRunEnd(i);
      const auto removal = alignment_.removals.find(i);
      if (removal != alignment_.removals.end()) replaced = showRemoved(removal->second, i, runEnd);
      if (runEnd > i) {
        markAdded(i, runEnd, replaced);
        // Removals inside a run of new words stand on their own.
        for (int inside = i + 1; inside < runEnd; ++inside)
          if (const auto more = alignment_.removals.find(inside); more != alignment_.removals.end())
            showRemoved(more->second, inside, inside);
        // The loop's own step then lands on runEnd, where removals behind the run are still to be
        // shown.
        i = runEnd - 1;
      }
    }
    return std::move(changes_);
  }

 private:
  bool isPending(int word) const {
    return current_.words[word].isPendingInsert || current_.words[word].isPendingDelete;
  }
  /// The end of the new words that begin here, pending ones not counted.
  int addedRunEnd(int word) const {
    while (word < current_.size() && alignment_.isAdded(word) && !isPending(word)) ++word;
    return word;
  }
  // Past the last compared word this is the count of all current words, which lies behind closing
  // pauses as well.
  qint64 stateOf(int word) const {
    return word < current_.size() ? current_.words[word].stateIndex : currentTranscript_.wordCount();
  }
  /// The first state behind the word that stayed before this one.
  qint64 stateBehind(int before) const { return before > 0 ? current_.words[before - 1].stateIndex + 1 : 0; }
  /// Whether a unit is still where words were removed. Who moves a passage takes its pauses along.
  bool standsBetween(UnitId unit, int before, int end) const {
    const auto state = states_.find(unit);
    return state != states_.end() && state->second >= stateBehind(before) && state->second < stateOf(end);
  }
  ChangeId newId(UnitId first, bool isAddition) {
    // The lowest bit keeps a removal and an addition that begin with the same unit apart: unit 5
    // gives 10 and 11.
    quint64 id = first.value << 1 | quint64(isAddition);
    while (!ids_.insert(id).second) id += quint64(1) << 40;  // A unit that stands in the edit twice.
    return {id};
  }

  /// The state indices before which removed words go back, each as far ahead as the pauses and imported
  /// sounds behind it tell. `end` is the word behind them all, or behind what took their place.
  std::vector<qint64> placesOf(const std::vector<int>& removed, int before, int end) const {
    // Walks backwards and can only lower `place`, so the answer ascends. Take "a b 0.5s c d" with
    // b and c gone: the current states are a 0, the pause 1 and d 2. Behind c no unit stands in
    // the gap, so it goes before 2; behind b comes the pause, so it goes before 1. Restoring both
    // puts the pause between them again.
    std::vector<qint64> found(removed.size());
    qint64 place = stateOf(end);
    int next = originalTranscript_.wordCount();
    for (size_t i = removed.size(); i-- > 0;) {
      for (int behind = original_.places[removed[i]] + 1; behind < next; ++behind) {
        const UnitId unit = originalTranscript_.word(behind).unitId;
        if (!standsBetween(unit, before, end)) continue;
        place = std::min(place, states_.at(unit));
        break;
      }
      next = original_.places[removed[i]];
      found[i] = place;
    }
    return found;
  }

  /// Whether a paragraph can begin among removed words: they don't stand in the middle of another one.
  bool isApart(const QString& speaker, const std::optional<TranscriptWord>& behind) const {
    // Removed words may begin a paragraph at the end of the transcript, before another paragraph
    // or before another speaker's words.
    if (!behind || behind->paragraphStart) return true;
    const ShownTranscript& now = currentTranscript_;
    return now.segments()[now.segmentOf(int(behind->stateIndex))].speakerId != speaker;
  }
  /// Whether a unit begins a paragraph only since others are gone.
  bool isHeir(const std::optional<TranscriptWord>& unit) const {
    // A unit that the original doesn't know is no heir.
    const auto began = unit ? beganParagraph_.find(unit->unitId) : beganParagraph_.end();
    return began != beganParagraph_.end() && !began->second && unit->paragraphStart;
  }

  /// Shows removed words before a current word. The new words up to `replacedEnd` took the place of the last
  /// speaker's; the answer is the change that they share.
  std::optional<ChangeId> showRemoved(const std::vector<int>& removed, int before, int replacedEnd) {
    std::optional<ChangeId> last;
    std::vector<qint64> places = placesOf(removed, before, replacedEnd);
    const bool isReplaced = replacedEnd > before;
    // A replaced phrase goes back at one place, so its runs are split by speaker alone.
    if (isReplaced) std::ranges::fill(places, places.back());
    for (size_t i = 0; i < removed.size();) {
      const QString speaker = speakerOf(removed[i]);
      const qint64 place = places[i];
      // Replaced words are shown ahead of the new ones, while `place` tells where they go back.
      const qint64 shownAt = isReplaced ? stateOf(before) : place;
      const auto behind = shownAt < currentTranscript_.wordCount()
                              ? std::optional(currentTranscript_.word(int(shownAt)))
                              : std::nullopt;
      TranscriptChanges::Removed run = {shownAt, speaker, {}};
      const ChangeId id = newId(original_.words[removed[i]].unitId, false);
      const bool mayBeginParagraph = isApart(speaker, behind);
      TranscriptRestoreTarget target = {{}, place, {}};
      // The first word always meets these conditions, so the outer loop moves on with each run.
      for (; i < removed.size() && places[i] == place && speakerOf(removed[i]) == speaker; ++i) {
        TranscriptWord word = original_.words[removed[i]];
        target.unitIds << word.unitId;
        word.paragraphStart &= mayBeginParagraph;
        run.handsParagraphOn |= word.paragraphStart && isHeir(behind);
        // Removed words have no state in the current transcript. They are drawn like pending
        // deletions and take no time: both ends lie at the start of the unit behind, or at the end
        // of all.
        word.stateIndex = -1;
        word.edit = id;
        word.isPendingDelete = true;
        word.isPendingInsert = word.isProcessing = false;
        word.start = word.end = behind ? behind->start : endOfAll();
        run.words.push_back(std::move(word));
      }
      last = id;
      // Holds for the last run alone. Earlier runs, of other speakers or places, keep a target
      // that just puts their own words back.
      if (i == removed.size() && isReplaced) target = replacement(removed, before, replacedEnd, target);
      changes_.targets[id] = std::move(target);
      changes_.removed.push_back(std::move(run));
    }
    return last;
  }

  /// Puts back the phrase that new words took the place of, as a whole.
  TranscriptRestoreTarget replacement(const std::vector<int>& removed, int start, int end,
                                      TranscriptRestoreTarget target) const {
    // A synthesised take may also hold words that sound anew but read the same.
    const auto take = current_.words[start].variantGroupId;
    // Suppose "see red cars" was spoken anew as "see blue cars" in one take. By text, "see" and
    // "cars" match and just "blue" is new, but the take is widened to all three words, and
    // restoring brings back all three original units. Otherwise parts of the take would remain
    // around the old word.
    const auto isOfTake = [&](int word) { return take && current_.words[word].variantGroupId == take; };
    bool isOneTake = true;
    for (int i = start; i < end; ++i) isOneTake &= isOfTake(i);
    while (isOneTake && start > 0 && isOfTake(start - 1)) --start;
    while (isOneTake && end < current_.size() && isOfTake(end)) ++end;

    int first = removed.front();
    int last = removed.back();
    // Words that the widening took in have counterparts, which stretch the original range to the
    // same extent.
    for (int i = start; i < end; ++i) {
      if (alignment_.isAdded(i)) continue;
      first = std::min(first, alignment_.matches[i]);
      last = std::max(last, alignment_.matches[i]);
    }
    target.unitIds.clear();
    for (int i = first; i <= last; ++i) target.unitIds << original_.words[i].unitId;
    // Runs from the first to the last new word by state, so pauses between them are replaced too.
    target.replaceRange = UnitRange::through(stateOf(start), current_.words[end - 1].stateIndex);
    return target;
  }

  void markAdded(int start, int end, std::optional<ChangeId> replaced) {
    // Sharing the removal's id makes both sides of a replacement one change with one target. A
    // plain addition gets a target without units: taking it back just removes its range.
    const ChangeId id = replaced ? *replaced : newId(current_.words[start].unitId, true);
    if (!replaced)
      changes_.targets[id] = {
          {}, stateOf(start), UnitRange::through(stateOf(start), current_.words[end - 1].stateIndex)};
    for (int i = start; i < end; ++i) {
      const qint64 state = stateOf(i);
      auto& added = changes_.added;
      // Joins neighbouring states. A pause isn't among the compared words and splits the mark:
      // states 4, 5 and 7 become two ranges under one id.
      if (!added.empty() && added.back().change == id && added.back().words.end == state) {
        ++added.back().words.end;
      } else {
        added.push_back({UnitRange::at(state), id});
      }
    }
  }

  QString speakerOf(int original) const {
    return originalTranscript_.segments()[originalTranscript_.segmentOf(original_.places[original])]
        .speakerId;
  }
  Milliseconds endOfAll() const {
    return currentTranscript_.segments().empty() ? Milliseconds(0) : currentTranscript_.segments().back().end;
  }

  const ShownTranscript& currentTranscript_;
  const ShownTranscript& originalTranscript_;
  Text current_;
  Text original_;
  // Must stay declared behind both texts: members are initialised in this order, and its
  // initialiser reads them.
  Alignment alignment_;
  std::unordered_map<UnitId, qint64> states_;
  std::unordered_map<UnitId, bool> beganParagraph_;  ///< In the original.
  std::unordered_set<quint64> ids_;
  TranscriptChanges changes_;
};

}  // namespace

TranscriptChanges build(const ShownTranscript& current, const ShownTranscript& original) {
  // Without an original there is nothing to compare with; otherwise all words would show as added.
  if (original.wordCount() == 0) return {};
  return Changes(current, original).take();
}

std::optional<QList<UnitId>> originalUnitsForSelection(const ShownTranscript& current,
                                                       const ShownTranscript& original, UnitRange words) {
  if (original.wordCount() == 0) return {};
  // With everything held, an index in the text is also the word's index in the transcript. The
  // selection and the final forEach() depend on that.
  const Text now(current, Text::Holds::Everything);
  const Text before(original, Text::Holds::Everything);
  const Alignment alignment = Aligner(before, now).align();
  // Cuts the selection to the transcript's end; one that ends before it begins becomes empty and
  // gives nothing.
  const int first = int(std::min<qint64>(words.first, now.size()));
  const int end = int(std::clamp<qint64>(words.end, first, now.size()));
  if (first == end) return {};

  int lowest = before.size();
  int highest = -1;
  const auto include = [&](int place) {
    lowest = std::min(lowest, place);
    highest = std::max(highest, place);
  };
  for (int i = first; i < end; ++i) {
    if (!alignment.isAdded(i)) {
      include(alignment.matches[i]);
      continue;
    }
    // The run is followed beyond the selection, to tell whether the selection holds all of it.
    int runStart = i;
    int runEnd = i + 1;
    while (runStart > 0 && alignment.isAdded(runStart - 1)) --runStart;
    while (runEnd < now.size() && alignment.isAdded(runEnd)) ++runEnd;
    const bool isWhole = runStart >= first && runEnd <= end;
    // Includes removals at runEnd, which stand directly behind the run. If there are any, a
    // selection of part of the run has no clear counterpart and the answer is nothing.
    for (auto removal = alignment.removals.lower_bound(runStart);
         removal != alignment.removals.end() && removal->first <= runEnd; ++removal) {
      if (!isWhole) return {};
      for (const int place : removal->second) include(place);
    }
    i = std::min(runEnd, end) - 1;
  }
  QList<UnitId> units;
  // Takes the whole stretch between the outermost places, including original words in between that
  // no selected word matches.
  original.forEach({lowest, highest + 1}, [&](const TranscriptWord& word, int) { units << word.unitId; });
  return units;
}

}  // namespace TranscriptDiff
