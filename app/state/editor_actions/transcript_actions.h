#pragma once

#include <QList>
#include <optional>

#include "core/values/units.h"

// Arguments of the direct edits, "editor.delete_range" and the others. "editor.cut_time_range" takes a
// TimeRange.

struct DeleteRangeArgs {
  QList<quint64> indices;
  std::optional<quint64> parkAtIndexAfterEdit = {};
};

/// A silence behind a unit, or the length of one that is there.
struct SilenceEditArgs {
  quint64 stateIndex = 0;
  Milliseconds duration{500};
};
