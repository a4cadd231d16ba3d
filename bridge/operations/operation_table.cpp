/*
 * Gathers the `info` of the operation types into one array by including the .def files again, with
 * OPERATION redefined before each to name the matching namespace.
 */
#include "bridge/operations/operation_table.h"

#include "bridge/operations/operation.h"

std::span<const OperationInfo* const> allOperations() {
  // Static, so the returned span stays valid. STATIC_OPERATION expands to whichever OPERATION is
  // current.
  static constexpr const OperationInfo* all[] = {
#define STATIC_OPERATION OPERATION
#define OPERATION(ID, TYPE, NAME, ...) &editor_operation::NAME::info,
#include "bridge/operations/editor_operations.def"
#undef OPERATION
#define OPERATION(ID, TYPE, NAME, ...) &multitrack_operation::NAME::info,
#include "bridge/operations/multitrack_operations.def"
#undef OPERATION
#define OPERATION(ID, TYPE, NAME, ...) &cache_operation::NAME::info,
#include "bridge/operations/waveform_cache_operations.def"
#undef OPERATION
#define OPERATION(ID, TYPE, NAME, ...) &engine_operation::NAME::info,
#include "bridge/operations/engine_operations.def"
#undef OPERATION
#undef STATIC_OPERATION
  };
  return all;
}
