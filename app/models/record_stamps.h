#pragma once

#include <QUuid>

#include "core/values/time_format_utils.h"

/// The id of a new row: a random UUID without braces.
inline QString newRowId() { return QUuid::createUuid().toString(QUuid::WithoutBraces); }

/// The present time as rows hold it.
inline QString storedNow() { return TimeFormatUtils::toStored(QDateTime::currentDateTimeUtc()); }
