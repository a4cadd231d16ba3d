#pragma once

#include "core/waiting/task.h"
#include "ui_kit/window/speech.h"

/// Says once that what was asked for is back: it leaves the list without a trace.
inline Task<bool> recovering(Task<bool> restoring) {
  const bool isBack = co_await std::move(restoring);
  if (isBack) Speech::say(QStringLiteral("Recovered"));
  co_return isBack;
}
