#pragma once

#include "engine/media/peak_cache.h"
#include "engine/operations/operations.h"

namespace engine {

/// The cache behind the application's handle, and who hears of its changes.
struct SharedPeaks {
  explicit SharedPeaks(const QString& path)
      : cache(std::make_shared<PeakCache>(path.isEmpty() ? std::filesystem::path() : pathOf(path))) {}

  std::shared_ptr<PeakCache> cache;
  std::optional<ChangeSink> listener;
};

}  // namespace engine
