/*
 * Remembers one folder for each kind of file picker. `rememberFile()` cuts a file down to its
 * folder and passes it to `rememberDirectory()`, which writes it. `resolve()` reads it back and
 * gives it only if it can still be reached; nothing is cached here.
 */
#include "app/services/preferences/picker_directory_store.h"

#include <QFileInfo>

#include "app/services/preferences/app_preferences.h"
#include "app/services/storage/account_storage.h"
#include "core/state/stored_preference.h"

namespace {

QString keyOf(PickerScope scope) {
  // Indexed by the enum's value, so the order must follow PickerScope. The names are part of the
  // stored keys: changing one loses the folder remembered under it.
  static constexpr const char* names[] = {"mediaImport", "mediaExport", "avatar"};
  return QStringLiteral("picker_dir_") + QLatin1String(names[int(scope)]);
}

}  // namespace

PickerDirectoryStore& PickerDirectoryStore::instance() {
  static PickerDirectoryStore store(appPreferences());
  return store;
}

void PickerDirectoryStore::rememberDirectory(PickerScope scope, const QString& folder) {
  if (!folder.isEmpty() && QFileInfo(folder).isAbsolute()) preferences_.setText(keyOf(scope), folder);
}

void PickerDirectoryStore::rememberFile(PickerScope scope, const QString& file) {
  if (QFileInfo(file).isAbsolute()) rememberDirectory(scope, QFileInfo(file).path());
}

Task<std::optional<QString>> PickerDirectoryStore::resolve(PickerScope scope) {
  const auto folder =
      readPreference([&] { return preferences_.text(keyOf(scope)); }, "Failed to read picker directory");
  if (!folder || folder->isEmpty() || !co_await isReachable(*folder)) co_return std::nullopt;
  co_return folder;
}
