#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/edit/sound/timeline_sound.h"
#include "engine/effects/effect_chain.h"
#include "engine/media/loudness_meter.h"
#include "engine/playback/playback_block.h"

namespace soundtouch {
class SoundTouch;
}

namespace engine {

/// Makes the sound of a timeline, block by block, at any speed from half to double at the same pitch.
class SoundFeed {
 public:
  explicit SoundFeed(std::shared_ptr<const EffectRack> effects = std::make_shared<EffectRack>());
  ~SoundFeed();

  /// Begins at a frame of the timeline; the measurement of loudness begins anew.
  void start(std::shared_ptr<const TimelineSound> sound, double frame, double speed);
  /// Goes on with another sound from what is heard now, without a click.
  void change(std::shared_ptr<const TimelineSound> sound);
  void next(PlaybackBlock& block);
  /// Lets go of the sound and of the effects, which cost something even when nothing goes through them.
  void rest() {
    reader_ = {};
    chain_ = {};
  }

 private:
  struct Reader {
    std::shared_ptr<const TimelineSound> sound;
    int64_t frame = 0;
    std::vector<float> ahead = {};  ///< the piece of the sound around `frame`
    size_t used = 0;                ///< samples of it that were given out
    HeardSpeaker speaker = {};

    /// Reads a block.
    void next(float* target);
  };

  void read(float* target);
  void applyEffects(float* target, int64_t frame);
  void stretch(float* target);
  void measure(PlaybackBlock& block);

  std::shared_ptr<const EffectRack> effects_;
  EffectChain chain_;
  bool isBeginning_ = true;  ///< nothing was heard yet that the next block must join
  float masterGain_ = 1;
  Reader reader_;
  std::optional<Reader> before_;  ///< what was heard before a change: it fades out
  double heard_ = 0;              ///< the timeline frame of the next block
  double speed_ = 1;
  std::unique_ptr<soundtouch::SoundTouch> stretcher_;  ///< null at normal speed
  LoudnessMeter loudness_;
  uint32_t measuredBlocks_ = 0;
  PlaybackMeter meter_;
};

}  // namespace engine
