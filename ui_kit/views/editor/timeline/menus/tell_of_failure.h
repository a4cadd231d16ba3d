#pragma once

#include "core/state/edit_result.h"
#include "core/waiting/task.h"

/// Waits for an edit, and tells the user when nothing came of it.
Task<EditResult> tellOfFailure(Task<EditResult> edit);
