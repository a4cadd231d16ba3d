#pragma once

#include "bridge/wire/engine_failures.h"
#include "ui_kit/views/editor/model/strings/editor_strings.h"
#include "ui_kit/views/toasts/orvo_toast.h"

/// Says that the computer has no sound, when that is why nothing plays.
inline void explainSilence(const std::exception& failure, const EditorStrings& strings = {}) {
  if (!isFailure(failure, kNoAudioOutput)) return;
  // A notice shows two lines at most, unless its first sentence is the title.
  const qsizetype end = strings.noAudioOutput.indexOf(QLatin1String(". ")) + 1;
  OrvoToast::show(strings.noAudioOutput.mid(end).trimmed(),
                  {.type = OrvoToastType::Error, .title = strings.noAudioOutput.left(end)});
}
