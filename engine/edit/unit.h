#pragma once

#include <algorithm>
#include <cstdint>

namespace engine {

enum UnitFlag : uint16_t {
  kSilence = 1,
  kParagraphStart = 2,
  kImported = 4,
  kPendingInsert = 8,
  kPendingDelete = 16,
  kMusic = 32,  ///< music plays under it that hasn't been separated
};

/// One piece of the edit: a spoken word, a silence, or a stretch of imported sound. Plain data, small on
/// purpose: a recording has hundreds of thousands.
struct Unit {
  uint32_t id = 0;      ///< stays while the unit exists, also when it moves
  uint32_t source = 0;  ///< where its sound comes from (Material); 0: no sound at all
  uint32_t start = 0;   ///< its first frame there
  uint32_t frames = 0;  ///< its length
  uint32_t text = 0;    ///< a word's text (Material); of a silence: how many of its frames are recorded
  uint32_t group = 0;   ///< the pending edit that proposes to insert or delete it; 0: none
  uint16_t speaker = 0;
  uint16_t flags = 0;
  float gainDb = 0;

  bool is(UnitFlag flag) const { return flags & flag; }
  void set(UnitFlag flag, bool on) { flags = uint16_t(on ? flags | flag : flags & ~flag); }
  /// Makes it part of a pending edit, and takes it out again.
  void propose(uint32_t pendingGroup, UnitFlag what) {
    group = pendingGroup;
    set(what, true);
  }
  void settle() {
    group = 0;
    set(kPendingInsert, false);
    set(kPendingDelete, false);
  }
  /// Pending edits are heard as if they were accepted.
  uint32_t heardFrames() const { return is(kPendingDelete) ? 0 : frames; }

  /// How many frames its source has for it. A silence that was made longer than it was recorded ends in none.
  uint32_t recordedFrames() const { return source == 0 ? 0 : is(kSilence) ? std::min(text, frames) : frames; }
  /// Keeps `count` frames from `from` on.
  void crop(uint32_t from, uint32_t count) {
    const uint32_t recorded = std::min(from, recordedFrames());
    if (is(kSilence)) text -= std::min(text, from);
    start += recorded;
    frames = count;
  }

  bool operator==(const Unit&) const = default;
};
static_assert(sizeof(Unit) == 32);

}  // namespace engine
