// Turns the rows of the operation table into declarations of methods.
#pragma once

#include "core/waiting/task.h"

#define RETURN_Async(RESULT) Task<RESULT>
#define RETURN_Sync(RESULT) RESULT

/// The content of a list in parentheses, with a comma before it unless it is empty.
#define AFTER_COMMA(...) __VA_OPT__(, ) __VA_ARGS__
