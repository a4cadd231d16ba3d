#include "engine/project/closed_edits.h"

#include <algorithm>

namespace engine {

ClosedEdits& ClosedEdits::instance() {
  static auto& edits = *new ClosedEdits;  // Projects that the program's end closes come here, too.
  return edits;
}

void ClosedEdits::keep(ClosedEdit edit) {
  std::lock_guard lock(mutex_);
  std::erase_if(edits_, [&](const ClosedEdit& other) { return other.file == edit.file; });
  edits_.push_back(std::move(edit));
  if (edits_.size() > kMost) edits_.pop_front();
}

std::optional<ClosedEdit> ClosedEdits::take(const std::string& file) {
  std::lock_guard lock(mutex_);
  const auto found = std::ranges::find(edits_, file, &ClosedEdit::file);
  if (found == edits_.end()) return std::nullopt;
  ClosedEdit edit = std::move(*found);
  edits_.erase(found);
  return edit;
}

void ClosedEdits::forget(const std::optional<QString>& recordingId) {
  std::lock_guard lock(mutex_);
  std::erase_if(edits_,
                [&](const ClosedEdit& edit) { return !recordingId || edit.recordingId == recordingId; });
}

}  // namespace engine
