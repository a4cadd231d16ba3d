#include "bridge/calls/editor_calls.h"
//
#include "bridge/operations/composition_operations.def"
