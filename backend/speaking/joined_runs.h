#pragma once

#include "backend/speaking/analysed_speech.h"

/// A stretch of speech that becomes part of a new one. Times are in milliseconds.
struct Run {
  /// How it goes: a time in the new sound, and where in the speech that is. At least its beginning and its
  /// end.
  std::vector<std::pair<double, double>> times;
  float gain = 0;                      ///< In decibels.
  std::pair<float, float> shift = {};  ///< In semitones, at its beginning and at its end.
};

/// Joins runs, one behind the other from 0 on, in steps of the voice's periods. What leaps where two of them
/// meet is evened out around there. `full` is the same speech with `kFullSamplesPerMs`, as is the result.
std::vector<float> joined(const AnalysedSpeech& speech, SpeechView full, const std::vector<Run>& runs);
