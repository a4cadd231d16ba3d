#include "testing/built_file.h"

#include <filesystem>

// No path is compiled in: a build folder that was copied would open what another one has built.
QString builtFile(const char* place) {
  static const std::filesystem::path folder = [] {
    std::filesystem::path at = std::filesystem::canonical("/proc/self/exe").parent_path();
    while (at.has_relative_path() && !exists(at / "CMakeCache.txt")) at = at.parent_path();
    return at;
  }();
  return QString::fromStdString((folder / place).string());
}
