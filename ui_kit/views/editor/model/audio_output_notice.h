#pragma once

#include "ui_kit/views/editor/model/editor_strings.h"
#include "ui_kit/views/toasts/orvo_toast.h"

/// Says that the computer has no sound, when that is why nothing plays.
inline void explainSilence(const std::exception& failure, const EditorStrings& strings = {}) {
  if (QString::fromUtf8(failure.what()).contains(QLatin1String("Audio output not available")))
    OrvoToast::show(strings.noAudioOutput, {.type = OrvoToastType::Error});
}
