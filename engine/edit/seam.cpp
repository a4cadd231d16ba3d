#include "engine/edit/seam.h"

#include <algorithm>
#include <optional>
#include <unordered_set>
#include <utility>

#include "engine/edit/exchanges.h"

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

uint32_t idAt(const EditList& list, uint32_t index) { return index < list.size() ? list[index].id : 0; }
uint32_t wordBefore(const EditList& list, const Gap& gap) {
  return gap.first > 0 ? list[gap.first - 1].id : 0;
}

/// Calls use(seam) for those of some units that stand on each other.
template <class Use>
void forEachSeam(const EditList& list, Gap range, Use use) {
  Seam seam;
  if (range.first > 0) seam.left = list[range.first - 1];
  list.forEach(range.first, std::min(range.end + 1, list.size()), [&](const Unit& unit, uint32_t, uint64_t) {
    if (unit.is(kSilence)) return seam.pauses.push_back(unit);
    seam.right = unit;
    use(seam);
    seam.left = unit;
    seam.pauses.clear();
  });
  seam.right = {};
  // Behind the last word only what is left of the edit is a seam.
  if (range.end >= list.size()) use(seam);
}

/// Whether one of its words takes the other's place: they are never heard beside each other.
bool isReplacement(const Seam& seam) {
  return seam.left.group != 0 && seam.left.group == seam.right.group &&
         seam.left.is(kPendingDelete) != seam.right.is(kPendingDelete);
}

/// Without the pauses that another edit was about to take.
void dropProposed(Seam& seam) {
  std::erase_if(seam.pauses, [&](const Unit& pause) {
    return pause.is(kPendingDelete) && pause.group != seam.left.group && pause.group != seam.right.group;
  });
}

/// Whether one is the other, perhaps with another length.
bool isSamePause(const Unit& a, const Unit& b) {
  return a.is(kSilence) && b.is(kSilence) && a.source != 0 && a.source == b.source && a.start == b.start &&
         a.text == b.text;
}

/// How two words were recorded beside each other.
std::optional<Seam> recordedSeam(const EditList& recording, uint32_t left, uint32_t right) {
  const auto word = left == 0 ? std::nullopt : recording.indexOf(left);
  if (left != 0 && !word) return std::nullopt;
  const Gap gap = {word ? *word + 1 : 0, gapAt(recording, word ? *word + 1 : 0).end};
  if (idAt(recording, gap.end) != right) return std::nullopt;
  Seam recorded;
  forEachSeam(recording, gap, [&](Seam& seam) { recorded = std::move(seam); });
  return recorded;
}

/// Whether two words have only the pauses between them that they were recorded with, and all but those that
/// are gone for good. Other ones have been moved.
template <class IsElsewhere>
bool isHome(const Seam& seam, const Seam& recorded, const EditList& recording, IsElsewhere isElsewhere) {
  const auto has = [](const Seam& one, uint32_t id) {
    return std::ranges::find(one.pauses, id, &Unit::id) != one.pauses.end();
  };
  return std::ranges::all_of(
             recorded.pauses,
             [&](const Unit& pause) { return has(seam, pause.id) || !isElsewhere(pause.id); }) &&
         std::ranges::all_of(seam.pauses, [&](const Unit& pause) {
           return has(recorded, pause.id) || !recording.indexOf(pause.id);
         });
}

}  // namespace

// What edits took.

void Seams::record(const EditList& before, const EditList& next, const EditList& recording) {
  const std::vector<Exchange> exchanges = exchangesBetween(before, next);
  const auto around = [](const EditList& list, uint32_t first, uint32_t end) {
    return Gap{gapAt(list, first).first, gapAt(list, end).end};
  };
  std::unordered_map<uint32_t, uint32_t> wordBefore;  // that each unit has now
  for (const Exchange& exchange : exchanges) {
    forEachSeam(next, around(next, exchange.newFirst, exchange.newEnd), [&](const Seam& seam) {
      for (const Unit& pause : seam.pauses) wordBefore[pause.id] = seam.left.id;
      wordBefore[seam.right.id] = seam.left.id;
    });
  }
  const auto recordOld = [&](Seam& seam) {
    for (const Unit& pause : seam.pauses)
      if (!wordBefore.contains(pause.id)) taken_[pause.id] = {pause, seam.left.id};
    const auto there = wordBefore.find(seam.right.id);
    if (there == wordBefore.end()) taken_[seam.right.id] = {seam.right, seam.left.id};
    if (there != wordBefore.end() && there->second == seam.left.id) return;
    if (isReplacement(seam)) return;
    dropProposed(seam);
    const auto recorded = recordedSeam(recording, seam.left.id, seam.right.id);
    const auto isElsewhere = [&](uint64_t id) { return before.indexOf(id) || next.indexOf(id); };
    const auto isThere = [&](const Unit& word) { return word.id == 0 || next.indexOf(word.id); };
    const std::pair words = {seam.left.id, seam.right.id};
    if (recorded ? seam == *recorded : isThere(seam.left) && isThere(seam.right)) {
      parted_.erase(words);
    } else if (!recorded || isHome(seam, *recorded, recording, isElsewhere)) {
      parted_[words] = std::move(seam);
    }
  };
  for (const Exchange& exchange : exchanges)
    forEachSeam(before, around(before, exchange.first, exchange.end), recordOld);
}

const Seam* Seams::between(uint32_t left, uint32_t right) const {
  const auto seam = parted_.find({left, right});
  return seam == parted_.end() ? nullptr : &seam->second;
}

const Seams::Taken* Seams::taken(uint64_t unitId) const {
  const auto taken = taken_.find(unitId);
  return taken == taken_.end() ? nullptr : &taken->second;
}

// What comes back.

namespace {

/// Whether a pause is only what a cut left of a word.
bool isRestOf(const Unit& pause, const Unit& word) {
  const uint64_t end = uint64_t(pause.start) + pause.sourceFrames();
  return pause.is(kSilence) && pause.source != 0 &&
         std::ranges::any_of(word.sounds(), [&](const Unit& sound) {
           return sound.source == pause.source && sound.pace() == pause.pace() &&
                  sound.start <= pause.start && end <= uint64_t(sound.start) + sound.sourceFrames();
         });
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

enum class Side { Begin, End };

/// What a word lost on one side. Other cuts may have taken some of the rest.
void takeSide(Unit& word, const Unit& was, Side side) {
  const bool isEnd = side == Side::End;
  const Unit edge = isEnd ? word.sounds().back() : word.sounds().front();
  const uint32_t place = isEnd ? edge.start + edge.frames : edge.start;
  uint32_t offset = 0;
  for (const Unit& sound : was.sounds()) {
    const bool isThere = sound.source == edge.source && sound.pace() == edge.pace() && sound.start <= place &&
                         place <= sound.start + sound.frames;
    offset += isThere ? place - sound.start : sound.frames;
    if (!isThere) continue;
    std::vector<Unit> sounds = isEnd ? partsOf(was, offset, was.frames - offset) : partsOf(was, 0, offset);
    if (sounds.empty()) return;
    for (Unit& lost : sounds) {
      lost.speaker = edge.speaker;
      lost.gainDb = edge.gainDb;
      lost.isSoft = edge.isSoft;
    }
    sounds.insert(isEnd ? sounds.begin() : sounds.end(), word);
    word = withSoundOf(sounds, word);
    return;
  }
}

/// What a cut took of a pause. Its length may have been set since.
void mendPause(Unit& pause, const Seam& was) {
  const auto then = std::ranges::find(was.pauses, pause.id, &Unit::id);
  if (then == was.pauses.end() || pause.text >= then->text) return;
  if (pause.frames == pause.text) pause.frames = then->frames;
  pause.start = then->start;
  pause.text = then->text;
}

/// The steps of healed(). In their examples words are letters and pauses dots; a cut has left "b'" of b.
class Healing {
 public:
  Healing(const EditList& list, const EditList& recording, const Seams& seams, const UnitsFor& unitsFor)
      : list_(list), recording_(recording), seams_(seams), unitsFor_(unitsFor) {}

  EditList run(uint32_t at, uint32_t takenUntil, std::span<const uint64_t> words) {
    takeOut(at, takenUntil);
    const Gap gap = gapAt(list_, at);
    list_.forEach(gap.first, gap.end,
                  [this](const Unit& pause, uint32_t, uint64_t) { pauses_.push_back(pause); });
    const uint32_t end = words.empty() ? at : putBack(words, at);
    heal(at, end);
    // "a c d" and b, which had been moved behind c and went with its pause, are "a b c . d".
    for (const uint64_t id : words) {
      const Seams::Taken* const taken = seams_.taken(id);
      if (taken != nullptr && !back_.contains(taken->behind)) healBehind(taken->behind);
    }
    // "a . . b c" is "a . b . c".
    for (size_t i = 0; i < strays_.size(); ++i) {
      const auto recorded = list_.indexOf(strays_[i]) ? std::nullopt : recording_.indexOf(strays_[i]);
      if (!recorded) continue;
      const Gap home = gapAt(recording_, *recorded);
      healBehind(wordBefore(recording_, home), idAt(recording_, home.end));
    }
    return list_;
  }

  EditList withParagraphs(uint32_t first, uint32_t end) {
    for (uint32_t i = first; i < end; ++i) back_.insert(list_[i].id);
    mend(end, end);
    return list_;
  }

 private:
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
  /// Answers where they end.
  uint32_t putBack(std::span<const uint64_t> ids, uint32_t& at) {
    const EditList words = unitsFor_(ids, {});
    dropRests(words, at);
    passRestsOfOthers(words[0], at);
    std::vector<uint64_t> back;
    for (size_t i = 0; i < ids.size(); ++i) {
      if (const auto seam = i > 0 ? seamOf(ids[i - 1], ids[i]) : std::nullopt)
        for (const Unit& pause : seam->pauses) back.push_back(presentFormOf(pause));
      back.push_back(ids[i]);
    }
    back_.insert(back.begin(), back.end());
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

  // Seams.

  /// How two words were before they were parted.
  std::optional<Seam> seamOf(uint64_t left, uint64_t right) const {
    const Seam* const parted = seams_.between(uint32_t(left), uint32_t(right));
    return parted != nullptr ? std::optional(*parted)
                             : recordedSeam(recording_, uint32_t(left), uint32_t(right));
  }

  /// Makes the gaps at two places, and what stands between them, what they were.
  void heal(uint32_t first, uint32_t end) {
    const uint32_t word = wordBefore(list_, gapAt(list_, first)), next = idAt(list_, gapAt(list_, end).end);
    exchangePauses(gapAt(list_, end));
    exchangePauses(gapAt(list_, placeBehind(word)));
    mend(placeBehind(word), next == 0 ? list_.size() : *list_.indexOf(next));
  }

  /// The gap behind a word, if that and the next one are there.
  void healBehind(uint32_t word, std::optional<uint32_t> next = {}) {
    if (word != 0 && !list_.indexOf(word)) return;
    const uint32_t place = placeBehind(word);
    if (!next || idAt(list_, gapAt(list_, place).end) == *next) heal(place, place);
  }

  /// Those that somebody has put there, or is about to, tell how long it shall be.
  bool hasNewPause(const Gap& gap) const {
    for (uint32_t i = gap.first; i < gap.end; ++i)
      if (list_[i].source == 0 || list_[i].group != 0) return true;
    return false;
  }

  /// "a c" and b, which went with its pause, are "a b . c".
  void exchangePauses(const Gap& gap) {
    const auto was = seamOf(wordBefore(list_, gap), idAt(list_, gap.end));
    if (!was || hasNewPause(gap)) return;
    std::vector<uint64_t> wanted;
    for (const Unit& pause : was->pauses) wanted.push_back(presentFormOf(pause));
    for (uint32_t i = gap.end; i-- > gap.first;) {
      const uint64_t id = list_[i].id;
      if (std::ranges::find(wanted, id) != wanted.end()) continue;
      if (std::ranges::find(strays_, id) == strays_.end()) strays_.push_back(id);
      list_ = list_.erase(i, i + 1);
    }
    uint32_t at = gap.first;
    for (const uint64_t& id : wanted) {
      if (at == list_.size() || list_[at].id != id) bring({&id, 1}, at);
      back_.insert(id);
      ++at;
    }
  }

  /// One that has got another length since may have become another unit.
  uint64_t presentFormOf(const Unit& pause) const {
    const auto now =
        std::ranges::find_if(pauses_, [&](const Unit& present) { return isSamePause(present, pause); });
    return now == pauses_.end() ? pause.id : now->id;
  }

  /// "a' . b'" is "a . b", and begins the paragraphs that it did, from one gap to another.
  void mend(uint32_t first, uint32_t end) {
    const Gap range = {gapAt(list_, first).first, gapAt(list_, end).end};
    std::vector<Unit> units;
    Unit left = range.first > 0 ? list_[range.first - 1] : Unit();
    forEachSeam(list_, range, [&](Seam& seam) {
      if (const auto was = seamOf(left.id, seam.right.id)) {
        takeSide(left, was->left, Side::End);
        takeSide(seam.right, was->right, Side::Begin);
        for (Unit& pause : seam.pauses) mendPause(pause, *was);
      }
      bool isBegun = false;
      for (Unit& pause : seam.pauses) {
        mendParagraph(pause, left.id, isBegun);
        isBegun |= pause.is(kParagraphStart);
      }
      mendParagraph(seam.right, left.id, isBegun);
      if (left.id != 0) units.push_back(left);
      units.insert(units.end(), seam.pauses.begin(), seam.pauses.end());
      left = seam.right;
    });
    if (left.id != 0) units.push_back(left);
    const uint32_t start = range.first - std::min(range.first, 1u);
    list_ = list_.splice(start, start + uint32_t(units.size()), EditList::of(units));
  }

  /// It begins one for others while what began its paragraph is gone, and gives way to a pause before it that
  /// does so.
  void mendParagraph(Unit& unit, uint64_t wordBefore, bool isBegun) const {
    if (!unit.is(kParagraphStart) && !unit.isHeir) return;
    const auto place = recording_.indexOf(unit.id), before = recording_.indexOf(wordBefore);
    const uint32_t first = before ? *before + 1 : 0;
    if (!place || (wordBefore != 0 && !before) || first > *place) return;
    if (unit.isHeir && unit.is(kParagraphStart) == isBegun) return unit.handParagraphOn();
    if (!unit.is(kParagraphStart)) return;
    const auto begins = [this](const Unit& recorded) {
      const Seams::Taken* const taken = seams_.taken(recorded.id);
      return (taken != nullptr ? taken->unit : recorded).beginsParagraph();
    };
    for (uint32_t i = first; i < *place; ++i)
      if (begins(recording_[i])) return;
    if (unit.isHeir) return unit.handParagraphOn();
    // An earlier version, or another computer, may have taken it.
    uint32_t opening = *place;
    while (opening > 0 && !recording_[opening].is(kParagraphStart)) --opening;
    if (opening < *place && back_.contains(recording_[opening].id) && !seams_.taken(recording_[opening].id))
      unit.beginParagraph(false);
  }

  uint32_t placeBehind(uint64_t word) const { return word == 0 ? 0 : *list_.indexOf(word) + 1; }

  EditList list_;
  const EditList& recording_;
  const Seams& seams_;
  const UnitsFor unitsFor_;
  std::unordered_set<uint64_t> back_;  ///< that have come back
  std::vector<Unit> pauses_;           ///< that stood at the place
  std::vector<uint64_t> strays_;       ///< that went from where they didn't belong
};

}  // namespace

EditList healed(const EditList& list, uint32_t first, uint32_t end, std::span<const uint64_t> words,
                const EditList& recording, const Seams& seams, const UnitsFor& unitsFor) {
  return Healing(list, recording, seams, unitsFor).run(first, end, words);
}

EditList withParagraphsBack(const EditList& list, uint32_t first, uint32_t end, const EditList& recording,
                            const Seams& seams) {
  return Healing(list, recording, seams, {}).withParagraphs(first, end);
}

}  // namespace engine
