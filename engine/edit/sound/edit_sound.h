#pragma once

#include <vector>

#include "engine/edit/editor.h"
#include "engine/edit/sound/fades.h"
#include "engine/edit/sound/part_shares.h"
#include "engine/edit/sound/timeline_sound.h"
#include "engine/media/paced_sound.h"

namespace engine {

/// A word's own level goes over into that of the pause beside it in so long, or in half of the pause: the
/// word may reach into it.
inline constexpr int64_t kPauseGlide = 300 * kFramesPerMillisecond;

/// What an edit sounds like before its effects and the master gain: its units one after the other, each at
/// its gain and place, with short fades where the sound jumps, and the added music beside them. Any stretch
/// can be read on its own, from any thread, and making one costs nothing.
class EditSound final : public TimelineSound {
 public:
  EditSound() = default;
  explicit EditSound(Snapshot snapshot);

  const EditList& list() const { return snapshot_.list; }
  const Mix& mix() const override { return *snapshot_.mix; }
  uint64_t frames() const override { return frames_; }
  void read(int64_t from, size_t frames, float* target) const override {
    readSpeech(from, frames, target);
    addMusic(from, frames, target);
  }
  size_t framesTogether() const override { return kWorkingRate / 100; }
  HeardSpeaker readHeard(int64_t from, size_t frames, float* target) const override;
  uint64_t frameIn(const TimelineSound& next, uint64_t frame) const override;
  /// Without the added music.
  void readSpeech(int64_t from, size_t frames, float* target) const;

 private:
  void addMusic(int64_t from, size_t frames, float* target) const;

  /// Neighbouring units whose sound goes on without a seam.
  struct Run {
    int64_t at = 0;
    int64_t frames = 0;
    uint32_t sound = 0;  ///< Material
    Pace pace;
    uint64_t start = 0;    ///< in the sound, at its pace
    int64_t recorded = 0;  ///< behind that the room goes on
    Unit pause = {};       ///< that was made longer than that

    int64_t end() const { return at + frames; }
    int64_t soundEnd() const { return at + recorded; }
  };
  /// How loud a voice is on both sides. One that has a place is folded to one channel first.
  struct Loudness {
    float left = 1;
    float right = 1;
    bool isPlaced = false;

    void apply(float* frame) const;
    bool operator==(const Loudness&) const = default;
  };
  /// A loudness from a frame on.
  struct Level {
    int64_t at = 0;
    Loudness loudness;
    bool isSeam = true;  ///< nothing is heard on one of its sides: no need to glide
    int64_t glide = kFadeFrames;
  };
  /// From a frame on a run plays another source: a copy has its own levels, though its sound goes on.
  struct Source {
    int64_t at = 0;
    uint32_t source = 0;
    bool isSoft = false;  ///< Unit
  };
  struct Stretch {
    std::vector<Run> runs;
    std::vector<Source> sources;
    std::vector<Level> levels;
  };
  /// A stretch of a unit, from its place in the edit on.
  struct Heard {
    Unit unit;
    int64_t at = 0;
    Loudness loudness;
    bool isMusic = false;
  };

  Stretch stretch(int64_t from, int64_t to) const;
  /// Reads the sound of a run, or a layer of it.
  void readAtPace(const Run& run, const SoundPart& part, const PacedSound::Read& read) const;
  void readSound(const Run& run, std::span<const Source> sources, const SoundPart& part) const;
  void readRun(const Run& run, std::span<const Source> sources, const SoundPart& part) const;
  void addRoom(const Run& run, const SoundPart& part) const;
  void levelParts(const Run& run, std::span<const Source> sources, const SoundPart& part) const;
  static void applyLevels(const std::vector<Level>& levels, const SoundPart& part);

  /// What a speaker's level and place make of a voice that has this gain.
  Loudness voiceOf(const Unit& unit, float gainDb) const;
  /// From one to the next, whose sound goes on. This alone decides where a level glides: in the pause or the
  /// music beside who speaks, or at once where one word follows another.
  void addChange(const Heard& from, const Heard& to, std::vector<Level>& levels) const;
  void addBreaths(const Heard& heard, std::vector<Level>& levels) const;

  Snapshot snapshot_;
  uint64_t frames_ = 0;
  std::vector<float> speakerDb_;         ///< by number
  std::vector<Loudness> speakerPlaces_;  ///< by number; empty: nobody has one
  int64_t reach_ = 0;                    ///< what stands farther from a stretch has no influence on it
};

}  // namespace engine
