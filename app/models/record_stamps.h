#pragma once

#include "core/values/new_id.h"
#include "core/values/time_format_utils.h"

/// The present time as rows hold it.
inline QString storedNow() { return TimeFormatUtils::toStored(QDateTime::currentDateTimeUtc()); }
