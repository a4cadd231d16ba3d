/*
 * Starts from Failed, so an edit that throws a std::exception is logged and then reported like one
 * that returns Failed or Refused; the caller gets a result.
 */
#include "ui_kit/views/editor/timeline/menus/tell_of_failure.h"

#include "ui_kit/views/toasts/orvo_toast.h"

Task<EditResult> tellOfFailure(Task<EditResult> edit) {
  EditResult result = EditResult::Failed;
  try {
    result = co_await edit;
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("VideoTimeline: an edit failed"), error);
  }
  if (result == EditResult::Failed || result == EditResult::Refused)
    OrvoToast::show(QStringLiteral("Could not apply that change"), {.type = OrvoToastType::Error});
  co_return result;
}
