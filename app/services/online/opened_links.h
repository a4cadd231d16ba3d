#pragma once

#include <QString>

#include "core/state/event_stream.h"

/// The links and files with which the running program is opened, one event each. The program's start feeds
/// it.
inline EventStream<QString>& openedLinks() {
  static EventStream<QString> links;
  return links;
}
