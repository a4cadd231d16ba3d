#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <vector>

#include "engine/media/pace.h"
#include "engine/media/working_form.h"

namespace engine {

enum UnitFlag : uint16_t {
  kSilence = 1,
  kParagraphStart = 2,
  kImported = 4,
  kPendingInsert = 8,
  kPendingDelete = 16,
  kMusic = 32,       ///< music plays under it that hasn't been separated
  kPace = 255 << 6,  ///< Unit::pace()
  /// A word that holds several stretches of sound, such as one that took over those on both sides of a cut.
  kHasPieces = 1 << 14,
  /// A word that took over the sound of several, with a pause between them.
  kHoldsPause = 1 << 15,
  /// The transcript has the others, too.
  kOfSoundOnly = kPace | kHasPieces | kHoldsPause,
};

/// A unit's source: the number of its sound (Material), and above that which copy of it this is. Number 0
/// stands for none.
constexpr uint32_t kMostSounds = 1 << 16;
constexpr uint32_t soundNumber(uint32_t source) { return source % kMostSounds; }
constexpr uint32_t copyOf(uint32_t source, uint32_t copy) { return soundNumber(source) + copy * kMostSounds; }
constexpr uint32_t copyAfter(uint32_t copy) { return copy % (kMostSounds - 1) + 1; }

/// How much of the end of a pause stays when that gets as long as this: half of it, but never the 100 ms in
/// which the next word may have begun.
constexpr uint32_t tailOf(uint32_t frames) {
  return std::max(frames - frames / 2, std::min(frames, 100 * kFramesPerMillisecond));
}

/// One piece of the edit: a spoken word, a silence, or a stretch of imported sound. Plain data, small on
/// purpose: a recording has hundreds of thousands.
struct Unit {
  uint32_t id = 0;          ///< stays while the unit exists, also when it moves
  uint32_t source = 0;      ///< where its sound comes from: soundNumber(); 0: no sound at all
  uint32_t start = 0;       ///< its first frame there, at its own pace; of a word with pieces: their number
  uint32_t frames = 0;      ///< its length
  uint32_t text = 0;        ///< a word's text (Material); of a silence: how many frames of it were recorded
  uint32_t group : 30 = 0;  ///< the pending edit that proposes to insert or delete it; 0: none
  uint32_t isHeir : 1 = 0;  ///< what was taken before it changed whether it begins a paragraph
  uint32_t isSoft : 1 = 0;  ///< its plosives are taken out; of a word with pieces: of any of them
  uint16_t speaker = 0;
  uint16_t flags = 0;
  float gainDb = 0;

  bool is(UnitFlag flag) const { return flags & flag; }
  void set(UnitFlag flag, bool on) { flags = uint16_t(on ? flags | flag : flags & ~flag); }
  void beginParagraph(bool begins) {
    set(kParagraphStart, begins);
    isHeir = 0;
  }
  /// Another unit that has gone, or comes back, changes whether it begins one.
  void handParagraphOn() {
    set(kParagraphStart, !is(kParagraphStart));
    isHeir = !isHeir;
  }
  /// Whether it does when all others are there.
  bool beginsParagraph() const { return is(kParagraphStart) != (isHeir != 0); }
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
  Pace pace() const { return {(flags & kPace) == 0 ? 100u : uint32_t(flags & kPace) >> 6}; }
  /// The same sound at another pace.
  void setPace(Pace pace);

  /// Pending edits are heard as if they were accepted.
  uint32_t heardFrames() const { return is(kPendingDelete) ? 0 : frames; }

  /// How many of its frames its source has. A silence that was made longer than it was recorded ends in none.
  uint32_t recordedFrames() const { return source == 0 ? 0 : is(kSilence) ? std::min(text, frames) : frames; }
  /// How far it reaches in its source, with what isn't heard of it.
  uint32_t sourceFrames() const { return source == 0 ? 0 : is(kSilence) ? text : frames; }
  /// The frames of its source that these are, whatever its pace is.
  uint32_t soundStart() const { return uint32_t(pace().recorded(start)); }
  uint32_t soundEnd() const { return uint32_t(pace().recorded(uint64_t(start) + sourceFrames())); }
  /// What has a place in a source, a speaker and a gain: nearly always itself. A word with pieces has the
  /// source, speaker and gain of the first that is recorded.
  std::span<const Unit> sounds() const { return is(kHasPieces) ? piecesOf(*this) : std::span(this, 1); }
  const Unit& firstSound() const {
    const auto first = std::ranges::find_if(sounds(), [](const Unit& sound) { return sound.source != 0; });
    return first == sounds().end() ? *this : *first;
  }
  /// A silence that was made shorter than it was recorded lacks its middle: the word before it ends, and the
  /// one behind it begins, as they were recorded.
  bool lacksMiddle() const { return is(kSilence) && source != 0 && frames < text; }
  /// Whether all that is heard of it was recorded in one go.
  bool isOneStretch() const { return !is(kHasPieces) && !lacksMiddle(); }
  /// Calls use(part, offset) for it, or for each stretch of sound that it consists of.
  template <class Use>
  void forEachPart(Use use) const {
    if (isOneStretch()) return use(*this, 0u);
    if (is(kHasPieces)) {
      uint32_t offset = 0;
      for (Unit part : sounds()) {
        part.id = id;
        part.text = text;
        part.group = group;
        part.flags |= uint16_t(flags & (kPendingInsert | kPendingDelete | kMusic));
        use(part, offset);
        offset += part.frames;
      }
      return;
    }
    const uint32_t tail = tailOf(frames);
    Unit part = *this;
    part.frames = part.text = frames - tail;
    if (part.frames > 0) use(part, 0u);
    part.start = start + text - tail;
    part.frames = part.text = tail;
    if (part.frames > 0) use(part, frames - tail);
  }

  /// Keeps `count` frames from `from` on. Only for one stretch: partsOf() serves all.
  void crop(uint32_t from, uint32_t count) {
    const uint32_t recorded = std::min(from, recordedFrames());
    if (is(kSilence)) text = std::min(text - std::min(text, from), count);
    start += recorded;
    frames = count;
  }

  bool operator==(const Unit&) const = default;

 private:
  static std::span<const Unit> piecesOf(const Unit& word);
};
static_assert(sizeof(Unit) == 32);

/// The word with all the sound of some units, one after the other. Each stretch sounds as it did.
Unit withSoundOf(std::span<const Unit> units, Unit word);

/// Lets change(sound) give all the sound of a unit another source, speaker or gain.
template <class Change>
void changeSound(Unit& unit, Change change) {
  if (!unit.is(kHasPieces)) return change(unit);
  std::vector<Unit> pieces(unit.sounds().begin(), unit.sounds().end());
  for (Unit& piece : pieces) change(piece);
  unit = withSoundOf(pieces, unit);
}

/// What is heard of a unit in `count` frames from `from` on, stretch by stretch. All have its id.
inline std::vector<Unit> partsOf(const Unit& unit, uint32_t from, uint32_t count) {
  std::vector<Unit> parts;
  unit.forEachPart([&](Unit part, uint32_t offset) {
    const uint32_t first = std::max(from, offset), end = std::min(from + count, offset + part.frames);
    if (first >= end) return;
    part.crop(first - offset, end - first);
    parts.push_back(part);
  });
  return parts;
}

}  // namespace engine
