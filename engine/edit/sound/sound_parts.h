#pragma once

#include <QString>
#include <limits>

#include "engine/edit/edit_list.h"
#include "engine/edit/stretches.h"

namespace engine {

class Material;

/// What was heard in the project's sounds beside speech, and what of it was separated: in all compositions
/// alike. By itself that changes nothing that is heard.
struct SoundParts {
  MarkedStretches music;       ///< alone, or under speech
  MarkedStretches musicAlone;  ///< of it, what lasts long enough to be heard by itself
  MarkedStretches separatedMusic;
  MarkedStretches clips;     ///< of that, each piece from end to end: it has a level
  MarkedStretches wordless;  ///< of the clips, where nobody speaks: all that is heard is music
  /// Where one of these goes over into something else (music_edges.h).
  MarkedStretches glides;

  bool operator==(const SoundParts&) const = default;
};

/// How loud the separated parts of a composition are, in decibels, and whether its thumps are taken out.
struct PartLevels {
  static constexpr float kRemoved = -std::numeric_limits<float>::infinity();

  MarkedStretches separatedNoise;  ///< leaves out all music; by itself that changes nothing that is heard
  float noiseDb = 0;
  Stretches<float> noise;  ///< in place of that
  Stretches<float> music;
  Stretches<float> speech;  ///< of all else
  bool repairsPlosives = false;

  /// All is as loud as it was recorded.
  bool isPlain() const {
    return noiseDb == 0 && noise.isEmpty() && music.isEmpty() && speech.isEmpty() && !repairsPlosives;
  }
  float noiseAt(SoundPlace place) const { return valueAt(noise, place, noiseDb); }
  float musicAt(SoundPlace place) const { return valueAt(music, place, 0); }
  float speechAt(SoundPlace place) const { return valueAt(speech, place, 0); }

  bool operator==(const PartLevels&) const = default;

 private:
  static float valueAt(const Stretches<float>& levels, SoundPlace place, float otherwise) {
    const float* const level = levels.at(place);
    return level == nullptr ? otherwise : *level;
  }
};

/// Gives places a level, or takes their own away. What was removed stays silent.
void setLevel(Stretches<float>& levels, std::span<const PlaceRange> places, std::optional<float> gainDb);

/// A stretch of the timeline that a separated part is heard in.
struct PartClip {
  QString id;
  uint64_t start = 0;  ///< frames of the timeline
  uint64_t end = 0;
  uint32_t firstUnit = 0;  ///< indexes
  uint32_t lastUnit = 0;
  float gainDb = 0;
  bool hasOwnLevel = false;        ///< else it follows that of the whole part
  std::vector<PlaceRange> places;  ///< where its sound comes from, in order
};
/// Both leave out what was removed. Each clip has one level.
std::vector<PartClip> musicClipsOf(const EditList& list, const SoundParts& parts, const PartLevels& levels);
std::vector<PartClip> noiseClipsOf(const EditList& list, const PartLevels& levels);

inline bool isNoiseClip(const QString& id) { return id.startsWith(QStringLiteral("bgn_")); }

/// The parts of some places that are marked, and those that aren't.
std::vector<PlaceRange> inside(std::span<const PlaceRange> places, const MarkedStretches& marked);
std::vector<PlaceRange> outside(std::span<const PlaceRange> places, const MarkedStretches& marked);

/// All separated music of an edit: each copy of it, and what was cut out.
std::vector<PlaceRange> musicOf(const EditList& list, const SoundParts& parts);

/// Whether nothing but separated music is heard in a unit. It belongs to nobody: no speaker's level or
/// place is its own.
bool isMusicClip(const Unit& unit, const SoundParts& parts);

/// Where the words of a recording lie in its sound. Those that no pause parts are one; hesitations are none:
/// the same is heard in music.
MarkedStretches spokenIn(const EditList& recording, const Material& material);

/// Where the recorded sound of a unit comes from, with what isn't heard of it; of a word with pieces: that of
/// the first. Unit::sounds() has them all.
PlaceRange soundOf(const Unit& unit);
/// How far into one stretch of sound a place of it is heard, and which place is heard so far into it.
uint64_t framesTo(const Unit& stretch, SoundPlace place);
SoundPlace placeAt(const Unit& stretch, uint64_t frames);
/// The sounds of an edit that some units share, to tell whether one that is put into it is a copy.
class HeardSounds {
 public:
  HeardSounds(const EditList& edit, std::span<const Unit> units);
  bool contains(const Unit& unit) const;

 private:
  std::vector<PlaceRange> sounds_;
};
/// Where the sound of some units comes from, in order; what follows on each other is one range.
std::vector<PlaceRange> placesOf(const EditList& list, uint32_t firstUnit, uint32_t endUnit);
/// Where the sound of a stretch of the timeline comes from, in order.
std::vector<PlaceRange> placesBetween(const EditList& list, uint64_t start, uint64_t end);

}  // namespace engine
