#pragma once

#include <memory>

#include "ui_kit/views/editor/model/fix_word_timing_dialog_actions.h"
#include "ui_kit/views/editor/model/strings/fix_word_timing_strings.h"

/// Opens the dialog that adjusts a word, in the window that the person uses. The answer is what is to be
/// saved of the word that it showed last; nothing when the dialog was left.
Task<std::optional<FixWordTimingResult>> showFixWordTimingDialog(
    std::shared_ptr<FixWordTimingDialogActions> actions, FixWordTimingDialogStrings strings = {});
