#pragma once

#include "app/services/preferences/picker_directory_store.h"

// Where exports go. Each asks the user, begins where the last export went, and gives nothing when the user
// leaves it or keeps the files that are there.

/// `name` is proposed; the chosen path ends in its extension.
Task<std::optional<QString>> chooseExportFile(PickerDirectoryStore folders, QString title, QString name);
/// A folder for files with these names.
Task<std::optional<QString>> chooseExportFolder(PickerDirectoryStore folders, QString title,
                                                QStringList names);
