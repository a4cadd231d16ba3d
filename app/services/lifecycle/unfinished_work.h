#pragma once

#include "app/services/lifecycle/quit_save_flusher.h"

/// All is saved but for what was asked for last: that takes its time. A flush throws it, and goes on with
/// that until it is given up.
struct UnfinishedWork : std::runtime_error {
  UnfinishedWork() : std::runtime_error(kReason) {}
  static bool isWhy(const FailedSave& save) { return save.reason == QLatin1String(kReason); }

 private:
  static constexpr auto kReason = "something that was asked for takes its time";
};
