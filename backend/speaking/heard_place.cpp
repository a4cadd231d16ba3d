/*
 * Judges new words by putting a take of them between the words on either side and letting the
 * recogniser hear the whole. The constructor cuts that surrounding speech out once; clarityOf
 * leaves it as it is, so one place serves for many takes.
 */
#include "backend/speaking/heard_place.h"

#include "backend/speaking/full_sound.h"
#include "backend/speaking/spoken_sounds.h"
#include "backend/speech/moonshine.h"

namespace {

constexpr qint64 kReach = 1500;                // ms
constexpr size_t kLongest = 28 * kSpeechRate;  // The recogniser hears no more at once.

}  // namespace

HeardPlace::HeardPlace(const SpeechRequest& request) : text_(request.text) {
  const SpeechSamples sound = samplesOf(request.sound);
  for (const SpokenWord& word : request.neighbours) {
    const bool isBefore = word.end <= request.place;
    // With the place at 5000, a word that ends at 3500 is left out, and one that ends at 3600 goes
    // in whole.
    if (isBefore ? word.end <= request.place - kReach : word.start >= request.place + kReach) continue;
    if (isBefore) textBefore_ += word.text + u' ';
    SpeechSamples& side = isBefore ? before_ : after_;
    side.insert(side.end(), sound.begin() + word.start * kSpeechSamplesPerMs,
                sound.begin() + word.end * kSpeechSamplesPerMs);
  }
}

HeardPlace::Clarity HeardPlace::clarityOf(const SpokenTake& take) const {
  SpeechSamples spoken = samplesOf(take.sound);
  if (take.samplesPerMs == kFullSamplesPerMs) spoken = asSpeech(spoken);
  SpeechSamples sentence = before_;
  sentence.insert(sentence.end(), spoken.begin(), spoken.end());
  sentence.insert(sentence.end(), after_.begin(), after_.end());
  if (sentence.size() > kLongest) return {};
  OnnxModel::Tensor states;
  Clarity clarity{.text = Moonshine::installed()->clarityOf(text_, sentence, textBefore_, states)};
  QList<SpokenWord> words = take.words;
  // The take's times count from its own beginning, but the fits are those of the whole sentence.
  for (SpokenWord& word : words)
    for (qint64* const time : {&word.start, &word.end}) *time += std::ssize(before_) / kSpeechSamplesPerMs;
  const std::vector<SpokenSound> sounds = placedSounds(words, soundFits(sentence, states));
  for (const SpokenSound& sound : sounds) {
    clarity.sounds += sound.fit / double(sounds.size());
    clarity.eachSound.push_back(sound.fit);
  }
  return clarity;
}
