#pragma once

#include "core/state/event_stream.h"

/// While the subscription lives, a notice says so when something waits for room on the disk.
[[nodiscard]] Subscription tellOfFullDisk();
