#pragma once

#include <QString>

#include "core/values/units.h"

/// The length of a pause as the transcript writes it: "0.4s", "12s".
QString pauseLabel(Milliseconds length);
