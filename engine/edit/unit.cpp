/*
 * Changes the pace of a unit and joins the sound of several units into one word. A word whose
 * sound is in one stretch holds it in its own fields; one with several pieces holds their number
 * in Pieces, a table for the whole program that only grows.
 */
#include "engine/edit/unit.h"

#include <cstring>
#include <map>
#include <mutex>

#include "engine/edit/append_only.h"
#include "engine/media/engine_error.h"

namespace engine {

namespace {

/// The pieces of all words that have some, by their numbers. Lists, steps of the history and snapshots of any
/// thread refer to them: they stay until the program ends.
class Pieces {
 public:
  static Pieces& instance() {
    static auto* const pieces = new Pieces;
    return *pieces;
  }

  // Takes no lock. A number stays good because nothing is ever removed.
  std::span<const Unit> operator[](uint32_t number) const { return all_[number]; }

  // Equal pieces get the same number. The stored span points into the key of the map, which
  // std::map never moves.
  uint32_t numberOf(std::vector<Unit> pieces) {
    std::lock_guard lock(mutex_);
    const auto [known, isNew] = numbers_.try_emplace(std::move(pieces), all_.size());
    if (isNew) all_.add(known->first);
    return known->second;
  }

 private:
  struct IsBefore {
    // Any fixed order will do. Sizes are compared first, so memcmp only sees lists of equal
    // length.
    bool operator()(const std::vector<Unit>& a, const std::vector<Unit>& b) const {
      return a.size() != b.size() ? a.size() < b.size()
                                  : std::memcmp(a.data(), b.data(), a.size() * sizeof(Unit)) < 0;
    }
  };

  std::mutex mutex_;
  std::map<std::vector<Unit>, uint32_t, IsBefore> numbers_;
  AppendOnly<std::span<const Unit>> all_;
};

}  // namespace

std::span<const Unit> Unit::piecesOf(const Unit& word) { return Pieces::instance()[word.start]; }

void Unit::setPace(Pace next) {
  if (is(kHasPieces)) return changeSound(*this, [=](Unit& piece) { piece.setPace(next); });
  // 48000 frames at 100 percent become 32000 at 150.
  const auto scaled = [percent = pace().percent, next](uint64_t played) {
    return played * percent / next.percent;
  };
  // Both ends are converted from their places in the sound, not from the rounded values of the old
  // pace, so rounding doesn't add up over several changes.
  const uint64_t first = source == 0 ? start : next.played(soundStart());
  const uint64_t length = source == 0 ? scaled(frames) : next.played(soundEnd()) - first;
  // A pause whose length differs from its recorded part is scaled by itself; text then keeps the
  // recorded length.
  const uint64_t heard = is(kSilence) && frames != text ? scaled(frames) : length;
  if (first + std::max(length, heard) > UINT32_MAX) throw EngineError("The sound would be too long");
  start = uint32_t(first);
  frames = uint32_t(heard);
  if (is(kSilence) && source != 0) text = uint32_t(length);
  flags = uint16_t((flags & ~kPace) | (next.isPlain() ? 0 : next.percent << 6));
}

Unit withSoundOf(std::span<const Unit> units, Unit word) {
  std::vector<Unit> pieces;
  const auto add = [&](const Unit& from, uint32_t source, uint32_t start, uint32_t frames) {
    if (frames == 0) return;
    const bool holdsPause = from.is(kSilence) || from.is(kHoldsPause);
    Unit* const last = pieces.empty() ? nullptr : &pieces.back();
    // What continues the last piece with the same properties lengthens it. Silence without a
    // source always fits on.
    if (last != nullptr && last->source == source && last->pace() == from.pace() &&
        last->isSoft == from.isSoft && last->speaker == from.speaker && last->gainDb == from.gainDb &&
        (source == 0 || last->start + last->frames == start)) {
      last->frames += frames;
      last->set(kHoldsPause, holdsPause || last->is(kHoldsPause));
      return;
    }
    pieces.push_back({.source = source,
                      .start = start,
                      .frames = frames,
                      .isSoft = from.isSoft,
                      .speaker = from.speaker,
                      .flags = uint16_t((from.flags & kPace) | (holdsPause ? kHoldsPause : 0)),
                      .gainDb = from.gainDb});
  };
  for (const Unit& unit : units) {
    unit.forEachPart([&](const Unit& part, uint32_t) {
      const uint32_t recorded = part.recordedFrames();
      add(part, part.source, part.start, recorded);
      // What a pause has beyond its recording becomes silence without a source: 72000 frames with
      // 48000 recorded give pieces of 48000 and 24000.
      add(part, 0, 0, part.frames - recorded);
    });
  }

  word.frames = 0;
  word.isSoft = 0;
  word.set(kPace, false);
  word.set(kSilence, false);
  word.set(kHoldsPause, false);
  word.set(kHasPieces, pieces.size() > 1);
  if (pieces.empty()) return word;
  for (const Unit& piece : pieces) {
    word.frames += piece.frames;
    word.isSoft |= piece.isSoft;
    word.set(kHoldsPause, word.is(kHoldsPause) || piece.is(kHoldsPause));
  }
  // The first piece with a source lends the word its source, pace, speaker and gain. It is copied,
  // as the pieces are moved away below.
  const auto recorded = std::ranges::find_if(pieces, [](const Unit& piece) { return piece.source != 0; });
  const Unit first = recorded != pieces.end() ? *recorded : pieces.front();
  word.source = first.source;
  word.start = first.start;
  word.flags |= first.flags & kPace;
  word.speaker = first.speaker;
  word.gainDb = first.gainDb;
  // Replaces the place in the sound, which piecesOf() then reads as a number.
  if (pieces.size() > 1) word.start = Pieces::instance().numberOf(std::move(pieces));
  return word;
}

}  // namespace engine
