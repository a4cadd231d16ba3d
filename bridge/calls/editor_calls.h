// Included before a .def file, it turns rows of `OrvoEditorHandle` into the definitions of their methods.
#include "bridge/calls/call.h"

// One row gives two methods: the one of `EngineApi` encodes and sends, the one of the handle
// forwards to it with itself as receiver. ID, ERROR and RESERVED go unused here, because `call`
// takes them from the operation's `info`.
#define OPERATION(ID, TYPE, NAME, MODE, ERROR, RESULT, PARAMETERS, NAMES, RESERVED)            \
  RETURN_##MODE(RESULT)                                                                        \
      EngineApi::orvoEditorHandle##TYPE(const OrvoEditorHandle& self AFTER_COMMA PARAMETERS) { \
    return call<editor_operation::NAME>(&self AFTER_COMMA NAMES);                              \
  }                                                                                            \
  RETURN_##MODE(RESULT) OrvoEditorHandle::NAME PARAMETERS const {                              \
    return EngineBridge::api().orvoEditorHandle##TYPE(*this AFTER_COMMA NAMES);                \
  }
// Null in the receiver's place makes `encodeCall` write no address before the arguments.
// PARAMETERS and NAMES bring their own parentheses, so they can follow a method's name directly.
#define STATIC_OPERATION(ID, TYPE, NAME, MODE, ERROR, RESULT, PARAMETERS, NAMES, RESERVED) \
  RETURN_##MODE(RESULT) EngineApi::orvoEditorHandle##TYPE PARAMETERS {                     \
    return call<editor_operation::NAME>(nullptr AFTER_COMMA NAMES);                        \
  }                                                                                        \
  RETURN_##MODE(RESULT) OrvoEditorHandle::NAME PARAMETERS {                                \
    return EngineBridge::api().orvoEditorHandle##TYPE NAMES;                               \
  }
