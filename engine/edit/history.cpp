#include "engine/edit/history.h"

#include <utility>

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

std::optional<History::Edit> History::travel(std::deque<Step>& from, std::deque<Step>& to,
                                             const Edit& current) {
  if (from.empty()) return std::nullopt;
  Step step = std::move(from.back());
  from.pop_back();
  Edit next = {std::exchange(step.other, current.list), std::exchange(step.otherBreaths, current.breaths)};
  to.push_back(std::move(step));
  return next;
}

}  // namespace engine
