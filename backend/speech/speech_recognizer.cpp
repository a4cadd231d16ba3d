#include "backend/speech/speech_recognizer.h"

#include "backend/speech/sphinx_recognizer.h"
#include "backend/speech/vosk_recognizer.h"

std::unique_ptr<SpeechRecognizer> SpeechRecognizer::create() {
  if (Vosk::isInstalled()) return std::make_unique<VoskRecognizer>();
  return std::make_unique<SphinxRecognizer>();
}

StretchLength SpeechRecognizer::stretchLength() {
  return Vosk::isInstalled() ? StretchLength{20, 40} : StretchLength{8, 15};
}

std::unique_ptr<Dictation> Dictation::create() {
  if (Vosk::isInstalled()) return std::make_unique<VoskDictation>();
  return std::make_unique<SphinxRecognizer>();
}
