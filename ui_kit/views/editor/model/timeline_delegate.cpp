/*
 * Turns the mark into a cut; the range is copied before clearing.
 */
#include "ui_kit/views/editor/model/timeline_delegate.h"

Task<EditResult> TimelineDelegate::cutMarkedRange() {
  const auto range = mark_.range();
  if (!range) co_return EditResult::NothingToDo;
  mark_.clear();
  co_return co_await cutTimeRange(*range);
}
