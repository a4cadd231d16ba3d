#pragma once

#include <memory>

#include "backend/speech/speech_sound.h"
#include "core/values/json.h"

/// One listening of the Vosk library, which is loaded on first use with the model that all share. For one
/// thread at a time.
class Vosk {
 public:
  /// Whether library and model are there.
  static bool isInstalled();

  /// Only where it is installed.
  Vosk();

  /// True at the end of a phrase, which `phrase` then gives.
  bool hear(SpeechView sound);
  Json phrase();
  /// Of the running phrase: right after another there is none.
  Json guess();
  /// What is left at the end. With "result", the words with their times, in seconds.
  Json last();

 private:
  std::shared_ptr<void> recognizer_;
};
