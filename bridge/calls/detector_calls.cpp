#include "bridge/calls/editor_calls.h"
//
#include "bridge/operations/detector_operations.def"
