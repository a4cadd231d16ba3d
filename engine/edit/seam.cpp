#include "engine/edit/seam.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "engine/edit/unit_search.h"

namespace engine {

namespace {

/// The pauses between two words, or beside one at the edit's beginning or end.
struct Gap {
  uint32_t first = 0, end = 0;
};

Gap gapAt(const EditList& list, uint32_t at) {
  Gap gap = {at, at};
  while (gap.first > 0 && list[gap.first - 1].is(kSilence)) --gap.first;
  while (gap.end < list.size() && list[gap.end].is(kSilence)) ++gap.end;
  return gap;
}

/// Whether a pause is only what a cut left of a word.
bool isRestOf(const Unit& pause, const Unit& word) {
  const uint64_t end = uint64_t(pause.start) + pause.sourceFrames();
  return pause.is(kSilence) && pause.source != 0 &&
         std::ranges::any_of(word.sounds(), [&](const Unit& sound) {
           return sound.source == pause.source && sound.pace() == pause.pace() &&
                  sound.start <= pause.start && end <= uint64_t(sound.start) + sound.sourceFrames();
         });
}

/// Whether one is the other, perhaps with another length.
bool isSamePause(const Unit& a, const Unit& b) {
  return a.is(kSilence) && b.is(kSilence) && a.source != 0 && a.source == b.source && a.start == b.start &&
         a.text == b.text;
}

/// Whether a pause stands beside neither of the sounds that it was recorded between.
bool isAstray(const EditList& list, uint32_t at) {
  const Unit& pause = list[at];
  const auto adjoin = [](const Unit& a, const Unit& b) {
    const Unit &last = a.sounds().back(), &first = b.sounds().front();
    return soundNumber(last.source) == soundNumber(first.source) && last.soundEnd() == first.soundStart();
  };
  return pause.is(kSilence) && pause.source != 0 && (at == 0 || !adjoin(list[at - 1], pause)) &&
         (at + 1 == list.size() || !adjoin(pause, list[at + 1]));
}

constexpr auto kSoundFlags = uint16_t(kPace | kHasPieces | kHoldsPause);

bool soundAlike(const Unit& a, const Unit& b) {
  return a.source == b.source && a.start == b.start && a.frames == b.frames &&
         (a.flags & kSoundFlags) == (b.flags & kSoundFlags) && (!a.is(kSilence) || a.text == b.text);
}

void takeSound(Unit& unit, const Unit& from) {
  unit.source = from.source;
  unit.start = from.start;
  unit.frames = from.frames;
  if (unit.is(kSilence)) unit.text = from.text;
  unit.flags = uint16_t((unit.flags & ~kSoundFlags) | (from.flags & kSoundFlags));
}

enum class Side { Begin, End };

/// What a word lost on one side; another cut may have taken some of the other.
void takeSide(Unit& word, const Unit& was, Side side) {
  if (word.source != was.source || word.pace() != was.pace() || word.is(kHasPieces) || was.is(kHasPieces))
    return;
  const int64_t lostAhead = int64_t(word.start) - was.start;
  const int64_t lost = side == Side::Begin ? lostAhead : int64_t(was.frames) - word.frames - lostAhead;
  if (lost <= 0) return;
  if (side == Side::Begin) word.start = was.start;
  word.frames += uint32_t(lost);
}

/// Whether two edits are the same but for one unit.
bool differOnlyAt(uint32_t at, const EditList& a, const EditList& b) {
  if (a.size() != b.size() || a.entries().size() != b.entries().size()) return false;
  return std::ranges::equal(a.entries(), b.entries(), [at](const auto& one, const auto& other) {
    if (one.leaf == other.leaf) return true;
    uint32_t index = one.firstIndex;
    return std::ranges::equal(one.leaf->units, other.leaf->units, [&](const Unit& before, const Unit& after) {
      return index++ == at || before == after;
    });
  });
}

/// The steps of healed(). In their examples words are letters and pauses dots; a cut has left "b'" of b.
class Healing {
 public:
  Healing(const EditList& list, const Edits& edits, const UnitsFor& unitsFor)
      : list_(list),
        edits_(edits.lists),
        steps_(edits.steps),
        recording_(edits_.back()),
        unitsFor_(unitsFor),
        near_(edits_.size()) {}

  EditList run(uint32_t at, uint32_t takenUntil, std::span<const uint64_t> words) {
    takeOut(at, takenUntil);
    const Gap gap = gapAt(list_, at);
    list_.forEach(gap.first, gap.end,
                  [this](const Unit& pause, uint32_t, uint64_t) { pauses_.push_back(pause); });
    uint32_t end = at;
    size_t since = 0;
    if (!words.empty()) {
      UnitSearch search(words);
      while (since + 1 < edits_.size() && !search.lookIn(edits_[since])) ++since;
      end = putBack(words, at, since);
    }
    std::vector<uint64_t> row = {wordBefore(list_, at)};
    for (uint32_t i = at; i < end; ++i)
      if (!list_[i].is(kSilence)) row.push_back(list_[i].id);
    row.push_back(wordBehind(end));
    for (size_t i = 1; i < row.size(); ++i) heal(placeBehind(row[i - 1]), since);
    // Those beside them may have been moved, and are where they were only now.
    for (uint64_t word = row.back(); word != 0 && heal(placeBehind(word));)
      word = wordBehind(placeBehind(word));
    for (uint64_t word = row.front(); word != 0 && heal(*list_.indexOf(word));)
      word = wordBefore(list_, *list_.indexOf(word));
    if (since > 0) healWhereTheyWere(words, row.front(), since);
    // "a . . b c" is "a . b . c".
    for (size_t i = 0; i < strays_.size(); ++i)
      if (const auto home = homeOf(strays_[i])) heal(*home);
    return list_;
  }

  EditList withParagraphs(uint32_t at) {
    const Gap gap = gapAt(list_, at);
    if (const auto then = lastSo(list_, gap)) mendSides({then->edit}, gap);
    return list_;
  }

 private:
  /// How two neighbours last stood.
  struct Then {
    const EditList* edit = nullptr;
    const EditList* next = nullptr;  ///< what parted them; null: others stood between them, which are missing
    Gap gap = {};
  };

  // Words.

  /// Pauses that had come with them go home: "a b c . d" without "c . d" is "a . b".
  void takeOut(uint32_t first, uint32_t end) {
    if (first == end) return;
    list_.forEach(first, end, [this](const Unit& unit, uint32_t, uint64_t) {
      if (unit.is(kSilence)) strays_.push_back(unit.id);
    });
    list_ = list_.erase(first, end);
  }

  /// Puts them and the pauses between them where `at` is, or beside it: "a d" and b, c are "a b . c d".
  /// Answers where they end. Edits later than that at `since` have none of them.
  uint32_t putBack(std::span<const uint64_t> ids, uint32_t& at, size_t since) {
    const EditList words = unitsFor_(ids, {});
    dropRests(words, at);
    passRestsOfOthers(words[0], at);
    std::vector<uint64_t> back;
    for (uint32_t i = 0; i < words.size(); ++i) {
      const auto then = i > 0 ? lastSo(words, {i, i}, since) : std::nullopt;
      if (then && then->next != nullptr) std::ranges::copy(pausesOf(*then), back_inserter(back));
      back.push_back(words[i].id);
    }
    return bring(back, at);
  }

  /// "a b' c" and b are "a b c".
  void dropRests(const EditList& words, uint32_t& at) {
    const Gap gap = gapAt(list_, at);
    for (uint32_t i = gap.end; i-- > gap.first;) {
      bool isRest = false;
      words.forEach(0, words.size(),
                    [&](const Unit& word, uint32_t, uint64_t) { isRest |= isRestOf(list_[i], word); });
      if (!isRest) continue;
      list_ = list_.erase(i, i + 1);
      if (i < at) --at;
    }
  }

  /// What a cut left of other words stays on its side: "a b' d' e" and c are "a b' c d' e".
  void passRestsOfOthers(const Unit& word, uint32_t& at) const {
    const auto isBehind = [&](const Unit& pause) { return pause.start >= word.start; };
    const auto isOfSound = [&](uint32_t i) {
      return i < list_.size() && list_[i].is(kSilence) && list_[i].source == word.source &&
             word.source != 0 && !word.is(kHasPieces);
    };
    while (at > 0 && isOfSound(at - 1) && isBehind(list_[at - 1])) --at;
    while (isOfSound(at) && !isBehind(list_[at])) ++at;
  }

  /// Puts units of other edits at a place, and answers where they end. Where one stands elsewhere, that
  /// becomes a copy, but a pause is taken from where it is astray: "a c . d" and b are "a b c . d" when it
  /// stood behind b.
  uint32_t bring(std::span<const uint64_t> ids, uint32_t& at) {
    std::vector<uint64_t> elsewhere;
    for (const uint64_t id : ids) {
      const auto there = list_.indexOf(id);
      if (!there || list_[*there].group != 0) continue;
      if (!isAstray(list_, *there)) {
        elsewhere.push_back(id);
        continue;
      }
      list_ = list_.erase(*there, *there + 1);
      if (*there < at) --at;
    }
    const EditList copies = unitsFor_(elsewhere, list_);
    for (uint32_t i = 0; i < copies.size(); ++i) {
      const uint32_t there = *list_.indexOf(elsewhere[i]);
      list_ = list_.splice(there, there + 1, copies.slice(i, i + 1));
    }
    const EditList units = unitsFor_(ids, list_);
    list_ = list_.insert(at, units);
    return at + units.size();
  }

  // Gaps.

  /// Makes a gap, and the sides of the words around it, what they were. False when they are.
  bool heal(uint32_t at, size_t since = 0) {
    const EditList before = list_;
    const Gap gap = gapAt(list_, at);
    const auto then = lastSo(list_, gap, since);
    if (!then) return false;
    if (then->next != nullptr && !hasNewPause(gap)) exchangePauses(gap, pausesOf(*then));
    mendSides(*then, gapAt(list_, gap.first));
    return !before.isSame(list_);
  }

  /// "a c d" and b, which had been moved behind c and went with its pause, are "a b c . d". `last` is the
  /// word behind which they are now.
  void healWhereTheyWere(std::span<const uint64_t> words, uint64_t last, size_t since) {
    for (const uint64_t id : words) {
      const auto there = placeIn(edits_[since], id);
      const uint64_t before = there ? wordBefore(edits_[since], *there) : last;
      if (before != std::exchange(last, id) && (before == 0 || list_.indexOf(before)))
        heal(placeBehind(before), since);
    }
  }

  /// Those that somebody has put there, or is about to, tell how long it shall be.
  bool hasNewPause(const Gap& gap) const {
    for (uint32_t i = gap.first; i < gap.end; ++i)
      if (list_[i].source == 0 || list_[i].group != 0) return true;
    return false;
  }

  /// "a c" and b, which went with its pause, are "a b . c".
  void exchangePauses(const Gap& gap, const std::vector<uint64_t>& wanted) {
    for (uint32_t i = gap.end; i-- > gap.first;) {
      const uint64_t id = list_[i].id;
      if (std::ranges::find(wanted, id) != wanted.end()) continue;
      if (std::ranges::find(strays_, id) == strays_.end()) strays_.push_back(id);
      list_ = list_.erase(i, i + 1);
    }
    uint32_t at = gap.first;
    for (const uint64_t& id : wanted) {
      if (at == list_.size() || list_[at].id != id) bring({&id, 1}, at);
      ++at;
    }
  }

  /// The pauses that stood there, without those that another edit was about to take.
  std::vector<uint64_t> pausesOf(const Then& then) const {
    const EditList& edit = *then.edit;
    const auto isOfGroup = [&](uint32_t word, uint32_t group) {
      return word < edit.size() && edit[word].group == group;
    };
    std::vector<uint64_t> pauses;
    edit.forEach(then.gap.first, then.gap.end, [&](const Unit& pause, uint32_t, uint64_t) {
      if (!pause.is(kPendingDelete) || isOfGroup(then.gap.first - 1, pause.group) ||
          isOfGroup(then.gap.end, pause.group))
        pauses.push_back(presentFormOf(pause));
    });
    return pauses;
  }

  /// One that has got another length since may have become another unit.
  uint64_t presentFormOf(const Unit& pause) const {
    const auto now =
        std::ranges::find_if(pauses_, [&](const Unit& present) { return isSamePause(present, pause); });
    return now == pauses_.end() ? pause.id : now->id;
  }

  /// "a' . b" is "a . b", and begins the paragraphs that it did.
  void mendSides(const Then& then, const Gap& gap) {
    for (uint32_t i = gap.first - std::min(gap.first, 1u); i <= gap.end && i < list_.size(); ++i) {
      Unit unit = list_[i];
      auto there = placeIn(*then.edit, unit.id);
      if (there && then.next != nullptr)
        mendSound(unit, then, *there, i < gap.first ? Side::End : Side::Begin);
      for (uint32_t k = then.gap.first; !there && k < then.gap.end; ++k)
        if (isSamePause((*then.edit)[k], unit)) there = k;
      if (there && i >= gap.first) mendParagraph(unit, then, *there);
      if (unit != list_[i]) list_ = list_.splice(i, i + 1, EditList::of({&unit, 1}));
    }
  }

  /// Whether the steps since are known. They are forgotten when the project is closed.
  bool isOfHistory(const Then& then) const { return size_t(then.edit - edits_.data()) <= steps_; }

  void mendParagraph(Unit& unit, const Then& then, uint32_t there) const {
    const auto isStart = [](const Unit& one) { return one.is(kParagraphStart); };
    const bool wasStart = isStart((*then.edit)[there]);
    if (isStart(unit) == wasStart || isSetSince(unit.id, *then.edit, isStart)) return;
    if (!wasStart && (then.next == nullptr || !isOfHistory(then))) {
      // It does so while what began its paragraph is gone.
      while (there > 0 && !isStart((*then.edit)[there])) --there;
      const uint64_t opening = (*then.edit)[there].id;
      if (!list_.indexOf(opening) || (!isOfHistory(then) && edits_.front().indexOf(opening))) return;
    }
    unit.set(kParagraphStart, wasStart);
  }

  void mendSound(Unit& unit, const Then& then, uint32_t there, Side side) const {
    const Unit& was = (*then.edit)[there];
    if (soundAlike(unit, was)) return;
    const auto lengthOf = [](const Unit& pause) { return pause.frames; };
    if (unit.is(kSilence) &&
        (isOfHistory(then) ? isSetSince(unit.id, *then.edit, lengthOf) : unit.text == was.text))
      return;
    const auto after = placeIn(*then.next, unit.id);
    if (unit.is(kSilence) || (after && soundAlike(unit, (*then.next)[*after])))
      takeSound(unit, was);
    else
      takeSide(unit, was, side);
  }

  /// Whether a step since an edit changed nothing but this of a unit.
  template <class Value>
  bool isSetSince(uint64_t id, const EditList& then, Value valueOf) const {
    for (const EditList* edit = &then; edit != edits_.data(); --edit) {
      const EditList& next = *(edit - 1);
      const auto there = placeIn(*edit, id);
      if (there && *there < next.size() && valueOf((*edit)[*there]) != valueOf(next[*there]) &&
          differOnlyAt(*there, *edit, next))
        return true;
    }
    return false;
  }

  // How it was.

  /// Not where one had been moved beside the other.
  std::optional<Then> lastSo(const EditList& list, const Gap& gap, size_t since = 0) const {
    const auto recorded = sameGap(list, gap, recording_);
    for (const EditList& edit : edits_.subspan(since)) {
      const auto there = gapBehind(list, gap, edit);
      if (!there) continue;
      if (idAt(edit, there->end) != idAt(list, gap.end)) {
        if (stoodBetween(edit, there->end, list, gap)) return Then{&edit};
        continue;
      }
      const Then then = {&edit, &edit - (&edit == edits_.data() ? 0 : 1), *there};
      if (!recorded || isHome(then, *recorded)) return then;
    }
    return std::nullopt;
  }

  /// Whether the pauses were there, too, or gone for good, and the words around in their order.
  bool isHome(const Then& then, const Gap& recorded) const {
    const auto& [edit, next, there] = then;
    for (uint32_t i = recorded.first; i < recorded.end; ++i) {
      const auto pause = placeIn(*edit, recording_[i].id);
      const bool isThere = pause && *pause >= there.first && *pause < there.end;
      if (!isThere && (pause || placeIn(*next, recording_[i].id))) return false;
    }
    bool isInOrder = true;
    uint32_t last = 0;
    edit->forEach(there.first - std::min(there.first, 3u), there.end + 3,
                  [&](const Unit& unit, uint32_t, uint64_t) {
                    const uint32_t place = placeIn(recording_, unit.id).value_or(last);
                    isInOrder &= place >= last;
                    last = place;
                  });
    return isInOrder;
  }

  /// Whether a word of an edit was recorded between those around a gap, and these were both there with it.
  bool stoodBetween(const EditList& edit, uint32_t word, const EditList& list, const Gap& gap) const {
    const auto placeOf = [this](const EditList& in, uint32_t index) {
      return index < in.size() ? placeIn(recording_, in[index].id) : std::optional(recording_.size());
    };
    if (gap.end < list.size() && !placeIn(edit, list[gap.end].id)) return false;
    const auto first = gap.first > 0 ? placeOf(list, gap.first - 1) : std::nullopt;
    const auto place = placeOf(edit, word), last = placeOf(list, gap.end);
    return place && last && (!first || *first < *place) && *place < *last;
  }

  /// Where a pause belongs, if the words stand there that it was recorded between.
  std::optional<uint32_t> homeOf(uint64_t pause) const {
    const auto recorded = list_.indexOf(pause) ? std::nullopt : placeIn(recording_, pause);
    const auto home = recorded ? sameGap(recording_, gapAt(recording_, *recorded), list_) : std::nullopt;
    return home ? std::optional(home->first) : std::nullopt;
  }

  /// The gap between the same words in another edit, if they stand beside each other there.
  std::optional<Gap> sameGap(const EditList& list, const Gap& gap, const EditList& edit) const {
    const auto there = gapBehind(list, gap, edit);
    return there && idAt(edit, there->end) == idAt(list, gap.end) ? there : std::nullopt;
  }
  std::optional<Gap> gapBehind(const EditList& list, const Gap& gap, const EditList& edit) const {
    if (gap.first == 0) return Gap{0, gapAt(edit, 0).end};
    const auto word = placeIn(edit, list[gap.first - 1].id);
    return word ? std::optional(Gap{*word + 1, gapAt(edit, *word + 1).end}) : std::nullopt;
  }
  static uint64_t idAt(const EditList& list, uint32_t index) {
    return index < list.size() ? list[index].id : 0;
  }

  /// Fast for one beside that which was looked for last.
  std::optional<uint32_t> placeIn(const EditList& edit, uint64_t id) const {
    if (&edit == &list_) return list_.indexOf(id);
    uint32_t& near = near_[size_t(&edit - edits_.data())];
    for (uint32_t i = near - std::min(near, 4u); i < std::min(near + 4, edit.size()); ++i)
      if (edit[i].id == id) return near = i;
    const auto place = edit.indexOf(id);
    near = place.value_or(near);
    return place;
  }

  // Words by their ids, which outlast a step. 0: none.

  static uint64_t wordBefore(const EditList& list, uint32_t at) {
    const uint32_t first = gapAt(list, at).first;
    return first > 0 ? list[first - 1].id : 0;
  }
  uint64_t wordBehind(uint32_t at) const { return idAt(list_, gapAt(list_, at).end); }
  uint32_t placeBehind(uint64_t word) const { return word == 0 ? 0 : *list_.indexOf(word) + 1; }

  EditList list_;
  std::vector<Unit> pauses_;      ///< that stood at the place
  std::vector<uint64_t> strays_;  ///< that went from where they didn't belong
  const std::span<const EditList> edits_;
  const size_t steps_;
  const EditList& recording_;
  const UnitsFor unitsFor_;
  mutable std::vector<uint32_t> near_;  ///< of each edit: where a unit was found last
};

}  // namespace

EditList healed(const EditList& list, uint32_t first, uint32_t end, std::span<const uint64_t> words,
                const Edits& edits, const UnitsFor& unitsFor) {
  return Healing(list, edits, unitsFor).run(first, end, words);
}

EditList withParagraphsBack(const EditList& list, uint32_t at, const Edits& edits) {
  return Healing(list, edits, {}).withParagraphs(at);
}

}  // namespace engine
