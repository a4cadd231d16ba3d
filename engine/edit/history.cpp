/*
 * Keeps the steps of a composition and works out the edit that holds after one is undone or
 * redone. A step in `undo_` stores the edit before it and one in `redo_` the edit after it, so
 * what an undo step led to is the `other` of the next one, or the current edit, which the caller
 * passes in. Undoing first tries to take a step out from under the later ones, and otherwise goes
 * back through them too.
 */
#include "engine/edit/history.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace engine {

// The step that stays keeps its id and `other`, which in `undo_` is the edit before the first of
// the merged ones; the absorbed step's id is no longer found.
void History::push(std::deque<Step>& steps, Step step) {
  if (step.series != 0 && !steps.empty() && steps.back().series == step.series)
    steps.back().count += step.count;
  else
    steps.push_back(std::move(step));
}

void History::record(Step step, bool isOlder) {
  if (!isOlder) redo_.clear();
  push(undo_, std::move(step));
  if (undo_.size() > kSteps) undo_.pop_front();
}

void History::arrived(const Edit& before, const Edit& now) {
  const auto changed = before.list.differenceTo(now.list).old;
  // From the next step to redo to the farthest, at the front. If index 1 of three fails, 0 goes
  // with it, since it leads on from 1, and 2 stays.
  for (size_t i = redo_.size(); i-- > 0;) {
    Edit& next = redo_[i].other;
    const bool hasAll = std::ranges::all_of(
        changed, [&](const Unit& unit) { return next.list.indexOf(unit.id).has_value(); });
    auto both = hasAll ? next.without(now, before) : std::nullopt;  // Without the way back.
    if (!both) {
      redo_.erase(redo_.begin(), redo_.begin() + ptrdiff_t(i) + 1);
      return;
    }
    next = std::move(*both);
  }
}

std::optional<uint32_t> History::continueStep(int64_t id, uint32_t newSeries) {
  const auto step = std::ranges::find(undo_, id, &Step::id);
  if (step == undo_.end()) return std::nullopt;
  if (step->series == 0) step->series = newSeries;
  return step->series;
}

std::optional<History::Edit> History::Edit::without(const Edit& before, const Edit& after) const {
  auto rest = list.without(before.list, after.list);
  const Mix &was = *before.mix, &made = *after.mix;
  const bool isOfClips = made.clipEdits != was.clipEdits;
  // A step on clips can't be taken out once the clips have been edited again.
  if (!rest || (isOfClips && mix->clipEdits != made.clipEdits)) return std::nullopt;
  Mix next = *mix;
  // Only a value that the step left is put back: a level it took from 0 to -3 returns to 0, but
  // one that was later set to -6 stays.
  const auto takeBack = [&](auto Mix::* part) {
    if (next.*part == made.*part) next.*part = was.*part;
  };
  const auto takeBackAll = [&](auto... parts) { (takeBack(parts), ...); };
  takeBackAll(&Mix::masterDb, &Mix::speakerDb, &Mix::speakerDbBefore, &Mix::exciter, &Mix::compressor,
              &Mix::isSpatial, &Mix::speakerAngles, &Mix::breaths, &Mix::words);
  if (isOfClips) {
    takeBack(&Mix::clipEdits);
    takeBack(&Mix::levels);
    next.music = was.music;
  }
  // Clips from `before` are placed by the words of its list, the others by those of this one.
  followWords(next.music, isOfClips ? before.list : list, *rest);
  return Edit{std::move(*rest), std::make_shared<const Mix>(std::move(next))};
}

std::optional<History::Edit> History::undo(const Edit& current, int64_t id) {
  const auto asked = std::ranges::find(undo_, id, &Step::id);
  if (asked == undo_.end()) return std::nullopt;
  const uint32_t series = asked->series;
  Edit next = current;
  // From the last one on: so those before it stay as they are, and go on sharing what didn't change.
  for (size_t i = undo_.size(); i-- > 0;) {
    const bool isAsked = undo_[i].id == id;
    if (!isAsked && (series == 0 || undo_[i].series != series)) continue;
    if (auto rest = takeOut(undo_.begin() + ptrdiff_t(i), next)) {
      next = std::move(*rest);
    } else if (isAsked) {  // Later steps build on it, and go along.
      while (undo_.size() > i) next = *travel(undo_, redo_, next);
    }
  }
  return next;
}

/// Gives none, and leaves all as it is, when a later step builds on this one.
std::optional<History::Edit> History::takeOut(std::deque<Step>::iterator at, const Edit& current) {
  const auto after = [&](auto step) {
    return std::next(step) == undo_.end() ? current : std::next(step)->other;
  };
  const Edit before = at->other, made = after(at);
  // With steps A, B and C, taking out A gives the edits before A, after B without A, and after C
  // without A: the first two become the `other` of B and C, the third is returned.
  std::vector<Edit> rest = {before};  // What each later step leads from, and the last one to.
  for (auto later = std::next(at); later != undo_.end(); ++later) {
    auto edit = after(later).without(before, made);
    if (!edit) return std::nullopt;
    rest.push_back(std::move(*edit));
  }
  Step taken = std::move(*at);
  auto next = rest.begin();
  for (auto later = undo_.erase(at); later != undo_.end(); ++later) later->other = std::move(*next++);
  taken.other = current;
  push(redo_, std::move(taken));
  return std::move(*next);
}

std::optional<History::Edit> History::travel(std::deque<Step>& from, std::deque<Step>& to,
                                             const Edit& current) {
  if (from.empty()) return std::nullopt;
  Step step = std::move(from.back());
  from.pop_back();
  // The step takes the current edit along, so that going the other way returns to it.
  Edit next = std::exchange(step.other, current);
  push(to, std::move(step));
  return next;
}

}  // namespace engine
