#pragma once

#include "core/wire/microphone_turns.h"
#include "engine/media/job.h"
#include "engine/media/wav.h"
#include "engine/multitrack/mix_sound.h"
#include "engine/multitrack/track_editor.h"

namespace engine {

/// One microphone, as it was recorded.
struct Microphone {
  QString id;  ///< of its track
  uint64_t firstFrame = 0;
  std::shared_ptr<const WavReader> sound;
};

struct AutoMixSettings {
  float restGain = 0;                ///< of a microphone while its speaker rests
  bool dropsShortReactions = false;  ///< like "mhm", while somebody else speaks
};

/// Finds out who speaks when, and gives the points that leave only these microphones up. Voices that reach
/// other microphones too are told from their own speakers. Throws CancelledError.
TrackEditor::Changes autoMix(const std::vector<Microphone>& microphones, const AutoMixSettings& settings,
                             Job& job);

/// At which part's microphone somebody speaks when, by their places in the list: of several at once the
/// loudest one in the mix. Throws CancelledError.
std::vector<MicrophoneTurn> microphoneTurns(const std::vector<MixSound::Part>& parts, Job& job);

}  // namespace engine
