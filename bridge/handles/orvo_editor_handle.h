// An edited project in the engine, with one method for each of its operations.
//
// All methods are called on the main thread. An Async one returns at once; its task ends when the engine has
// answered, or fails with `EngineException` (the engine refused), `EnginePanicException` or `BridgeError`.
#pragma once

#include "bridge/handles/operation_methods.h"
#include "bridge/records/breath_records.h"
#include "bridge/records/composition_records.h"
#include "bridge/records/effect_records.h"
#include "bridge/records/playback_records.h"
#include "bridge/records/project_records.h"
#include "bridge/records/separation_records.h"
#include "bridge/records/speech_records.h"
#include "bridge/records/transcript_records.h"
#include "bridge/records/waveform_export_records.h"
#include "bridge/wire/engine_handle.h"
#include "bridge/wire/wire_ports.h"

class WaveformCache;
struct ImportedRecording;

class OrvoEditorHandle : public EngineHandle {
 public:
  static constexpr HandleKind kind = HandleKind::OrvoEditorHandle;
  OrvoEditorHandle() = default;
  explicit OrvoEditorHandle(EngineHandle handle) : EngineHandle(std::move(handle)) {}

#define OPERATION(ID, TYPE, NAME, MODE, ERROR, RESULT, PARAMETERS, NAMES, RESERVED) \
  RETURN_##MODE(RESULT) NAME PARAMETERS const;
#define STATIC_OPERATION(ID, TYPE, NAME, MODE, ERROR, RESULT, PARAMETERS, NAMES, RESERVED) \
  static RETURN_##MODE(RESULT) NAME PARAMETERS;
#include "bridge/operations/editor_operations.def"
#undef OPERATION
#undef STATIC_OPERATION
};

/// A project made from a recording, and the files that the engine wrote for it.
struct ImportedRecording {
  OrvoEditorHandle handle;
  WireList<SavedFile> savedFiles;

  bool operator==(const ImportedRecording&) const = default;
  WIRE_FIELDS(handle, savedFiles)
};
