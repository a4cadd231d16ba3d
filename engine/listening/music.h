#pragma once

#include <array>

#include "engine/listening/parameters.h"
#include "engine/listening/sound.h"
#include "engine/media/job.h"

namespace engine::listening {

struct MusicModel {
  /// Tells how sure it is that there is one thing.
  struct Output {
    Weights hidden, weights;

    /// The logarithm of the odds.
    float odds(std::span<const float> features) const;
  };

  /// What decides between no music, music under a voice and music alone. Mostly logarithms of odds.
  struct Judgement {
    float lean;           ///< towards music, where nothing speaks for it or against it
    float surest;         ///< what half a second can say at most
    float voice;          ///< how much a voice counts that is heard, against music
    float wordless;       ///< against a voice where the text has no word, by how seldom it lacks one
    float spoken;         ///< against music where it has one: some voices sound like music
    float change;         ///< the price of each change from one to another
    float changeAtWord;   ///< ... where a word begins or ends
    float changeInPause;  ///< ... in a pause of a second
    float least;          ///< what speaks for a piece under a voice, or it is none
    float gap;            ///< what speaks against music between two pieces, or they are one
    float end;            ///< the same before the first and behind the last
    float soft;           ///< what soft music lacks in a second
    float missed;         ///< what is heard of a voice where the text lacks a word
    float others;         ///< the share of what is heard besides one sound, or a piece only repeats it

    /// As they stand in the file.
    static const std::vector<std::pair<std::string, float Judgement::*>>& names();
  };

  /// Throws EngineError when the file is no such model.
  explicit MusicModel(const std::filesystem::path& path);

  Output music, voice;
  Judgement judgement;
};

/// How loudly each semitone is held, from 70 Hz on.
using Tones = std::array<float, 72>;

/// What the model hears music by: one for each `kMusicStep` of a window.
struct MusicStep {
  static constexpr int kTicks = 12, kChords = 3;

  std::vector<float> features;
  std::array<float, kTicks> levels;  ///< in decibels, one after the other
  std::array<Tones, kChords> chords;
};
inline constexpr int64_t kMusicStep = framesOf(0.5);
std::vector<MusicStep> musicSteps(const Sound& sound, Range window);

/// Music that is shorter isn't heard by itself.
inline constexpr int64_t kShortestAlone = framesOf(2);

struct HeardMusic {
  std::vector<Finding> music;  ///< alone, or under speech
  std::vector<Finding> alone;  ///< of it, where nobody speaks
};

/// What the model hears in each `kMusicStep` of a part of a sound.
struct HeardStep {
  float music = 0, voice = 0;  ///< logarithms of the odds
  std::array<float, MusicStep::kTicks> levels;
  std::array<Tones, MusicStep::kChords> chords = {};
};
struct HeardPart {
  Range part;
  bool beginsSound, endsSound;
  std::vector<HeardStep> steps;
};
HeardPart hearPart(const Sound& sound, Range part, const MusicModel& model, Job& job);
HeardMusic judge(const HeardPart& heard, std::span<const Range> text, const MusicModel::Judgement& judgement);

/// Where music plays in a part of a sound, and where it plays by itself. The words, in order, tell it from a
/// voice far better than the ear: without them only `music` is to be relied on. The job advances by the
/// frames heard; a cancelled one throws CancelledError.
HeardMusic findMusic(const Sound& sound, Range part, std::span<const Range> text, const MusicModel& model,
                     Job& job);

}  // namespace engine::listening
