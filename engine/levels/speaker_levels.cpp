/*
 * Measures how loud each speaker is in an edit and suggests gains that bring them to one loudness.
 * The words are gathered by speaker from the timeline, then read from a sound in which the
 * speakers' own gains are cleared, so a suggestion replaces the current gain and isn't added to
 * it. The target is known only after all speakers are measured, so suggestions are made in a
 * second pass.
 */
#include "engine/levels/speaker_levels.h"

#include <algorithm>
#include <cmath>

#include "engine/edit/sound/edit_sound.h"
#include "engine/media/loudness_meter.h"

namespace engine {

namespace {

constexpr uint64_t kEnoughFrames = 120ull * kWorkingRate;  ///< of speech to know a speaker's loudness
constexpr uint64_t kTooFewFrames = 3ull * kWorkingRate;
constexpr size_t kWordsInARow = 32;
constexpr float kHighestGain = 6;

struct Speech {
  struct Word {
    int64_t at = 0;  ///< on the timeline
    uint32_t frames = 0;
  };

  uint16_t speaker = 0;
  std::vector<Word> words;
  uint64_t frames = 0;
};

std::vector<Speech> speechOf(const Snapshot& edit) {
  std::vector<Speech> speeches;
  edit.list.forEach(0, edit.list.size(), [&](const Unit& unit, uint32_t, uint64_t at) {
    if (unit.speaker == 0 || unit.source == 0 || unit.is(kSilence) || unit.is(kImported)) return;
    if (unit.heardFrames() == 0 || isMusicClip(unit, *edit.parts)) return;
    auto speech = std::ranges::find(speeches, unit.speaker, &Speech::speaker);
    // Inserting at the end keeps the speakers in order of first appearance.
    if (speech == speeches.end()) speech = speeches.insert(speech, {unit.speaker, {}, 0});
    speech->words.push_back({int64_t(at), unit.frames});
    speech->frames += unit.frames;
  });
  return speeches;
}

/// What is heard while all speakers' own levels are at 0 dB.
EditSound withoutSpeakerLevels(Snapshot edit) {
  // The mix is shared with the snapshot and const, so a copy is changed.
  Mix mix = *edit.mix;
  mix.speakerDb.clear();
  mix.isSpatial = false;
  edit.mix = std::make_shared<const Mix>(std::move(mix));
  return EditSound(std::move(edit));
}

double loudnessOf(const Speech& speech, const EditSound& sound) {
  const LoudnessMeter meter = makeLoudnessMeter();
  // Of a long speech a part is enough: rows of words from all over it.
  const size_t step = size_t(speech.frames / kEnoughFrames) + 1;
  std::vector<float> samples;
  for (size_t i = 0; i < speech.words.size(); ++i) {
    // With 300 s of speech `step` is 300 / 120 + 1 = 3, so words 0 to 31, 96 to 127 and so on are
    // measured. Below 120 s it is 1, and every word counts.
    if (i / kWordsInARow % step != 0) continue;
    const auto [at, frames] = speech.words[i];
    samples.resize(size_t(frames) * kWorkingChannels);
    sound.readSpeech(at, frames, samples.data());
    ebur128_add_frames_float(meter.get(), samples.data(), frames);
  }
  double loudness = -HUGE_VAL;
  ebur128_loudness_global(meter.get(), &loudness);
  return loudness;
}

}  // namespace

std::vector<SpeakerLevel> measureSpeakers(const Snapshot& snapshot) {
  const EditSound sound = withoutSpeakerLevels(snapshot);
  std::vector<SpeakerLevel> levels;
  double sum = 0;
  double quietest = HUGE_VAL;
  int measured = 0;
  for (const Speech& speech : speechOf(snapshot)) {
    SpeakerLevel level = {.speaker = speech.speaker};
    const auto gain = snapshot.mix->speakerDb.find(speech.speaker);
    if (gain != snapshot.mix->speakerDb.end()) level.currentDb = gain->second;
    // Skipped speakers keep this, their current gain.
    level.suggestedDb = level.currentDb;
    level.loudness = loudnessOf(speech, sound);
    if (speech.frames < kTooFewFrames || !std::isfinite(level.loudness)) {
      level.skipReason = QStringLiteral("There is too little speech");
    } else {
      sum += level.loudness;
      quietest = std::min(quietest, level.loudness);
      ++measured;
    }
    levels.push_back(std::move(level));
  }
  // The cap keeps the quietest from being lifted by more than 6 dB: at -16, -18 and -40 the mean
  // is -24.7, but the target becomes -34. With nobody measured, the divisor is 1 and the target
  // isn't used.
  const double target = std::min(sum / std::max(1, measured), quietest + kHighestGain);
  for (SpeakerLevel& level : levels) {
    if (level.skipReason) continue;
    if (measured == 1) {
      level.skipReason = QStringLiteral("There is no other speaker");
    } else {
      level.suggestedDb = float(std::round((target - level.loudness) * 10) / 10);
    }
  }
  return levels;
}

}  // namespace engine
