#include "bridge/calls/editor_calls.h"
//
#include "bridge/operations/timeline_operations.def"
