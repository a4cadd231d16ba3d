#pragma once

#include "core/waiting/task.h"
#include "ui_kit/window/speech.h"

/// Says once that what was asked for is back: it leaves the list without a trace.
inline void sayRecovered() { Speech::say(QStringLiteral("Recovered")); }
inline Task<bool> recovering(Task<bool> restoring) {
  const bool isBack = co_await std::move(restoring);
  if (isBack) sayRecovered();
  co_return isBack;
}
