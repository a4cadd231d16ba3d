#pragma once

#include <vector>

#include "engine/edit/sound/sound_parts.h"

namespace engine {

/// A level that a piece of music changes to in less, from one of its parts to the next, is heard as a jump.
inline constexpr uint64_t kMusicGlide = 3 * kWorkingRate / 2;

/// What is heard of a frame: so much of the recorded sound, of its background and of its thumps.
struct Shares {
  float sound = 1;
  float background = 0;
  float thumps = 0;

  Shares towards(const Shares& other, float way) const;
  bool operator==(const Shares&) const = default;
};

/// A stretch of a sound in which the shares change evenly from one end to the other.
struct SharesStretch {
  PlaceRange range;
  Shares from, to;

  /// So much of the way from its start to its end.
  Shares between(float way) const { return from == to ? from : from.towards(to, way); }
};

/// What a composition's levels make of a stretch of sound, without a gap. `isSoft`: without its plosives,
/// whatever holds for the others.
std::vector<SharesStretch> sharesIn(PlaceRange range, const SoundParts& parts, const PartLevels& levels,
                                    bool isSoft = false);

/// The parts of some places where the background isn't as loud as the voice before it.
std::vector<PlaceRange> changedBackground(std::span<const PlaceRange> places, const SoundParts& parts,
                                          const PartLevels& levels);

}  // namespace engine
