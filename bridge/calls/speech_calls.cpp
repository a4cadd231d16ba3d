#include "bridge/calls/editor_calls.h"
//
#include "bridge/operations/speech_operations.def"
