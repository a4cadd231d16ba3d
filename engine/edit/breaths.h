#pragma once

#include <QString>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "engine/edit/edit_list.h"

namespace engine {

/// A breath that was heard in a recorded pause, in frames of its sound.
struct Breath {
  uint32_t start = 0;
  uint32_t end = 0;
  float confidence = 0;

  uint32_t frames() const { return end - start; }
  /// Others wait for somebody to look at them: no level touches them.
  bool isLikely() const { return confidence >= 0.5f; }
  bool operator==(const Breath&) const = default;
};
/// By the number of the sound (Material), in order. A sound that was searched has an entry, also without any.
using FoundBreaths = std::map<uint32_t, std::vector<Breath>>;

/// How breaths are heard in a composition. Of one that was cut, the list of units tells what is left.
struct BreathMix {
  struct Treatment {
    bool isKept = false;          ///< exempt from the level
    std::optional<float> gainDb;  ///< wins over the level

    bool operator==(const Treatment&) const = default;
  };
  /// By the source of its unit and the first frame there: another scan finds the same breath again.
  using Key = std::pair<uint32_t, uint32_t>;

  QString level = QStringLiteral("off");
  float gainDb = 0;  ///< of the level
  float minConfidence = 0.5f;
  std::map<Key, Treatment> treatments;

  float gainOf(uint32_t source, const Breath& breath) const;
  /// Of a breath without a treatment of its own.
  float levelOf(const Breath& breath) const;
  bool operator==(const BreathMix&) const = default;
};

/// The breaths that lie, also in part, in the pauses of a unit.
std::span<const Breath> breathsIn(const FoundBreaths& found, const Unit& unit);

/// A breath at its place in an edit. One that was shortened ends one silence and begins the next.
struct BreathPlace {
  uint32_t source = 0;  ///< of its unit
  Breath breath;
  uint32_t start = 0;  ///< as the unit counts its frames, at its pace
  uint32_t end = 0;
  uint32_t first = 0;  ///< index of the silence that it begins in
  uint32_t last = 0;   ///< and of the one that it ends in
  uint32_t unitId = 0;
  uint64_t timelineStart = 0;
  uint32_t frames = 0;  ///< that are left; 0: it was removed
  bool isWhole = true;  ///< but for what was cut from its middle
  bool isPending = false;

  uint32_t allFrames() const { return end - start; }
  uint32_t missingFrames() const { return allFrames() - frames; }
};
std::vector<BreathPlace> placesOfBreaths(const EditList& list, const FoundBreaths& found);

}  // namespace engine
