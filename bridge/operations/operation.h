// The table of all operations of the engine, as types.
//
// The rows stand in the *.def files beside this one, grouped by subject. What an operation does stands in the
// file of the same name in engine/operations:
//
//   OPERATION(id, Name, name, mode, error, result, (parameters), (their names), (reserved options))
//
// mode      Async: answers later; Sync: blocks the caller, so it must answer at once, whatever else runs
// error     CanFail: a failure reaches the caller as an `EngineException`; NoError: as a bare error
// reserved  how many arguments stand before each option that is always sent absent
//
// A STATIC_OPERATION belongs to a handle type but needs no handle. Whoever includes a .def file defines both
// macros; the application's methods, the engine's dispatch and the interface hash all come from these rows.
// Each row is here a type, for example `editor_operation::saveProject`.
#pragma once

#include <initializer_list>

#include "bridge/handles/multitrack_session.h"
#include "bridge/handles/orvo_editor_handle.h"
#include "bridge/handles/waveform_cache.h"
#include "bridge/records/output_records.h"
#include "bridge/wire/wire_ports.h"

enum class OperationMode { Async, Sync };
enum class OperationError { CanFail, NoError };

/// The options that are always sent absent, by the number of arguments before each.
class ReservedOptions {
 public:
  template <class... Places>
  constexpr explicit ReservedOptions(Places... places) : places_{places...}, count_(sizeof...(places)) {}

  constexpr int after(int arguments) const {
    int found = 0;
    for (int i = 0; i < count_; ++i) found += places_[i] == arguments;
    return found;
  }

 private:
  int places_[4] = {};
  int count_ = 0;
};

struct OperationInfo {
  int id;
  const char* owner;  // the handle type, or empty
  const char* name;
  OperationMode mode;
  OperationError error;
  bool hasReceiver;
  ReservedOptions reserved;
};

/// Ids are below this.
inline constexpr int operationIdLimit = 323;

#define DECLARE_OPERATION(OWNER, RECEIVER, ID, NAME, MODE, ERROR, RESULT, PARAMETERS, RESERVED)            \
  struct NAME {                                                                                            \
    static constexpr OperationInfo info{                                                                   \
        ID, OWNER, #NAME, OperationMode::MODE, OperationError::ERROR, RECEIVER, ReservedOptions RESERVED}; \
    using Signature = RESULT PARAMETERS;                                                                   \
  };

namespace editor_operation {
#define OPERATION(ID, TYPE, NAME, MODE, ERROR, RESULT, PARAMETERS, NAMES, RESERVED) \
  DECLARE_OPERATION("OrvoEditorHandle", true, ID, NAME, MODE, ERROR, RESULT, PARAMETERS, RESERVED)
#define STATIC_OPERATION(ID, TYPE, NAME, MODE, ERROR, RESULT, PARAMETERS, NAMES, RESERVED) \
  DECLARE_OPERATION("OrvoEditorHandle", false, ID, NAME, MODE, ERROR, RESULT, PARAMETERS, RESERVED)
#include "bridge/operations/editor_operations.def"
#undef OPERATION
#undef STATIC_OPERATION
}  // namespace editor_operation

namespace multitrack_operation {
#define OPERATION(ID, TYPE, NAME, MODE, ERROR, RESULT, PARAMETERS, NAMES, RESERVED) \
  DECLARE_OPERATION("MultitrackSession", true, ID, NAME, MODE, ERROR, RESULT, PARAMETERS, RESERVED)
#define STATIC_OPERATION(ID, TYPE, NAME, MODE, ERROR, RESULT, PARAMETERS, NAMES, RESERVED) \
  DECLARE_OPERATION("MultitrackSession", false, ID, NAME, MODE, ERROR, RESULT, PARAMETERS, RESERVED)
#include "bridge/operations/multitrack_operations.def"
#undef OPERATION
#undef STATIC_OPERATION
}  // namespace multitrack_operation

namespace cache_operation {
#define OPERATION(ID, TYPE, NAME, MODE, ERROR, RESULT, PARAMETERS, NAMES, RESERVED) \
  DECLARE_OPERATION("WaveformCache", true, ID, NAME, MODE, ERROR, RESULT, PARAMETERS, RESERVED)
#define STATIC_OPERATION(ID, TYPE, NAME, MODE, ERROR, RESULT, PARAMETERS, NAMES, RESERVED) \
  DECLARE_OPERATION("WaveformCache", false, ID, NAME, MODE, ERROR, RESULT, PARAMETERS, RESERVED)
#include "bridge/operations/waveform_cache_operations.def"
#undef OPERATION
#undef STATIC_OPERATION
}  // namespace cache_operation

namespace engine_operation {
#define OPERATION(ID, TYPE, NAME, MODE, ERROR, RESULT, PARAMETERS, NAMES, RESERVED) \
  DECLARE_OPERATION("", false, ID, NAME, MODE, ERROR, RESULT, PARAMETERS, RESERVED)
#include "bridge/operations/engine_operations.def"
#undef OPERATION
}  // namespace engine_operation
