#pragma once

#include "core/wire/speech_messages.h"
#include "engine/edit/editor.h"

namespace engine {

/// How words of the edit are replaced by others that are spoken anew. Only what differs is: words at both
/// ends of the range that the new text repeats keep their recorded sound and take the new spelling. Pauses
/// without a word give way to the whole text.
struct SpeechPlan {
  Editor::Draft draft;         ///< All but the new speech.
  uint32_t place = 0;          ///< The new speech comes before this unit.
  Unit like;                   ///< Whose speaker and gain it gets.
  uint32_t replacedWords = 0;  ///< How many it takes the place of.
  SpeechRequest request;       ///< Without sound. Its text is empty when words are only dropped.
  std::vector<Unit> around;    ///< Recorded words of the same speaker on both sides.
  size_t wordsBefore = 0;      ///< How many of them are before the place.
  std::vector<Unit> old;       ///< Recorded words that it takes the place of.
};

/// None for a range that has pending edits. Throws EngineError when there is nothing to put there.
std::optional<SpeechPlan> planSpeech(const Editor& editor, Editor::Range range, const QString& text);
/// To speak again what a pending group has spoken.
SpeechPlan planAnotherTake(const Editor& editor, uint64_t group);

/// How loud some stretches of sounds are together, in decibels. None for silence. Reads files.
std::optional<float> loudnessOf(const MarkedStretches& places, const Material& material);

/// Fills in the sound of the words around. Reads files.
SpeechRequest withSound(const SpeechPlan& plan, const Material& material, const QList<int>& takes);

}  // namespace engine
