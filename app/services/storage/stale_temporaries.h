#pragma once

#include <QString>

#include "core/waiting/task.h"

/// Deletes what crashed runs of the program left half written in a folder: "<name>.part-<process>-<number>"
/// and "<name>.part". What this run is writing stays.
Task<> removeStaleTemporaries(QString folder);
