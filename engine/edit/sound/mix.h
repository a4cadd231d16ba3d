#pragma once

#include <QString>
#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "engine/edit/breaths.h"
#include "engine/edit/sound/sound_parts.h"

namespace engine {

/// What a gain in decibels multiplies samples by.
float factorOf(float decibels);

/// A stretch of added music that plays beside the speech.
struct MusicClip {
  QString id;
  QString name;
  uint32_t source = 0;       ///< Material
  double timelineStart = 0;  ///< seconds on the timeline
  double sourceIn = 0;       ///< seconds into the added sound
  double sourceOut = 0;
  float gainDb = 0;

  /// What it keeps its place against: the first of these that the edit has. Those before it were taken out,
  /// and may come back.
  struct Anchor {
    uint32_t unit = 0;
    int64_t frames = 0;    ///< from the unit's start to the clip's
    SoundPlace sound = 0;  ///< what is heard of the word there; 0: the clip doesn't begin under it

    bool operator==(const Anchor&) const = default;
  };
  std::vector<Anchor> anchors = {};

  double seconds() const { return sourceOut - sourceIn; }
  double timelineEnd() const { return timelineStart + seconds(); }
  uint64_t endFrame() const { return frameAt(timelineStart) + frameAt(seconds()); }
  void moveTo(double start);
  /// An edit replaces the list: the clip stays with the first word that it lies under.
  void follow(const EditList& before, const EditList& next);

  bool operator==(const MusicClip&) const = default;
};

/// An edit replaces the list: each clip stays with its word. One that would begin while another is heard that
/// was over before it begins behind that.
void followWords(std::vector<MusicClip>& music, const EditList& before, const EditList& next);

/// An effect of the chain. Parameters run from 0 to 1; one of -1 stays as the effect itself has it.
struct EffectSettings {
  bool isEnabled = false;
  std::array<float, 5> parameters = {};

  bool operator==(const EffectSettings&) const = default;
};
/// As the application sets them where nobody has turned a knob: writing them again is no change.
inline constexpr EffectSettings kRestingExciter = {.parameters = {0.6f, 0, 0, 0.5f}};
inline constexpr EffectSettings kRestingCompressor = {.parameters = {1, 0.2f, 0.4f, 0.5f, 0}};
inline constexpr EffectSettings kUntouchedCompressor = {true, {-1, -1, -1, -1, -1}};

/// For an id that no clip has. The application knows this failure by its text.
[[noreturn]] void failWithoutClip(const QString& id);

/// Word levelling: how much louder or quieter words are heard than they were recorded, beside the gains that
/// they were given. By the place of their sound: a copy of a word has it, too.
struct WordLevels {
  std::optional<float> amount;  ///< From 0 to 1; none: as strongly as usual.
  Stretches<float> gains;       ///< in decibels

  float gainOf(const Unit& unit) const;
  /// Where its gain is kept: one place for all copies of the word.
  static PlaceRange placeOf(Unit unit);
};

/// What a composition sounds like beyond the order of its units.
struct Mix {
  float masterDb = 0;                              ///< behind the effects
  using SpeakerGains = std::map<uint16_t, float>;  ///< by number (Material); 0 dB for those without an entry
  SpeakerGains speakerDb;
  /// While all speakers are made equally loud: their gains from before.
  std::optional<SpeakerGains> speakerDbBefore;
  std::vector<MusicClip> music;
  /// How often somebody has changed it, or levels. Between that it only follows its words.
  uint32_t clipEdits = 0;
  EffectSettings exciter = kRestingExciter;
  EffectSettings compressor = kRestingCompressor;
  bool isSpatial = false;  ///< whether the angles are heard
  std::map<uint16_t, float>
      speakerAngles;  ///< degrees by speaker number: 0 is the centre, positive the right

  PartLevels levels;
  /// Replaced whole, never changed: the history shares it.
  std::shared_ptr<const BreathMix> breaths = std::make_shared<const BreathMix>();
  /// Replaced whole, never changed. Null: words are heard as loud as they were recorded.
  std::shared_ptr<const WordLevels> words = nullptr;

  /// Of a word, by itself.
  float gainOf(const Unit& unit) const { return unit.gainDb + (words ? words->gainOf(unit) : 0); }

  /// How long a composition of these words is: until all of them and all added music were heard.
  uint64_t framesWith(const EditList& list) const;

  /// Throws EngineError for a clip that isn't there.
  const MusicClip& clip(const QString& id) const;
  MusicClip& clip(const QString& id) { return const_cast<MusicClip&>(std::as_const(*this).clip(id)); }
  /// Music that would begin while another piece is heard begins behind that. What it would cover moves on.
  void addMusic(MusicClip clip);

  bool operator==(const Mix&) const = default;
};

}  // namespace engine
