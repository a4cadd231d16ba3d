#pragma once

#include <stdexcept>

/// A change of tracks that became a recording on another device meanwhile: it can't be stored.
struct MixedElsewhere : std::runtime_error {
  MixedElsewhere()
      : std::runtime_error("Track timing was locked on another device. Reopen the multitrack recording.") {}
};
