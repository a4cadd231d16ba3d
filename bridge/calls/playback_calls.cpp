#include "bridge/calls/editor_calls.h"
//
#include "bridge/operations/playback_operations.def"
