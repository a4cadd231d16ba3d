#include "bridge/calls/editor_calls.h"
//
#include "bridge/operations/assistant_operations.def"
