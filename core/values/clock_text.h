#pragma once

#include "core/values/time_format_utils.h"

/// A place in a recording as people name it: "1:05", or "1:02:05"
inline QString clockText(double milliseconds) {
  const QString time = TimeFormatUtils::formatAudioTime(milliseconds / 1000);
  return time.startsWith(u'0') ? time.sliced(1) : time;
}
