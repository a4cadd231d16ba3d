// The functions of the engine that need no project: panics, music detection, the audio output, storage.
#pragma once

#include "bridge/handles/operation_methods.h"
#include "bridge/records/output_records.h"
#include "bridge/records/project_records.h"

#define OPERATION(ID, TYPE, NAME, MODE, ERROR, RESULT, PARAMETERS, NAMES, RESERVED) \
  RETURN_##MODE(RESULT) NAME PARAMETERS;
#include "bridge/operations/engine_operations.def"
#undef OPERATION
