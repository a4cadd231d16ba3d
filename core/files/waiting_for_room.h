#pragma once

#include "core/state/event_stream.h"

/// Tells that something found no room on the disk, each time it is tried. On the user-interface thread.
inline EventStream<>& waitingForRoom() {
  static EventStream<> events;
  return events;
}
