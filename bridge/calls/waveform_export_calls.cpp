#include "bridge/calls/editor_calls.h"
//
#include "bridge/operations/waveform_export_operations.def"
