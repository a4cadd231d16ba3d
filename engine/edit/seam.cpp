#include "engine/edit/seam.h"

#include <algorithm>

#include "engine/edit/unit_search.h"

namespace engine {

namespace {

enum class Side { Begin, End };

/// Whether a pause is only what a cut left of one of these words.
bool isRestOf(const Unit& pause, const std::vector<Unit>& words) {
  const uint64_t end = uint64_t(pause.start) + pause.sourceFrames();
  return pause.is(kSilence) && pause.source != 0 && std::ranges::any_of(words, [&](const Unit& word) {
           return std::ranges::any_of(word.sounds(), [&](const Unit& sound) {
             return sound.source == pause.source && sound.pace() == pause.pace() &&
                    sound.start <= pause.start && end <= uint64_t(sound.start) + sound.frames;
           });
         });
}

bool isOneRecording(const Unit& unit) {
  return unit.source != 0 && unit.isOneStretch() && unit.recordedFrames() == unit.frames;
}

EditList withSideOf(const Unit& was, Side side, const EditList& list, uint32_t index) {
  Unit unit = list[index];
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

/// The steps of healed(). In their examples words are letters and pauses dots; a cut has left "b'" and "b\""
/// of the beginning and the end of b.
class Healing {
 public:
  /// `edits` had the first and the last unit that come back.
  Healing(Seam& seam, const EditList& before, const EditList& after, std::vector<Unit> words)
      : seam_(seam),
        before_(before),
        after_(after),
        words_(std::move(words)),
        first_(*before.indexOf(seam.unitIds.front())),
        end_(*after.indexOf(seam.unitIds.back()) + 1) {}

  void run() {
    findPauses();
    dropRests();
    findOthers();
    passRestsOfOthers();
    takeLostPauses();
    giveSidesBack();
  }

 private:
  /// Only what stands in the pauses around the place can be left of a cut.
  void findPauses() {
    low_ = high_ = seam_.at;
    while (low_ > 0 && list()[low_ - 1].is(kSilence)) --low_;
    while (high_ < list().size() && list()[high_].is(kSilence)) ++high_;
  }

  /// What the cut left of words that come back goes: "a b' c" and b are "a b c".
  void dropRests() {
    for (uint32_t i = high_; i-- > low_;) {
      if (!isRestOf(list()[i], words_)) continue;
      seam_.list = list().erase(i, i + 1);
      seam_.at = i;  // Another one's may stand beside it.
      hasRests_ = true;
    }
  }

  /// Words that went with these and come back by themselves keep their rests, each on its side: of "a b c d"
  /// a cut left "a b' c\" d", and c comes back alone.
  void findOthers() {
    if (!isNewPause(int64_t(seam_.at) - 1) && !isNewPause(seam_.at)) return;
    for (uint32_t i = first_; i > 0 && isLost(before_[i - 1]); --i)
      if (!before_[i - 1].is(kSilence)) earlier_.push_back(before_[i - 1]);
    for (uint32_t i = end_; i < after_.size() && isLost(after_[i]); ++i)
      if (!after_[i].is(kSilence)) later_.push_back(after_[i]);
  }

  /// In "a b' c" what comes back before b stands before b'.
  void passRestsOfOthers() {
    while (seam_.at > low_ && isRestOf(list()[seam_.at - 1], later_)) --seam_.at;
  }

  /// Pauses that the cut took with the words come back with them: "a d" and b of "a . b . d" are "a . b . d".
  /// Where another pause has come since, it may be a lost one with another length: then they stay out.
  void takeLostPauses() {
    const bool isBesideEarlier = seam_.at > 0 && isRestOf(list()[seam_.at - 1], earlier_);
    const bool isBesideLater = seam_.at < list().size() && isRestOf(list()[seam_.at], later_);
    const bool hasNewPause =
        (!isBesideEarlier && isNewPause(int64_t(seam_.at) - 1)) || (!isBesideLater && isNewPause(seam_.at));
    if ((!hasRests_ && !isBesideEarlier && !isBesideLater) || hasNewPause) return;
    auto& unitIds = seam_.unitIds;
    const auto isLostPause = [this](const Unit& unit) { return unit.is(kSilence) && isLost(unit); };
    for (; first_ > 0 && isLostPause(before_[first_ - 1]); --first_)
      unitIds.insert(unitIds.begin(), before_[first_ - 1].id);
    for (; end_ < after_.size() && isLostPause(after_[end_]); ++end_) unitIds.push_back(after_[end_].id);
  }

  /// Neighbours get back the side that they lost: "a' c" and b are "a b c".
  void giveSidesBack() {
    const uint32_t at = seam_.at;
    if (at > 0 && first_ > 0) seam_.list = withSideOf(before_[first_ - 1], Side::End, list(), at - 1);
    if (at < list().size() && end_ < after_.size())
      seam_.list = withSideOf(after_[end_], Side::Begin, list(), at);
  }

  const EditList& list() const { return seam_.list; }
  bool isLost(const Unit& unit) const { return !list().indexOf(unit.id); }
  /// Whether a pause stands there that the edit from before doesn't have.
  bool isNewPause(int64_t index) const {
    if (index < 0 || index >= list().size()) return false;
    const Unit& unit = list()[uint32_t(index)];
    return unit.is(kSilence) && !before_.indexOf(unit.id);
  }

  Seam& seam_;
  const EditList &before_, &after_;
  const std::vector<Unit> words_;  ///< that come back
  uint32_t first_, end_;           ///< what comes back, in these two
  uint32_t low_ = 0, high_ = 0;
  std::vector<Unit> earlier_, later_;
  bool hasRests_ = false;
};

}  // namespace

Seam healed(Seam seam, std::span<const EditList> edits) {
  if (seam.unitIds.empty()) return seam;
  const auto editWith = [&](uint64_t unitId) {
    return std::ranges::find_if(edits,
                                [=](const EditList& edit) { return edit.indexOf(unitId).has_value(); });
  };
  const auto before = editWith(seam.unitIds.front()), after = editWith(seam.unitIds.back());
  if (before == edits.end() || after == edits.end()) return seam;

  UnitSearch search(seam.unitIds);
  for (const EditList& edit : edits) search.lookIn(edit);
  std::vector<Unit> words;
  for (const uint64_t id : seam.unitIds)
    if (const Unit* const unit = search.find(id); unit != nullptr && !unit->is(kSilence))
      words.push_back(*unit);
  Healing(seam, *before, *after, std::move(words)).run();
  return seam;
}

}  // namespace engine
