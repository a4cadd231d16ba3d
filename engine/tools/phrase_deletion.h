#pragma once

#include "engine/tools/edit_tools.h"

namespace engine {

/// The tool "delete_phrases": every place where one of many phrases is said.
ToolPlan deletePhrases(const HeardEdit& edit, const Json& arguments);

}  // namespace engine
