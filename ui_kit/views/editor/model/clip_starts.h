#pragma once

#include <QString>
#include <utility>
#include <vector>

#include "core/values/units.h"

/// Where clips of background music begin on the timeline, by their ids.
using ClipStarts = std::vector<std::pair<QString, Seconds>>;
