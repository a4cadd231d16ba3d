#pragma once

#include <map>
#include <optional>

#include "engine/edit/sound/layers.h"

namespace engine {

/// Keeps the windows of a layer that is silent for the most part, in a file that outlasts the project's
/// closing. A damaged one costs only the time to render its windows again, and so does a full disk. One
/// thread at a time.
class KeptLayer {
 public:
  /// For a sound of so many frames. The file is made with the first window; none is without a path.
  KeptLayer(std::filesystem::path path, uint64_t frames);

  /// None when it isn't kept.
  std::optional<std::vector<float>> read(size_t window) const;
  void keep(size_t window, const std::vector<float>& samples);

 private:
  struct Place {
    uint64_t offset = 0;
    uint32_t bytes = 0;
  };

  void open();

  const std::filesystem::path path_;
  const uint64_t frames_;
  std::optional<File> file_;
  uint64_t end_ = 0;
  std::map<size_t, Place> places_;
};

}  // namespace engine
