#pragma once

#include <QHash>

#include "backend/speech/onnx_model.h"
#include "backend/speech/speech_sound.h"
#include "core/wire/transcript.h"

/// What somebody said, without the times and the hesitations.
struct WrittenSpeech {
  QList<SpokenWord> words;  ///< With their signs and capitals.
  /// What it made of the sound on its way to the words: `soundFits` reads the sounds of speech out of it, and
  /// `addVoices` the voices.
  OnnxModel::Tensor states = {}, voiceStates = {};
};

/// A trained network that writes down English speech. Any number of threads may ask it at once. Throws
/// std::runtime_error.
class Moonshine {
 public:
  /// The one that all share, loaded on first use and kept: a dictation begins at once. Null where it isn't
  /// installed.
  static const Moonshine* installed();

  /// Where a sample lies among the states.
  static constexpr double stateAt(double sample) { return (sample - 447) / 384; }

  /// Its model comes in two sizes.
  struct Size {
    int layers, width;
  };
  static constexpr Size kUsual = {8, 52}, kSmall = {6, 36};

  explicit Moonshine(const QString& folder, Size size = kUsual);

  /// Of up to half a minute.
  WrittenSpeech hear(SpeechView sound) const;
  /// How clearly a text is heard in a sound of up to half a minute, behind the words `before`: the logarithm
  /// of the chance that it would write so. Sooner than `hear`. Also gives the sound's `statesOf`.
  double clarityOf(const QString& text, SpeechView sound, const QString& before,
                   OnnxModel::Tensor& states) const;
  /// Those of `hear`, without its words: much sooner.
  OnnxModel::Tensor statesOf(SpeechView sound) const;
  OnnxModel::Tensor voiceStatesOf(SpeechView sound) const;

 private:
  struct Token {
    qint64 id;
    double chance;  ///< That it was said.
  };

  std::vector<OnnxModel::Tensor> encoded(SpeechView sound, const std::vector<const char*>& states) const;
  Token likeliest(std::span<const float> scores, bool mayEnd) const;
  /// None where it finds nobody to speak.
  std::vector<Token> tokensOf(std::span<float> sound, const OnnxModel::Tensor& heard) const;
  /// How it writes a text.
  std::vector<qint64> idsOf(const QString& text) const;
  WrittenSpeech written(const std::vector<Token>& tokens) const;

  Size size_;
  OnnxModel encoder_, decoder_;
  QList<QByteArray> vocabulary_;
  QHash<QByteArray, qint64> ids_;  ///< Of the vocabulary.
  std::vector<std::string>
      names_;  ///< Of the decoder's memory, of words and of the sound: as it goes in, then as it comes out.
};
