#include "bridge/calls/editor_calls.h"
//
#include "bridge/operations/breath_operations.def"
