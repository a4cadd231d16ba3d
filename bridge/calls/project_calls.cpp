#include "bridge/calls/editor_calls.h"
//
#include "bridge/operations/project_operations.def"
