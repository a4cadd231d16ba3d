#include "bridge/calls/editor_calls.h"
//
#include "bridge/operations/media_operations.def"
