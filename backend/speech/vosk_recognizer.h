#pragma once

#include "backend/speech/speech_recognizer.h"
#include "backend/speech/vosk.h"
#include "backend/speech/word_borders.h"

/// Makes sound as loud as the speech that Vosk's model learned from: it hears soft voices worse.
class Leveller {
 public:
  /// By all that it has been given so far.
  SpeechSamples levelled(SpeechView sound);

 private:
  std::vector<double> levels_;
};

/// Vosk hears the words, and WordBorders says where they are.
class VoskRecognizer : public SpeechRecognizer {
 public:
  QList<SpokenWord> words(SpeechView stretch) override;

 private:
  Vosk vosk_;         ///< Kept for a while, since it grows faster with what it has heard.
  double heard_ = 0;  ///< Seconds. Its times count from the first sound on.
  WordBorders borders_;
};

class VoskDictation : public Dictation {
 public:
  QString hear(SpeechView sound) override;
  QString finish() override;

 private:
  Vosk vosk_;
  Leveller leveller_;
  QString dictated_;  ///< The phrases that have ended.
};
