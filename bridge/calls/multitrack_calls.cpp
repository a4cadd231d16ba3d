/*
 * Turns the rows of the multitrack table into method definitions, a pair for each row: the
 * session's method forwards to `EngineApi`, which encodes the call and sends it.
 */
#include "bridge/calls/call.h"

// The session goes along as the receiver, so a disposed one is refused before anything is written,
// and its address stands ahead of the arguments.
#define OPERATION(ID, TYPE, NAME, MODE, ERROR, RESULT, PARAMETERS, NAMES, RESERVED)              \
  RETURN_##MODE(RESULT)                                                                          \
      EngineApi::multitrackSession##TYPE(const MultitrackSession& self AFTER_COMMA PARAMETERS) { \
    return call<multitrack_operation::NAME>(&self AFTER_COMMA NAMES);                            \
  }                                                                                              \
  RETURN_##MODE(RESULT) MultitrackSession::NAME PARAMETERS const {                               \
    return EngineBridge::api().multitrackSession##TYPE(*this AFTER_COMMA NAMES);                 \
  }
// No session exists for these yet, or none is needed: the receiver is null and the arguments come
// first.
#define STATIC_OPERATION(ID, TYPE, NAME, MODE, ERROR, RESULT, PARAMETERS, NAMES, RESERVED) \
  RETURN_##MODE(RESULT) EngineApi::multitrackSession##TYPE PARAMETERS {                    \
    return call<multitrack_operation::NAME>(nullptr AFTER_COMMA NAMES);                    \
  }                                                                                        \
  RETURN_##MODE(RESULT) MultitrackSession::NAME PARAMETERS {                               \
    return EngineBridge::api().multitrackSession##TYPE NAMES;                              \
  }
#include "bridge/operations/multitrack_operations.def"
