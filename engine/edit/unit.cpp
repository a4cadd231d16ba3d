#include "engine/edit/unit.h"

#include <map>
#include <mutex>

#include "engine/edit/append_only.h"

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

  std::span<const Unit> operator[](uint32_t number) const { return all_[number]; }

  uint32_t numberOf(std::vector<Unit> pieces) {
    std::lock_guard lock(mutex_);
    const auto [known, isNew] = numbers_.try_emplace(std::move(pieces), all_.size());
    if (isNew) all_.add(known->first);
    return known->second;
  }

 private:
  std::mutex mutex_;
  std::map<std::vector<Unit>, uint32_t> numbers_;
  AppendOnly<std::span<const Unit>> all_;
};

}  // namespace

std::span<const Unit> Unit::piecesOf(const Unit& word) { return Pieces::instance()[word.start]; }

Unit withSoundOf(std::span<const Unit> units, Unit word) {
  std::vector<Unit> pieces;
  const auto add = [&](const Unit& from, uint32_t source, uint32_t start, uint32_t frames) {
    if (frames == 0) return;
    const bool holdsPause = from.is(kSilence) || from.is(kHoldsPause);
    Unit* const last = pieces.empty() ? nullptr : &pieces.back();
    if (last != nullptr && last->source == source && last->speaker == from.speaker &&
        last->gainDb == from.gainDb && (source == 0 || last->start + last->frames == start)) {
      last->frames += frames;
      last->set(kHoldsPause, holdsPause || last->is(kHoldsPause));
      return;
    }
    pieces.push_back({.source = source,
                      .start = start,
                      .frames = frames,
                      .speaker = from.speaker,
                      .flags = uint16_t(holdsPause ? kHoldsPause : 0),
                      .gainDb = from.gainDb});
  };
  for (const Unit& unit : units) {
    unit.forEachPart([&](const Unit& part, uint32_t) {
      const uint32_t recorded = part.recordedFrames();
      add(part, part.source, part.start, recorded);
      add(part, 0, 0, part.frames - recorded);
    });
  }

  word.frames = 0;
  word.set(kSilence, false);
  word.set(kHoldsPause, false);
  word.set(kHasPieces, pieces.size() > 1);
  if (pieces.empty()) return word;
  for (const Unit& piece : pieces) {
    word.frames += piece.frames;
    word.set(kHoldsPause, word.is(kHoldsPause) || piece.is(kHoldsPause));
  }
  const auto recorded = std::ranges::find_if(pieces, [](const Unit& piece) { return piece.source != 0; });
  const Unit first = recorded != pieces.end() ? *recorded : pieces.front();
  word.source = first.source;
  word.start = first.start;
  word.speaker = first.speaker;
  word.gainDb = first.gainDb;
  if (pieces.size() > 1) word.start = Pieces::instance().numberOf(std::move(pieces));
  return word;
}

}  // namespace engine
