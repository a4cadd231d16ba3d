/*
 * Translates between an edit's timeline and the places in the recorded sounds that its units play,
 * and builds the clips of separated music and noise from that. forEachPiece() walks the units,
 * meets their sound with the marks of a part and splits it wherever the level changes; Clips joins
 * the pieces again where they continue each other. Marks lie in the recorded sound and are moved
 * to the place of a copy, whereas levels are kept for each copy. The remaining functions gather,
 * filter or compare such places.
 */
#include "engine/edit/sound/sound_parts.h"

#include <map>

#include "engine/edit/material.h"

namespace engine {

namespace {

// Joins a range to the last one only, so what touches is merged just when it comes in order. Empty
// ranges are dropped, and callers rely on that.
void append(std::vector<PlaceRange>& places, PlaceRange range) {
  if (range.start >= range.end) return;
  if (!places.empty() && places.back().end == range.start) {
    places.back().end = range.end;
  } else {
    places.push_back(range);
  }
}

/// Puts the clips of one part together, piece after piece.
class Clips {
 public:
  explicit Clips(const QString& prefix) : prefix_(prefix) {}

  /// A piece, heard from `start` to `end`, joins the one before when nothing lies between them, they are
  /// equally loud and of the same `whole`. One with a level of its own joins only others of that kind.
  void add(PlaceRange range, uint64_t start, uint64_t end, uint32_t unit, float gainDb, bool isOwnLevel,
           SoundPlace whole) {
    // A removed piece leaves a gap on the timeline, so the next one can't continue the clip before
    // it.
    if (gainDb == PartLevels::kRemoved) return;
    const bool continues = !clips_.empty() && clips_.back().end == start && clips_.back().gainDb == gainDb &&
                           clips_.back().hasOwnLevel == isOwnLevel && whole_ == whole;
    whole_ = whole;
    if (!continues) {
      // A copied sound is heard twice.
      QString id = prefix_ + QString::number(sourceOf(range.start)) + u'_' +
                   QString::number(range.start - placeIn(sourceOf(range.start), 0));
      // The first clip at a place has the bare id, the second ends in _2, the third in _3. The
      // numbers follow the order of the timeline.
      if (const int copies = copies_[id]++; copies > 0) id += u'_' + QString::number(copies + 1);
      clips_.push_back({.id = std::move(id),
                        .start = start,
                        .firstUnit = unit,
                        .gainDb = gainDb,
                        .hasOwnLevel = isOwnLevel});
    }
    // For a new clip this sets the end and last unit for the first time; for one that continues,
    // it moves them on.
    PartClip& clip = clips_.back();
    clip.end = end;
    clip.lastUnit = unit;
    append(clip.places, range);
  }

  std::vector<PartClip> take() { return std::move(clips_); }

 private:
  const QString prefix_;
  std::vector<PartClip> clips_;
  std::map<QString, int> copies_;
  SoundPlace whole_ = 0;
};

/// Calls use(range, start of the stretch) for what is marked of a place. What is marked lies in the sound
/// itself, the ranges in the place's own source.
template <class Use>
void forEachIn(const MarkedStretches& marked, PlaceRange place, Use use) {
  // The distance from the recording to this copy: added to a mark, it gives the mark's place in
  // the copy.
  const SoundPlace copy = place.start - recorded(place.start);
  for (const auto& stretch : marked.in(recorded(place)))
    use(PlaceRange{stretch.range.start + copy, stretch.range.end + copy}.within(place),
        stretch.range.start + copy);
}

/// Calls use(range, its start and end on the timeline, index, gain, whether that is its own, stretch) for
/// every piece of a part that has one level.
template <class Use>
void forEachPiece(const EditList& list, const MarkedStretches& part, const Stretches<float>& levels,
                  float otherwise, Use use) {
  if (part.isEmpty()) return;
  const auto add = [&](const Unit& heard, uint32_t index, uint64_t at) {
    forEachIn(part, soundOf(heard), [&](PlaceRange rest, SoundPlace stretch) {
      // Each turn cuts off the front piece that has one level. With 0 to 100 left and a level from
      // 40 to 60, the pieces are 0 to 40 without it, 40 to 60 with it and 60 to 100 without.
      while (rest.start < rest.end) {
        PlaceRange piece = rest;
        float gainDb = otherwise;
        bool isOwn = false;
        if (const auto levelled = levels.in(rest); !levelled.empty()) {
          const auto& next = levelled.front();
          // The first level found either covers the start of the rest, and the piece ends with it,
          // or begins later, and the piece ends before it.
          isOwn = next.range.start <= rest.start;
          if (isOwn) gainDb = next.value;
          piece.end = std::min(rest.end, isOwn ? next.range.end : next.range.start);
        }
        // Recorded places become frames of the timeline here, through the pace of the stretch that
        // plays them.
        use(piece, at + framesTo(heard, piece.start), at + framesTo(heard, piece.end), index, gainDb, isOwn,
            stretch);
        rest.start = piece.end;
      }
    });
  };
  list.forEach(0, list.size(), [&](const Unit& unit, uint32_t index, uint64_t at) {
    if (unit.heardFrames() == 0) return;
    unit.forEachPart([&](const Unit& heard, uint32_t offset) { add(heard, index, at + offset); });
  });
}

}  // namespace

void setLevel(Stretches<float>& levels, std::span<const PlaceRange> places, std::optional<float> gainDb) {
  for (const PlaceRange& place : places) {
    // Remembered before the places are cleared and put back last, so a new level, or none, can't
    // bring back what was removed. Each is cut to the place, so nothing outside it changes.
    std::vector<PlaceRange> removed;
    for (const auto& level : levels.in(place))
      if (level.value == PartLevels::kRemoved) removed.push_back(level.range.within(place));
    levels.clear(place);
    if (gainDb) levels.set(place, *gainDb);
    for (const PlaceRange& range : removed) levels.set(range, PartLevels::kRemoved);
  }
}

std::vector<PartClip> musicClipsOf(const EditList& list, const SoundParts& parts, const PartLevels& levels) {
  Clips clips(QStringLiteral("separated_"));
  // Music counts as having its own level only when that isn't 0 dB, so a piece set to 0 joins one
  // that was never set. The marked stretch goes along as the whole, which keeps two pieces of
  // music apart even where they touch.
  forEachPiece(list, parts.clips, levels.music, 0,
               [&](PlaceRange range, uint64_t start, uint64_t end, uint32_t unit, float gainDb, bool,
                   SoundPlace stretch) { clips.add(range, start, end, unit, gainDb, gainDb != 0, stretch); });
  return clips.take();
}

std::vector<PartClip> noiseClipsOf(const EditList& list, const PartLevels& levels) {
  Clips clips(QStringLiteral("bgn_"));
  // The whole is 0 for all noise, so pieces from different stretches join when they meet on the
  // timeline. A level set to the same value as noiseDb still counts as its own and starts a new
  // clip.
  forEachPiece(list, levels.separatedNoise, levels.noise, levels.noiseDb,
               [&](PlaceRange range, uint64_t start, uint64_t end, uint32_t unit, float gainDb, bool isOwn,
                   SoundPlace) { clips.add(range, start, end, unit, gainDb, isOwn, 0); });
  return clips.take();
}

std::vector<PlaceRange> musicOf(const EditList& list, const SoundParts& parts) {
  std::vector<PlaceRange> music = inside(placesOf(list, 0, list.size()), parts.clips);
  // The recorded clips are added in full, which brings in what the edit cut out. The result may
  // therefore name the same place twice.
  for (const auto& clip : parts.clips.all()) music.push_back(clip.range);
  return music;
}

bool isMusicClip(const Unit& unit, const SoundParts& parts) {
  if (parts.wordless.isEmpty()) return false;
  const PlaceRange sound = recorded(soundOf(unit));
  // The middle decides, so a unit whose edges reach a little past the wordless stretch still
  // counts as music.
  return parts.wordless.at(sound.start + sound.frames() / 2) != nullptr;
}

MarkedStretches spokenIn(const EditList& recording, const Material& material) {
  const AppendOnly<WordFacts>& facts = material.vocabulary().facts(material.textCount());
  std::vector<PlaceRange> words;
  recording.forEach(0, recording.size(), [&](const Unit& unit, uint32_t, uint64_t) {
    // What is skipped here breaks the chain: the words before and after it become two ranges,
    // unless their sounds touch.
    if (!unit.is(kSilence) && !unit.is(kImported) && facts[unit.text].hesitation == 0)
      append(words, soundOf(unit));
  });
  MarkedStretches spoken;
  for (const PlaceRange& range : words) spoken.append(range, {});
  return spoken;
}

// For a word with pieces this is only the first sound; placesOf() goes through all of them.
PlaceRange soundOf(const Unit& unit) {
  const Unit& sound = unit.is(kHasPieces) ? unit.firstSound() : unit;
  return {placeIn(sound.source, sound.soundStart()), placeIn(sound.source, sound.soundEnd())};
}

uint64_t framesTo(const Unit& stretch, SoundPlace place) {
  // A unit's start is counted in played frames, so the place is converted by the pace before the
  // start is taken off. A start of 100 and a played position of 130 give 30.
  const uint64_t played = stretch.pace().played(place - placeIn(stretch.source, 0));
  // A place before the start gives 0 instead of wrapping around.
  return played - std::min<uint64_t>(played, stretch.start);
}

// The way back from framesTo(): the start is added while still in played frames, and only the sum
// is converted to recorded ones.
SoundPlace placeAt(const Unit& stretch, uint64_t frames) {
  return placeIn(stretch.source, stretch.pace().recorded(stretch.start + frames));
}

HeardSounds::HeardSounds(const EditList& edit, std::span<const Unit> units) {
  // Begins inside out, so that it stays empty when no piece has a source other than 0. Then
  // nothing is gathered and contains() finds nothing.
  PlaceRange all = {UINT64_MAX, 0};
  for (const Unit& unit : units) {
    for (const Unit& piece : unit.sounds()) {
      const PlaceRange sound = soundOf(piece);
      if (piece.source != 0) all = {std::min(all.start, sound.start), std::max(all.end, sound.end)};
    }
  }
  if (all.start >= all.end) return;
  edit.forEach(0, edit.size(), [&](const Unit& unit, uint32_t, uint64_t) {
    for (const Unit& piece : unit.sounds()) {
      const PlaceRange sound = soundOf(piece);
      // Only sounds that overlap the span of the given units are kept; one that merely touches it
      // isn't.
      if (sound.start < all.end && sound.end > all.start) sounds_.push_back(sound);
    }
  });
  // contains() searches by the end and needs this order.
  std::ranges::sort(sounds_, {}, &PlaceRange::end);
}

bool HeardSounds::contains(const Unit& unit) const {
  return std::ranges::any_of(unit.sounds(), [this](const Unit& piece) {
    const PlaceRange sound = soundOf(piece);
    const auto next = std::ranges::upper_bound(sounds_, sound.start, {}, &PlaceRange::end);
    return piece.source != 0 && next != sounds_.end() && next->start < sound.end;
  });
}

std::vector<PlaceRange> inside(std::span<const PlaceRange> places, const MarkedStretches& marked) {
  std::vector<PlaceRange> found;
  for (const PlaceRange& place : places)
    forEachIn(marked, place, [&](PlaceRange range, SoundPlace) { found.push_back(range); });
  return found;
}

std::vector<PlaceRange> outside(std::span<const PlaceRange> places, const MarkedStretches& marked) {
  std::vector<PlaceRange> found;
  for (const PlaceRange& place : places) {
    // Moves past each marked range, and what was skipped on the way is unmarked. With 20 to 30 and
    // 60 to 100 marked in 0 to 100, that leaves 0 to 20 and 30 to 60.
    SoundPlace start = place.start;
    forEachIn(marked, place, [&](PlaceRange range, SoundPlace) {
      if (start < range.start) found.push_back({start, range.start});
      start = range.end;
    });
    if (start < place.end) found.push_back({start, place.end});
  }
  return found;
}

std::vector<PlaceRange> placesOf(const EditList& list, uint32_t firstUnit, uint32_t endUnit) {
  std::vector<PlaceRange> places;
  list.forEach(firstUnit, endUnit, [&](const Unit& unit, uint32_t, uint64_t) {
    // Takes every piece of a unit, so a word put together from several places gives several
    // ranges.
    for (const Unit& piece : unit.sounds()) append(places, soundOf(piece));
  });
  return places;
}

std::vector<PlaceRange> placesBetween(const EditList& list, uint64_t start, uint64_t end) {
  std::vector<PlaceRange> places;
  end = std::min(end, list.frames());
  // Past this check the stretch holds at least one frame of the list, which both lookups below and
  // the end - 1 depend on.
  if (start >= end) return places;
  list.forEach(
      *list.indexAt(start), *list.indexAt(end - 1) + 1, [&](const Unit& unit, uint32_t, uint64_t at) {
        if (unit.heardFrames() == 0) return;
        // How much of the unit lies before the stretch; 0 for a unit that begins inside it.
        const uint64_t from = start > at ? start - at : 0;
        unit.forEachPart([&](const Unit& part, uint32_t offset) {
          // Both are frames into this part. For a stretch from 100 to 200, a unit at 80 and a part
          // 10 into it, first is 10 and last is 110.
          const uint64_t first = from - std::min<uint64_t>(from, offset);
          const uint64_t last = end - std::min<uint64_t>(end, at + offset);
          // last may lie beyond the part, so the range is cut to the sound that the part has.
          append(places, PlaceRange{placeAt(part, first), placeAt(part, last)}.within(soundOf(part)));
        });
      });
  return places;
}

}  // namespace engine
