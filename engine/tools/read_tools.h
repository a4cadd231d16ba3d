#pragma once

#include "engine/export/effected_sound.h"
#include "engine/media/job.h"
#include "engine/tools/heard_edit.h"

namespace engine {

/// What a tool needs that listens to the sound.
struct Listening {
  Job& job;
  ExportEffects effects;
};

/// Answers a reading tool whose arguments are as the table wants them. Throws ToolError.
Json answerRead(std::string_view tool, const HeardEdit& edit, const Json& arguments,
                const Listening& listening);

}  // namespace engine
