// Every operation of the engine as a method. The handles' own methods and the functions of engine_functions.h
// are what callers use; they end here.
#pragma once

#include <memory>

#include "bridge/handles/multitrack_session.h"
#include "bridge/handles/orvo_editor_handle.h"
#include "bridge/handles/waveform_cache.h"
#include "bridge/records/output_records.h"

struct EngineBinding;
class EngineWire;

class EngineApi {
 public:
  /// Not connected: every operation fails, because the bridge has not been initialised.
  EngineApi();
  explicit EngineApi(std::unique_ptr<EngineBinding> binding);
  ~EngineApi();

#define OPERATION(ID, TYPE, NAME, MODE, ERROR, RESULT, PARAMETERS, NAMES, RESERVED) \
  RETURN_##MODE(RESULT) orvoEditorHandle##TYPE(const OrvoEditorHandle& self AFTER_COMMA PARAMETERS);
#define STATIC_OPERATION(ID, TYPE, NAME, MODE, ERROR, RESULT, PARAMETERS, NAMES, RESERVED) \
  RETURN_##MODE(RESULT) orvoEditorHandle##TYPE PARAMETERS;
#include "bridge/operations/editor_operations.def"
#undef OPERATION
#undef STATIC_OPERATION

#define OPERATION(ID, TYPE, NAME, MODE, ERROR, RESULT, PARAMETERS, NAMES, RESERVED) \
  RETURN_##MODE(RESULT) multitrackSession##TYPE(const MultitrackSession& self AFTER_COMMA PARAMETERS);
#define STATIC_OPERATION(ID, TYPE, NAME, MODE, ERROR, RESULT, PARAMETERS, NAMES, RESERVED) \
  RETURN_##MODE(RESULT) multitrackSession##TYPE PARAMETERS;
#include "bridge/operations/multitrack_operations.def"
#undef OPERATION
#undef STATIC_OPERATION

#define OPERATION(ID, TYPE, NAME, MODE, ERROR, RESULT, PARAMETERS, NAMES, RESERVED) \
  RETURN_##MODE(RESULT) waveformCache##TYPE(const WaveformCache& self AFTER_COMMA PARAMETERS);
#define STATIC_OPERATION(ID, TYPE, NAME, MODE, ERROR, RESULT, PARAMETERS, NAMES, RESERVED) \
  RETURN_##MODE(RESULT) waveformCache##TYPE PARAMETERS;
#include "bridge/operations/waveform_cache_operations.def"
#undef OPERATION
#undef STATIC_OPERATION

#define OPERATION(ID, TYPE, NAME, MODE, ERROR, RESULT, PARAMETERS, NAMES, RESERVED) \
  RETURN_##MODE(RESULT) NAME PARAMETERS;
#include "bridge/operations/engine_operations.def"
#undef OPERATION

 private:
  template <class Operation, class... Values>
  auto call(const EngineHandle* receiver, const Values&... values);

  /// Throws when the bridge has not been initialised.
  const EngineBinding& binding() const;

  std::unique_ptr<EngineBinding> binding_;
  std::unique_ptr<EngineWire> wire_;
};
