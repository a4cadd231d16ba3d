/*
 * Keeps closed edits in a queue behind a mutex, the oldest in front, with at most one for each
 * file. find returns a copy, so its caller holds nothing that another thread could drop.
 */
#include "engine/project/closed_edits.h"

#include <algorithm>

namespace engine {

ClosedEdits& ClosedEdits::instance() {
  static auto& edits = *new ClosedEdits;  // Projects that the program's end closes come here, too.
  return edits;
}

void ClosedEdits::keep(ClosedEdit edit) {
  std::lock_guard lock(mutex_);
  // An edit that is closed again moves to the end and so outlives older ones.
  std::erase_if(edits_, [&](const ClosedEdit& other) { return other.file == edit.file; });
  edits_.push_back(std::move(edit));
  if (edits_.size() > kMost) edits_.pop_front();
}

std::optional<ClosedEdit> ClosedEdits::find(const std::string& file) const {
  std::lock_guard lock(mutex_);
  const auto found = std::ranges::find(edits_, file, &ClosedEdit::file);
  return found == edits_.end() ? std::nullopt : std::optional(*found);
}

void ClosedEdits::forgetFile(const std::string& file) {
  std::lock_guard lock(mutex_);
  std::erase_if(edits_, [&](const ClosedEdit& edit) { return edit.file == file; });
}

void ClosedEdits::forget(const std::optional<QString>& recordingId) {
  std::lock_guard lock(mutex_);
  // Given an id, edits without one stay, as an empty optional equals no value.
  std::erase_if(edits_,
                [&](const ClosedEdit& edit) { return !recordingId || edit.recordingId == recordingId; });
}

}  // namespace engine
