#include "bridge/calls/editor_calls.h"
//
#include "bridge/operations/mix_operations.def"
