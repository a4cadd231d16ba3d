#pragma once

#include <memory>
#include <optional>

#include "engine/edit/edit_sound.h"
#include "engine/effects/effect_chain.h"
#include "engine/media/loudness_meter.h"
#include "engine/playback/playback_block.h"

namespace soundtouch {
class SoundTouch;
}

namespace engine {

/// Makes the sound of an edit, block by block, at any speed from half to double at the same pitch.
class EditFeed {
 public:
  explicit EditFeed(std::shared_ptr<const EffectRack> effects = std::make_shared<EffectRack>());
  ~EditFeed();

  /// Begins at a frame of the timeline; the measurement of loudness begins anew.
  void start(const Snapshot& edit, double frame, double speed);
  /// Goes on with another edit from the sound that is heard now, without a click.
  void change(const Snapshot& edit);
  void next(PlaybackBlock& block);
  /// Ends the effects, which cost something even when nothing goes through them.
  void rest() { chain_ = {}; }

 private:
  struct Reader {
    EditSound sound;
    int64_t frame = 0;
  };

  void read(float* target);
  void applyEffects(float* target);
  EffectChain chainFor(const EditSound& sound, int64_t frame,
                       std::shared_ptr<const EffectModules> modules) const;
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
