#include "engine/edit/seam.h"

#include <algorithm>
#include <unordered_set>

#include "engine/edit/unit_search.h"

namespace engine {

namespace {

enum class Side { Begin, End };

/// Whether a pause is only what a cut left of a word, or of another pause.
bool isRestOf(const Unit& pause, const Unit& whole) {
  const uint64_t end = uint64_t(pause.start) + pause.sourceFrames();
  return pause.is(kSilence) && pause.source != 0 &&
         std::ranges::any_of(whole.sounds(), [&](const Unit& sound) {
           return sound.source == pause.source && sound.pace() == pause.pace() &&
                  sound.start <= pause.start && end <= uint64_t(sound.start) + sound.sourceFrames();
         });
}
bool isRestOf(const Unit& pause, const std::vector<Unit>& words) {
  return std::ranges::any_of(words, [&](const Unit& word) { return isRestOf(pause, word); });
}

bool isOneRecording(const Unit& unit) {
  return unit.source != 0 && unit.isOneStretch() && unit.recordedFrames() == unit.frames;
}

/// With a pause as long as it was before a cut went through it.
EditList withWhole(const Unit& was, const EditList& list, uint32_t index) {
  Unit pause = list[index];
  pause.start = was.start;
  pause.frames = was.frames;
  pause.text = was.text;
  return list.splice(index, index + 1, EditList::of({&pause, 1}));
}

EditList withSideOf(const Unit& was, Side side, const EditList& list, uint32_t index) {
  Unit unit = list[index];
  if (unit.id == was.id && was.lacksMiddle() && unit.text < was.text && isRestOf(unit, was))
    return withWhole(was, list, index);
  if (unit.id != was.id || unit.source != was.source || unit.pace() != was.pace() || !isOneRecording(unit) ||
      !isOneRecording(was))
    return list;
  const int64_t lostAhead = int64_t(unit.start) - was.start;
  const int64_t lost = side == Side::Begin ? lostAhead : int64_t(was.frames) - unit.frames - lostAhead;
  if (lost <= 0) return list;
  if (side == Side::Begin) unit.start = was.start;
  unit.frames += uint32_t(lost);
  if (unit.is(kSilence)) unit.text = unit.frames;
  return list.splice(index, index + 1, EditList::of({&unit, 1}));
}

/// Whether an edit has all these words, in their order.
bool holds(const EditList& edit, std::span<const uint64_t> words) {
  const auto first = edit.indexOf(words.front()), last = edit.indexOf(words.back());
  if (!first || !last) return false;
  size_t found = 0;
  edit.forEach(*first, *last + 1, [&](const Unit& unit, uint32_t, uint64_t) {
    found += found < words.size() && unit.id == words[found] ? 1 : 0;
  });
  return found == words.size();
}

/// Whether the words around a place stood around those that come back there, too.
bool stoodThere(const Seam& seam, const EditList& edit) {
  const auto first = edit.indexOf(seam.unitIds.front()), last = edit.indexOf(seam.unitIds.back());
  uint32_t ahead = seam.at, behind = seam.at;
  while (ahead > 0 && seam.list[ahead - 1].is(kSilence)) --ahead;
  while (behind < seam.list.size() && seam.list[behind].is(kSilence)) ++behind;
  const auto before = ahead > 0 ? edit.indexOf(seam.list[ahead - 1].id) : std::nullopt;
  const auto after = behind < seam.list.size() ? edit.indexOf(seam.list[behind].id) : std::nullopt;
  return (!first || !before || *before < *first) && (!last || !after || *last < *after);
}

/// The steps of healed(). In their examples words are letters and pauses dots; a cut has left "b'" and "b\""
/// of the beginning and the end of b.
class Healing {
 public:
  /// `before`: where all the words stood.
  Healing(Seam& seam, const EditList& before, const EditList& recording, std::vector<Unit> words,
          bool isMoved)
      : seam_(seam),
        before_(before),
        recording_(recording),
        words_(std::move(words)),
        isMoved_(isMoved),
        first_(*before.indexOf(seam.unitIds.front())),
        end_(*before.indexOf(seam.unitIds.back()) + 1) {
    for (const Unit& word : words_) wordIds_.insert(word.id);
  }

  void run() {
    findPauses();
    mendPauses();
    dropRests();
    findOthers();
    passRestsOfOthers();
    findLostPauses();
    takeLostPauses();
  }

 private:
  /// Only what stands in the pauses around the place can be left of a cut.
  void findPauses() {
    low_ = high_ = seam_.at;
    while (low_ > 0 && list()[low_ - 1].is(kSilence)) --low_;
    while (high_ < list().size() && list()[high_].is(kSilence)) ++high_;
  }

  /// Those that stood beside the words are whole again: "a .' c" and b of "a . b c" are "a . b c".
  void mendPauses() {
    uint32_t first = first_, end = end_;
    while (first > 0 && before_[first - 1].is(kSilence)) --first;
    while (end < before_.size() && before_[end].is(kSilence)) ++end;
    before_.forEach(first, end, [this](const Unit& unit, uint32_t, uint64_t) {
      if (unit.is(kSilence)) pauses_.push_back(unit);
      if (wordIds_.contains(unit.id)) groups_.insert(unit.group);
    });
    for (uint32_t i = high_; i-- > low_;) {
      const Unit unit = list()[i];
      const auto whole = std::ranges::find_if(
          pauses_, [&](const Unit& pause) { return unit.text < pause.text && isRestOf(unit, pause); });
      if (whole == pauses_.end()) continue;
      if (unit.id == whole->id) {
        seam_.list = withWhole(*whole, list(), i);
      } else if (!before_.indexOf(unit.id)) {
        seam_.list = list().erase(i, i + 1);
        --high_;
        if (i < seam_.at) --seam_.at;
      }
    }
  }

  /// What the cut left of words that come back goes: "a b' c" and b are "a b c".
  void dropRests() {
    for (uint32_t i = high_; i-- > low_;) {
      if (!isRestOf(list()[i], words_)) continue;
      seam_.list = list().erase(i, i + 1);
      seam_.at = i;  // Another one's may stand beside it.
    }
  }

  /// Words that went with these and come back by themselves keep their rests, each on its side: of "a b c d"
  /// a cut left "a b' c\" d", and c comes back alone.
  void findOthers() {
    if (!isNewPause(int64_t(seam_.at) - 1) && !isNewPause(seam_.at)) return;
    for (uint32_t i = first_; i > 0 && isLost(before_[i - 1]); --i)
      if (!before_[i - 1].is(kSilence)) earlier_.push_back(before_[i - 1]);
    for (uint32_t i = end_; i < before_.size() && isLost(before_[i]); ++i)
      if (!before_[i].is(kSilence)) later_.push_back(before_[i]);
  }

  /// In "a b' c" what comes back before b stands before b'.
  void passRestsOfOthers() {
    const auto standsBehind = [this](const Unit& pause) {
      const auto there = before_.indexOf(pause.id);
      return there ? *there >= end_ : isRestOf(pause, later_);
    };
    while (seam_.at > low_ && standsBehind(list()[seam_.at - 1])) --seam_.at;
  }

  /// The pauses between and beside the words that are gone. Who moves a passage takes its pauses along: of
  /// "a . b . c" only "b ." stands elsewhere.
  void findLostPauses() {
    for (const Unit& pause : pauses_)
      if (!isWholeAgain(pause)) lostPauses_.insert(pause.id);
    std::vector<uint32_t> run;
    bool isBesideMoved = false;
    const auto endRun = [&](bool isMoved) {
      if (!isBesideMoved && !isMoved)
        for (const uint32_t pause : run) lostPauses_.erase(pause);
      run.clear();
      isBesideMoved = isMoved;
    };
    list().forEach(0, list().size(), [&](const Unit& unit, uint32_t, uint64_t) {
      if (!unit.is(kSilence)) return endRun(isMoved_ && wordIds_.contains(unit.id));
      if (lostPauses_.contains(unit.id)) run.push_back(unit.id);
    });
    endRun(false);
  }

  /// They come back with the words: "a d" and b of "a . b . d" are "a . b . d". Where another pause has come
  /// since, it may be one of those beside them with another length: then these stay out.
  void takeLostPauses() {
    const bool isBesideEarlier = seam_.at > 0 && isRestOf(list()[seam_.at - 1], earlier_);
    const bool isBesideLater = seam_.at < list().size() && isRestOf(list()[seam_.at], later_);
    const bool hasNewPause =
        (!isBesideEarlier && isNewPause(int64_t(seam_.at) - 1)) || (!isBesideLater && isNewPause(seam_.at));
    if (!hasNewPause) {
      while (first_ > 0 && lostPauses_.contains(before_[first_ - 1].id)) --first_;
      while (end_ < before_.size() && lostPauses_.contains(before_[end_].id)) ++end_;
    }
    seam_.unitIds.clear();
    before_.forEach(first_, end_, [this](const Unit& unit, uint32_t, uint64_t) {
      if (wordIds_.contains(unit.id) || (lostPauses_.contains(unit.id) && !isOfOtherEdit(unit)))
        seam_.unitIds.push_back(unit.id);
    });
  }

  const EditList& list() const { return seam_.list; }
  bool isLost(const Unit& unit) const { return !list().indexOf(unit.id); }
  /// Whether a pause is what a cut left of something that has come back beside the place since.
  bool isWholeAgain(const Unit& pause) const {
    if (recording_.indexOf(pause.id)) return false;
    const auto isThere = [&](uint32_t i) { return isRestOf(pause, list()[i]); };
    for (uint32_t i = seam_.at; i > 0 && !before_.indexOf(list()[i - 1].id); --i)
      if (isThere(i - 1)) return true;
    for (uint32_t i = seam_.at; i < list().size() && !before_.indexOf(list()[i].id); ++i)
      if (isThere(i)) return true;
    return false;
  }
  /// Whether a pause stands there that came later.
  bool isNewPause(int64_t index) const {
    if (index < 0 || index >= list().size()) return false;
    const Unit& unit = list()[uint32_t(index)];
    return unit.is(kSilence) && !before_.indexOf(unit.id) && !recording_.indexOf(unit.id);
  }
  /// Whether another edit than that of the words was about to take a pause out, such as one that gives it
  /// another length.
  bool isOfOtherEdit(const Unit& pause) const {
    return pause.is(kPendingDelete) && !groups_.contains(pause.group);
  }

  Seam& seam_;
  const EditList &before_, &recording_;
  const std::vector<Unit> words_;  ///< that come back
  const bool isMoved_;             ///< some are heard elsewhere
  uint32_t first_, end_;           ///< what comes back, in `before_`
  uint32_t low_ = 0, high_ = 0;
  std::vector<Unit> pauses_;  ///< that stood between and beside the words
  std::vector<Unit> earlier_, later_;
  std::unordered_set<uint32_t> wordIds_, lostPauses_;
  std::unordered_set<uint32_t> groups_;  ///< in which the words were about to go
};

}  // namespace

Seam healed(Seam words, std::span<const EditList> edits) {
  if (words.unitIds.empty()) return words;
  // As they stood before the first of them went. Only the recording knows where those were that moved.
  UnitSearch search(words.unitIds);
  const EditList* before = &edits.back();
  for (const EditList& edit : edits)
    if (search.lookIn(edit)) before = &edit;
  words.isMoved = UnitSearch(words.unitIds).lookIn(words.list) || !stoodThere(words, *before);
  if (words.isMoved) before = &edits.back();
  if (!holds(*before, words.unitIds)) before = &edits.back();
  if (!holds(*before, words.unitIds)) return words;

  std::vector<Unit> units;
  for (const uint64_t id : words.unitIds) units.push_back(*search.find(id));
  Healing(words, *before, edits.back(), std::move(units), words.isMoved).run();
  return words;
}

std::optional<std::pair<Pauses, Pauses>> pausesAt(uint32_t at, const EditList& list,
                                                  std::span<const EditList> edits) {
  Pauses now = {list, at, at};
  while (now.first > 0 && list[now.first - 1].is(kSilence)) --now.first;
  while (now.end < list.size() && list[now.end].is(kSilence)) ++now.end;
  for (uint32_t i = now.first; i < now.end; ++i)
    if (list[i].source == 0 || list[i].group != 0)
      return std::nullopt;  // Somebody put it there, or is about to.
  const auto between = [&now](const EditList& edit) -> std::optional<Pauses> {
    Pauses there = {edit};
    if (now.first > 0) {
      const auto before = edit.indexOf(now.list[now.first - 1].id);
      if (!before) return std::nullopt;
      there.first = *before + 1;
    }
    for (there.end = there.first; there.end < edit.size() && edit[there.end].is(kSilence);) ++there.end;
    const bool isAtEnd = there.end == edit.size();
    const bool isSame =
        now.end == now.list.size() ? isAtEnd : !isAtEnd && edit[there.end].id == now.list[now.end].id;
    return isSame ? std::optional(there) : std::nullopt;
  };
  const EditList& recording = edits.back();
  const auto recorded = between(recording);
  // Whether they stood where they were recorded, and hadn't been moved there together.
  const auto isHome = [&](const Pauses& there) {
    for (uint32_t i = recorded->first; i < recorded->end; ++i) {
      const auto pause = there.list.indexOf(recording[i].id);
      if (pause && (*pause < there.first || *pause >= there.end)) return false;
    }
    bool isInOrder = true;
    uint32_t last = 0;
    there.list.forEach(there.first - std::min(there.first, 3u), there.end + 3,
                       [&](const Unit& unit, uint32_t, uint64_t) {
                         const uint32_t place = recording.indexOf(unit.id).value_or(last);
                         isInOrder &= place >= last;
                         last = place;
                       });
    return isInOrder;
  };
  for (const EditList& edit : edits) {
    const auto there = between(edit);
    if (there && (!recorded || isHome(*there))) return std::pair(now, *there);
  }
  return std::nullopt;
}

EditList withSidesBack(const Seam& seam, std::span<const EditList> edits, EditList list) {
  const auto end = uint32_t(seam.at + seam.unitIds.size());
  const EditList* before = nullptr;  // in which the last two stood beside each other
  uint32_t there = 0;                // and where the second did
  for (uint32_t i = std::max(seam.at, 1u); i <= end && i < list.size(); ++i) {
    const uint64_t first = list[i - 1].id, second = list[i].id;
    if (before == nullptr || there + 1 >= before->size() || (*before)[there + 1].id != second) {
      const auto stoodSo = [&](const EditList& edit) {
        there = edit.indexOf(first).value_or(edit.size());
        return there + 1 < edit.size() && edit[there + 1].id == second;
      };
      const auto found = std::ranges::find_if(edits, stoodSo);
      before = found == edits.end() ? nullptr : &*found;
      if (before == nullptr) continue;
    }
    list = withSideOf((*before)[there], Side::End, list, i - 1);
    list = withSideOf((*before)[++there], Side::Begin, list, i);
  }
  return list;
}

}  // namespace engine
