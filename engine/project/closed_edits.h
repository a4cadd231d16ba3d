#pragma once

#include <deque>
#include <mutex>
#include <optional>
#include <string>
#include <utility>

#include "engine/edit/editor.h"

namespace engine {

/// What could be taken back in the edits that were closed last, by the project file that holds each of them.
/// Whoever looks at another recording finds it again. Any thread.
class ClosedEdits {
 public:
  static ClosedEdits& instance();

  void keep(std::string file, Editor::Past past);
  std::optional<Editor::Past> take(const std::string& file);

 private:
  static constexpr size_t kMost = 8;

  std::mutex mutex_;
  std::deque<std::pair<std::string, Editor::Past>> edits_;
};

}  // namespace engine
