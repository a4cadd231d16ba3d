#pragma once

#include "core/reports/logger.h"
#include "core/state/preferences.h"

/// Reads with `read`; what can't be read is logged as `failure` and gives `otherwise`.
///
///   theme = readPreference([&] { return preferences.text("theme_mode"); }, "Failed to load theme
///   preference");
template <class Read>
std::invoke_result_t<Read> readPreference(Read read, const char* failure,
                                          std::invoke_result_t<Read> otherwise = {}) {
  try {
    return read();
  } catch (const std::exception& error) {
    AppLogger::warning(QString::fromUtf8(failure), error);
    return otherwise;
  }
}
