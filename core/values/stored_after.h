#pragma once

#include <algorithm>

#include "core/values/time_format_utils.h"

/// The time of a change as rows hold it: always later than what was changed, whatever a clock says. So the
/// newest of several versions is found.
inline QString storedAfter(const QString& before, const QDateTime& time) {
  const auto last = TimeFormatUtils::parseStored(before);
  return TimeFormatUtils::toStored(last ? std::max(time, last->addMSecs(1)) : time);
}
