// The engine's session for one multitrack preparation, with one method for each of its operations.
#pragma once

#include "bridge/handles/operation_methods.h"
#include "bridge/records/multitrack_records.h"
#include "bridge/records/waveform_export_records.h"
#include "bridge/wire/engine_handle.h"

class WaveformCache;

// The operation table declares the methods. A row with mode Async and result X becomes a method
// returning Task<X>, one with Sync returns X itself.
class MultitrackSession : public EngineHandle {
 public:
  // Selects the counting functions in EngineWire::countsOf. The number also goes into the
  // interface hash, so renumbering the kinds changes the hash.
  static constexpr HandleKind kind = HandleKind::MultitrackSession;
  MultitrackSession() = default;
  explicit MultitrackSession(EngineHandle handle) : EngineHandle(std::move(handle)) {}

#define OPERATION(ID, TYPE, NAME, MODE, ERROR, RESULT, PARAMETERS, NAMES, RESERVED) \
  RETURN_##MODE(RESULT) NAME PARAMETERS const;
#define STATIC_OPERATION(ID, TYPE, NAME, MODE, ERROR, RESULT, PARAMETERS, NAMES, RESERVED) \
  static RETURN_##MODE(RESULT) NAME PARAMETERS;
#include "bridge/operations/multitrack_operations.def"
#undef OPERATION
#undef STATIC_OPERATION
};
