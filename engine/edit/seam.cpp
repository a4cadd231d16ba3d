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

}  // namespace

Seam healed(Seam seam, std::span<const EditList> edits) {
  auto& [list, at, unitIds] = seam;
  const auto editWith = [&](uint64_t unitId) {
    return std::ranges::find_if(edits,
                                [=](const EditList& edit) { return edit.indexOf(unitId).has_value(); });
  };
  if (unitIds.empty()) return seam;
  const auto before = editWith(unitIds.front()), after = editWith(unitIds.back());
  if (before == edits.end() || after == edits.end()) return seam;

  UnitSearch search(unitIds);
  for (const EditList& edit : edits) search.lookIn(edit);
  std::vector<Unit> words;
  for (const uint64_t id : unitIds)
    if (const Unit* const unit = search.find(id); unit != nullptr && !unit->is(kSilence))
      words.push_back(*unit);
  uint32_t low = at, high = at;
  while (low > 0 && list[low - 1].is(kSilence)) --low;
  while (high < list.size() && list[high].is(kSilence)) ++high;
  bool hasRests = false;
  for (uint32_t i = high; i-- > low;) {
    if (!isRestOf(list[i], words)) continue;
    list = list.erase(i, i + 1);
    at = i;  // Another one's may stand beside it.
    hasRests = true;
  }

  uint32_t first = *before->indexOf(unitIds.front()), end = *after->indexOf(unitIds.back()) + 1;
  const auto isLost = [&](const Unit& unit) { return !list.indexOf(unit.id); };
  const auto isLostPause = [&](const Unit& unit) { return unit.is(kSilence) && isLost(unit); };
  const auto isNewPause = [&](uint32_t index) {
    return index < list.size() && list[index].is(kSilence) && !before->indexOf(list[index].id);
  };
  // Words that went with these and come back by themselves keep their rests, each on its side.
  std::vector<Unit> earlier, later;
  if ((at > 0 && isNewPause(at - 1)) || isNewPause(at)) {
    for (uint32_t i = first; i > 0 && isLost((*before)[i - 1]); --i)
      if (!(*before)[i - 1].is(kSilence)) earlier.push_back((*before)[i - 1]);
    for (uint32_t i = end; i < after->size() && isLost((*after)[i]); ++i)
      if (!(*after)[i].is(kSilence)) later.push_back((*after)[i]);
  }
  while (at > low && isRestOf(list[at - 1], later)) --at;
  const bool isBesideEarlier = at > 0 && isRestOf(list[at - 1], earlier);
  const bool isBesideLater = at < list.size() && isRestOf(list[at], later);
  // Another one may be a lost one with another length.
  const bool hasNewPause =
      (at > 0 && !isBesideEarlier && isNewPause(at - 1)) || (!isBesideLater && isNewPause(at));
  if ((hasRests || isBesideEarlier || isBesideLater) && !hasNewPause) {
    for (; first > 0 && isLostPause((*before)[first - 1]); --first)
      unitIds.insert(unitIds.begin(), (*before)[first - 1].id);
    for (; end < after->size() && isLostPause((*after)[end]); ++end) unitIds.push_back((*after)[end].id);
  }
  if (at > 0 && first > 0) list = withSideOf((*before)[first - 1], Side::End, list, at - 1);
  if (at < list.size() && end < after->size()) list = withSideOf((*after)[end], Side::Begin, list, at);
  return seam;
}

}  // namespace engine
