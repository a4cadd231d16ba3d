#pragma once

#include <QString>

#include "core/waiting/task.h"

/// Deletes what crashed runs of the program left half written in a folder: "<name>.part-<process>-<number>"
/// and "<name>.part". What this run is writing stays.
Task<> removeStaleTemporaries(QString folder);

/// Deletes files "<before><id><after>" in a folder that others use, too, and what the engine began beside
/// them: those that nobody has written to since the program's start. Blocks, so a worker does it.
void removeLeftFiles(const QString& folder, const QString& before, const QString& after);
