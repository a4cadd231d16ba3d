#include "bridge/calls/editor_calls.h"
//
#include "bridge/operations/effect_operations.def"
