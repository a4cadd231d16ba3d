// Records about multitrack sessions.
#pragma once

#include "bridge/wire/wire_types.h"

/// The track whose reverb is being reduced, and how far it is (0 to 1).
struct DereverbProgress {
  QString trackId;
  double fraction = 0;

  bool operator==(const DereverbProgress&) const = default;
  WIRE_FIELDS(trackId, fraction)
};

/// The level of what plays, 0 to 1, and whether it clipped since the last `resetMixClip`.
struct MixMeterReading {
  float left = 0;
  float right = 0;
  bool clipped = false;

  bool operator==(const MixMeterReading&) const = default;
  WIRE_FIELDS(left, right, clipped)
};
