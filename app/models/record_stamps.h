#pragma once

#include <algorithm>

#include "core/values/new_id.h"
#include "core/values/time_format_utils.h"

/// The present time as rows hold it.
inline QString storedNow() { return TimeFormatUtils::toStored(QDateTime::currentDateTimeUtc()); }

/// The time of a change as rows hold it: always later than what was changed, whatever this computer's clock
/// says. So the newest of several versions is found.
inline QString storedAfter(const QString& before, const QDateTime& time = QDateTime::currentDateTimeUtc()) {
  const auto last = TimeFormatUtils::parseStored(before);
  return TimeFormatUtils::toStored(last ? std::max(time, last->addMSecs(1)) : time);
}
