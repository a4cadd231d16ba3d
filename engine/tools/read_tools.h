#pragma once

#include "engine/media/job.h"
#include "engine/tools/heard_edit.h"

namespace engine {

/// Answers a reading tool whose arguments are as the table wants them. Throws ToolError.
Json answerRead(std::string_view tool, const HeardEdit& edit, const Json& arguments, Job& job);

}  // namespace engine
