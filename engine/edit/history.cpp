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

std::optional<uint32_t> History::continueStep(int64_t id, uint32_t newSeries) {
  if (undo_.empty() || undo_.back().id != id) return std::nullopt;
  if (undo_.back().series == 0) undo_.back().series = newSeries;
  return undo_.back().series;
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
