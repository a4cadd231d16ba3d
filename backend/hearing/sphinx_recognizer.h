#pragma once

#include "backend/hearing/speech_recognizer.h"

struct ps_decoder_s;

/// Hears with pocketsphinx alone.
class SphinxRecognizer : public SpeechRecognizer, public Dictation {
 public:
  SphinxRecognizer();

  QList<SpokenWord> words(SpeechView stretch) override;
  QString hear(SpeechView sound) override;
  QString finish() override;

 private:
  std::shared_ptr<ps_decoder_s> decoder_;
  QString dictated_;      ///< The phrases that have ended.
  SpeechSamples phrase_;  ///< The running one.
  QString guess_;         ///< Its text so far.
  size_t unchanged_ = 0;  ///< Samples since that last changed.
};
