#pragma once

#include "backend/hearing/speech_recognizer.h"
#include "backend/hearing/word_borders.h"
#include "backend/speech/moonshine.h"

/// Moonshine writes the words, and `placedWords` says where they are.
class MoonshineRecognizer : public SpeechRecognizer {
 public:
  explicit MoonshineRecognizer(const Moonshine& moonshine) : moonshine_(moonshine) {}
  QList<SpokenWord> words(SpeechView stretch) override;
  std::vector<VoicePrint> prints(SpeechView stretch, const QList<SpokenWord>& words) const override;

 private:
  double clarityOfHesitation(SpeechView voice) const;

  const Moonshine& moonshine_;
  OnnxModel::Tensor voiceStates_;  ///< Of the last stretch.
};

/// Hears the running phrase again whenever it has grown.
class MoonshineDictation : public Dictation {
 public:
  explicit MoonshineDictation(const Moonshine& moonshine) : moonshine_(moonshine) {}
  QString hear(SpeechView sound) override;
  QString finish() override;

 private:
  QString textOf(SpeechView phrase) const;

  const Moonshine& moonshine_;
  QString dictated_;      ///< The phrases that have ended.
  SpeechSamples phrase_;  ///< The running one.
  QString guess_;         ///< Its text so far.
};
