#include "engine/project/closed_edits.h"

#include <algorithm>

namespace engine {

ClosedEdits& ClosedEdits::instance() {
  static auto& edits = *new ClosedEdits;  // Projects that the program's end closes come here, too.
  return edits;
}

void ClosedEdits::keep(std::string file, Editor::Past past) {
  std::lock_guard lock(mutex_);
  std::erase_if(edits_, [&](const auto& edit) { return edit.first == file; });
  edits_.emplace_back(std::move(file), std::move(past));
  if (edits_.size() > kMost) edits_.pop_front();
}

std::optional<Editor::Past> ClosedEdits::take(const std::string& file) {
  std::lock_guard lock(mutex_);
  const auto found = std::ranges::find(edits_, file, &std::pair<std::string, Editor::Past>::first);
  if (found == edits_.end()) return std::nullopt;
  Editor::Past past = std::move(found->second);
  edits_.erase(found);
  return past;
}

}  // namespace engine
