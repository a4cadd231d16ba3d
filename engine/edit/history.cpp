#include "engine/edit/history.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace engine {

void History::record(Step step) {
  redo_.clear();
  if (step.series != 0 && !undo_.empty() && undo_.back().series == step.series) {
    undo_.back().count += step.count;
    return;
  }
  undo_.push_back(std::move(step));
  if (undo_.size() > kSteps) undo_.pop_front();
}

std::optional<uint32_t> History::continueStep(int64_t id, uint32_t newSeries) {
  if (undo_.empty() || undo_.back().id != id) return std::nullopt;
  if (undo_.back().series == 0) undo_.back().series = newSeries;
  return undo_.back().series;
}

std::optional<History::Edit> History::Edit::without(const Edit& before, const Edit& after) const {
  auto rest = list.without(before.list, after.list);
  const Mix &was = *before.mix, &made = *after.mix;
  const bool isOfClips = made.clipEdits != was.clipEdits;
  if (!rest || (isOfClips && mix->clipEdits != made.clipEdits)) return std::nullopt;
  Mix next = *mix;
  const auto takeBack = [&](auto Mix::* part) {
    if (next.*part == made.*part) next.*part = was.*part;
  };
  takeBack(&Mix::breaths);
  takeBack(&Mix::words);
  if (isOfClips) {
    takeBack(&Mix::clipEdits);
    takeBack(&Mix::levels);
    next.music = was.music;
  }
  followWords(next.music, isOfClips ? before.list : list, *rest);
  return Edit{std::move(*rest), std::make_shared<const Mix>(std::move(next))};
}

std::optional<History::Edit> History::undo(const Edit& current, int64_t id) {
  const auto at = std::ranges::find(undo_, id, &Step::id);
  if (at == undo_.end()) return std::nullopt;
  const auto after = [&](auto step) {
    return std::next(step) == undo_.end() ? current : std::next(step)->other;
  };
  const Edit before = at->other, made = after(at);
  std::vector<Edit> rest = {before};  // What each later step leads from, and the last one to.
  for (auto later = std::next(at); later != undo_.end(); ++later) {
    auto edit = after(later).without(before, made);
    if (!edit) {  // It goes along.
      std::optional<Edit> next = current;
      for (bool isTaken = false; !isTaken; next = undo(*next)) isTaken = undo_.back().id == id;
      return next;
    }
    rest.push_back(std::move(*edit));
  }
  Step taken = std::move(*at);
  auto next = rest.begin();
  for (auto later = undo_.erase(at); later != undo_.end(); ++later) later->other = std::move(*next++);
  taken.other = current;
  redo_.push_back(std::move(taken));
  return std::move(*next);
}

std::optional<History::Edit> History::travel(std::deque<Step>& from, std::deque<Step>& to,
                                             const Edit& current) {
  if (from.empty()) return std::nullopt;
  Step step = std::move(from.back());
  from.pop_back();
  Edit next = std::exchange(step.other, current);
  to.push_back(std::move(step));
  return next;
}

}  // namespace engine
