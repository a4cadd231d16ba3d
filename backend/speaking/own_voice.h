#pragma once

#include <functional>
#include <optional>

#include "backend/speaking/analysed_speech.h"
#include "backend/speaking/spoken_sounds.h"
#include "core/wire/speech_messages.h"

class HeardPlace;

/// The voice of one person, out of some minutes of their speech: it says new words with pieces of that, as
/// long ones as there are. For any number of threads.
class OwnVoice {
 public:
  /// Finds the sounds of the words, which lie in a sound with `kFullSamplesPerMs`. Takes about a second for a
  /// minute on one core. With `goesOn` it is in no hurry: it leaves the other cores alone, asks that for each
  /// stretch, and ends early, with less, once it says no.
  static OwnVoice learnt(SpeechSamples full, const QList<SpokenWord>& words,
                         const std::function<bool()>& goesOn = {});

  /// Speaks what is asked for. What isn't clear in this voice, or can't be said with it, comes in the stock
  /// voice, and so does always one of the later takes. `replaced` is where in the voice's own sound the old
  /// words are, if they are: they aren't used again. Throws as the stock voice does.
  SpeechAnswer speak(const SpeechRequest& request, std::pair<double, double> replaced = {}) const;

 private:
  struct Take;
  /// The sounds are in the order of their times.
  OwnVoice(SpeechSamples full, AnalysedSpeech speech, std::vector<SpokenSound> sounds,
           const QList<SpokenWord>& words);
  /// Half of a sound. The one behind it in the recording comes next.
  struct Piece {
    int name, before, next;  ///< The sound, and those around it; `kNoSound` for a pause.
    bool isFirst, isLast;    ///< In its word.
    bool isFinal;            ///< In the last word of a phrase: there a voice slows down.
    bool isFollowed;         ///< By the next piece, without a pause.
    Care care;
    float start, end;  ///< ms
    float fit;         ///< How sure it is that this sound is there.
    // Of the whole sound:
    float length;  ///< As a logarithm.
    float pitch;   ///< Or 0.
    float level;   ///< Beside that of the speech around it.
    float noise;   ///< How loud all else is around it.
  };
  struct Usual {
    float length = 0, level = 0, count = 0;
  };
  struct Choice {
    std::vector<const Piece*> pieces;
    float price;  ///< How badly they fit.
  };
  /// Of a word, in semitones.
  struct Melody {
    float pitch = 0;                 ///< Or 0 where nothing is voiced.
    std::optional<float> rise = {};  ///< From its first half to its second one.
  };
  /// What the neighbours ask for.
  struct Manner {
    Melody melody = {};
    float level = 0, pace = 0, noise = 0;
    bool isFinal = false;            ///< Whether a phrase ends with it.
    std::optional<float> hiss = {};  ///< As `hissAround` tells.
    std::optional<float> rest = {};  ///< How loud it is right behind the phrase that it ends.
  };
  float joinPrice(const Piece& piece, const Piece& next) const;
  /// Of the pitches of what is voiced in it, one after the other.
  static Melody melodyOf(std::span<const float> pitches);
  Manner mannerAt(const SpeechRequest& request) const;
  /// A piece that may be taken, and the best way to it.
  struct Candidate {
    const Piece* piece;
    float price, sum = 0;
    size_t earlier = 0;
  };
  using Candidates = std::vector<std::vector<Candidate>>;
  /// For each half of `count` of the sounds, from `first` on. Empty where the voice lacks one.
  Candidates candidates(const std::vector<SpokenSound>& sounds, size_t first, size_t count,
                        const Manner& manner, std::pair<double, double> replaced) const;
  /// The best way through them.
  Choice choiceOf(Candidates& candidates) const;
  /// With a word for each piece of the text.
  SpokenTake spoken(const Choice& choice, const SpokenSound* wanted, const Manner& manner,
                    const QStringList& text, int firstWord) const;
  /// The best ones first.
  std::vector<Take> takesOf(const SpeechRequest& request, const HeardPlace& place,
                            std::pair<double, double> replaced) const;

  SpeechSamples full_;     ///< As full as it was recorded,
  AnalysedSpeech speech_;  ///< and as recognisers hear it.
  std::vector<Piece> pieces_;
  std::vector<Usual> usual_;                  ///< By name.
  float finalLength_ = 0;                     ///< How much longer that is at a phrase's end.
  Melody fall_;                               ///< Of a sentence's last word, beside what is before it.
  std::vector<std::vector<float>> contexts_;  ///< How different two neighbours make a sound.
};
