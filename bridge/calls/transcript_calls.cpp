#include "bridge/calls/editor_calls.h"
//
#include "bridge/operations/transcript_operations.def"
