#pragma once

#include <map>
#include <optional>

#include "engine/edit/editor.h"

namespace engine {

/// What is heard and drawn while a control is dragged. It lies over the edit and is no part of it: nothing of
/// it is saved, exported or taken back. What it names but the edit no longer has is left out.
struct Preview {
  struct Gain {
    uint32_t unitId = 0;
    float gainDb = 0;
  };
  /// In frames of the word's source.
  struct Timing {
    uint32_t unitId = 0;
    uint32_t start = 0;
    uint32_t frames = 0;
  };

  /// Another take of a spoken correction that waits in a pending group.
  struct Take {
    uint64_t group = 0;
    std::vector<Unit> units;
  };

  std::optional<Gain> gain;
  std::optional<Timing> timing;
  std::optional<Take> take;
  std::map<uint16_t, float> speakerDb;  ///< by speaker number (Material)
  std::map<uint16_t, float> speakerAngles;
  std::optional<PartLevels> levels;
  std::map<QString, float> clipDb;  ///< by the id of a clip of music

  Snapshot over(Snapshot edit) const;
};

}  // namespace engine
