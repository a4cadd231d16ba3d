// The entry points as functions that can be called by name.
#pragma once

#include "bridge/entry_points.h"

extern "C" {
#define DECLARE_ENTRY(RESULT, NAME, PARAMETERS) ENGINE_EXPORT RESULT NAME PARAMETERS;
ENGINE_ENTRY_POINTS(DECLARE_ENTRY)
#undef DECLARE_ENTRY
}
