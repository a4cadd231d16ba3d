#pragma once

#include <optional>

#include "core/state/preferences.h"
#include "core/waiting/task.h"

/// The kinds of file pickers that remember their folder apart from each other.
enum class PickerScope { MediaImport, MediaExport, Avatar };

/// Where each kind of file picker was used last.
class PickerDirectoryStore {
 public:
  explicit PickerDirectoryStore(Preferences& preferences) : preferences_(preferences) {}
  static PickerDirectoryStore& instance();

  /// Ignores what is no absolute path.
  void rememberDirectory(PickerScope scope, const QString& folder);
  /// The folder that the file lies in.
  void rememberFile(PickerScope scope, const QString& file);
  /// Nothing when the folder is gone or its drive doesn't answer.
  Task<std::optional<QString>> resolve(PickerScope scope);

 private:
  Preferences& preferences_;
};
