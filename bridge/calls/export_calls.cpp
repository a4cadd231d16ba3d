#include "bridge/calls/editor_calls.h"
//
#include "bridge/operations/export_operations.def"
