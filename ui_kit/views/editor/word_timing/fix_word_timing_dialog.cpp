/*
 * Shows the dialog that adjusts a word's timing and waits until it is left.
 */
#include "ui_kit/views/editor/word_timing/fix_word_timing_dialog.h"

#include "ui_kit/views/dialogs/ui_helpers.h"
#include "ui_kit/views/editor/word_timing/word_timing_edit.h"
#include "ui_kit/views/overlay/create_view.h"
#include "ui_kit/views/overlay/let_go_after_view.h"

Task<std::optional<FixWordTimingResult>> showFixWordTimingDialog(
    std::shared_ptr<FixWordTimingDialogActions> actions, FixWordTimingDialogStrings strings) {
  const auto edit = std::make_shared<WordTimingEdit>(std::move(actions), std::move(strings));
  // The view gets a bare pointer, so the shared one is held here across the wait.
  co_await UIHelpers::showAdaptiveModal(viewFile("WordTiming", "FixWordTimingDialog"),
                                        {{"edit", QVariant::fromValue(edit.get())}}, 393);
  edit->close();
  letGoAfterView(edit);
  // Leaving without saving gives nothing, whatever was changed.
  co_return edit->state().isToBeSaved ? std::optional(edit->result()) : std::nullopt;
}
