#pragma once

#include <QStringList>
#include <functional>

#include "core/task.h"

/// What Home's other sections do when the shown one changes: people, the trash and multitrack. An empty
/// function belongs to a section that isn't there.
struct OtherSections {
  std::function<void()> clearContact = {};
  std::function<void()> selectFirstContact = {};
  std::function<void()> selectInTrash = {};
  std::function<void()> pauseMultitrack = {};
  std::function<bool()> isMultitrackBusy = {};
  /// Makes a multitrack preparation of several files.
  std::function<Task<>(QStringList paths)> importMultitrack = {};
};
