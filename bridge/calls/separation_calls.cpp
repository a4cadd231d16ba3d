#include "bridge/calls/editor_calls.h"
//
#include "bridge/operations/separation_operations.def"
