#pragma once

#include <chrono>

#include "core/waiting/task.h"

/// Runs the event loop until the task has ended, for the few places that can't return before. What the task
/// throws is logged under `what`.
void waitInPlace(Task<> task, const char* what);

/// Ends the process after this time if it hasn't ended by itself, whatever its threads still do. On its
/// ordinary way out it waits for every worker, also for one that empties a large folder or hangs in a driver.
void endProcessAfter(std::chrono::milliseconds limit, int exitCode);
