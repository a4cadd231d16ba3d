#pragma once

#include "engine/tools/heard_edit.h"

namespace engine {

/// What an editing tool would stage, all or none.
struct ToolPlan {
  QString groupName;  ///< empty: the tool's own name
  StepKind kind = StepKind::Delete;
  std::vector<Editor::Draft> drafts;  ///< a pending group each
  QString description;                ///< a sentence for the user, about what was staged
  QString reasonForNothing;
  uint64_t skippedPending = 0;  ///< units that wait in other groups
  uint64_t skippedMusic = 0;    ///< cuts through music that hasn't been separated
  Json details = Json::object();
};

/// Adds a group that deletes a stretch, unless nothing of it can go.
void addCut(const HeardEdit& edit, const Stretch& stretch, ToolPlan& plan);

/// Plans a call whose arguments are as the table wants them. Listens to no sound. Throws ToolError.
ToolPlan planEdit(std::string_view tool, const HeardEdit& edit, const Json& arguments);

/// What `shorten_pauses` would do with these arguments.
struct ShortenedPauses {
  uint64_t count = 0;
  uint64_t removedFrames = 0;
  uint64_t sounding = 0;  ///< that are as long, but something is heard in them
};
ShortenedPauses previewShortenPauses(const HeardEdit& edit, const Json& arguments);

/// Stages the plan and tells what became of it, as the result of a call.
Json stage(Editor& editor, std::string_view tool, const ToolPlan& plan);

}  // namespace engine
