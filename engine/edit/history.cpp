#include "engine/edit/history.h"

#include <utility>

namespace engine {

void History::record(Step step) {
  redo_.clear();
  undo_.push_back(std::move(step));
  if (undo_.size() > kSteps) undo_.pop_front();
}

std::optional<EditList> History::travel(std::deque<Step>& from, std::deque<Step>& to,
                                        const EditList& current) {
  if (from.empty()) return std::nullopt;
  Step step = std::move(from.back());
  from.pop_back();
  EditList next = std::exchange(step.other, current);
  to.push_back(std::move(step));
  return next;
}

void History::join(int64_t firstId) {
  while (undo_.size() > 1 && undo_[undo_.size() - 2].id >= firstId) {
    const Step last = std::move(undo_.back());
    undo_.pop_back();
    undo_.back().count += last.count;
  }
}

}  // namespace engine
