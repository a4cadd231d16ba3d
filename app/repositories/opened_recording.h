#pragma once

#include "app/models/recording.h"
#include "sync/database.h"

/// The row of a recording that is open.
struct OpenedRecording {
  Recording row;
  /// Its project was made by opening it, and nobody has edited it since. False while that isn't known.
  bool isOnlyOpened = false;
};

/// What is edited from now on is made of the project that this row names.
void noteOpened(Transaction& transaction, const Recording& row);

/// Nothing once the recording is deleted for good.
WatchQuery watchOpened(Database& database, QString id,
                       std::function<void(std::optional<OpenedRecording>)> changed);
