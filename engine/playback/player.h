#pragma once

#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <thread>

#include "engine/edit/sound/timeline_sound.h"
#include "engine/effects/effect_rack.h"
#include "engine/output/audio_output.h"
#include "engine/playback/playback_block.h"
#include "engine/playback/published.h"

namespace engine {

class SoundFeed;

/// Plays an edit or a mix. The device sets the pace: the playhead is where its sound is. May be used from any
/// thread, and answers at once; only play() may wait for a device to open.
///
/// A thread of its own makes blocks of sound ahead of time, which the device's thread takes. A change is
/// heard with the next block that is made, without a gap. When the sound can't be read, or its device goes
/// away and there is no other, playback pauses.
class Player : public AudioRenderer {
 public:
  struct State {
    bool isPlaying = false;
    bool isPaused = false;
    double frame = 0;  ///< the playhead, on the timeline of `sound`
    double speed = 1;
    std::shared_ptr<const TimelineSound> sound;  ///< null: nothing to play
  };

  explicit Player(std::shared_ptr<const EffectRack> effects = std::make_shared<EffectRack>())
      : effects_(std::move(effects)) {}
  /// Whoever derives from this must have called close().
  ~Player() override { close(); }

  /// What plays from now on. The playhead stays with the sound that is heard.
  void setSound(std::shared_ptr<const TimelineSound> sound);
  /// Ends playback and lets go of the device.
  void close();

  /// Plays from the playhead on; at the end, from the beginning. Throws EngineError when there is no device.
  void play();
  void playFrom(double frame);
  void pause();
  /// Where play() begins.
  double nextStart() const;
  /// Ends playback and returns to the beginning.
  void stop();
  void seek(double frame);
  void setSpeed(double speed);

  State state() const;
  /// Why playback paused by itself; empty when it didn't, and once it goes on.
  std::string failure() const;
  /// Levels are 0 while nothing plays.
  PlaybackMeter meter() const;
  /// Whether the sound was too loud for the device since the last reset.
  bool isClipped() const { return isClipped_; }
  void resetClipped() { isClipped_ = false; }

  void render(float* target, size_t frames) override;

 private:
  /// What the device's thread tells the others.
  struct Heard {
    uint32_t run = 0;
    uint32_t sound = 0;
    double frame = 0;
    bool isAtEnd = false;
    PlaybackMeter meter;
  };

  static constexpr double kAtEnd = 0.05 * kWorkingRate;

  // With mutex_ held.
  const std::shared_ptr<const TimelineSound>& sound() const { return sounds_.back().second; }
  double length() const { return sound() ? double(sound()->frames()) : 0; }
  bool isRunning() const;
  double playhead() const;
  double startFrame() const { return playhead() + kAtEnd < length() ? playhead() : 0; }
  void begin(double frame);
  void halt(double frame);

  void openDevice();
  void feed();
  void waitUntilNeeded(std::unique_lock<std::mutex>& lock, SoundFeed& feed);
  const PlaybackBlock* nextBlock(uint32_t wantedRun);

  const std::shared_ptr<const EffectRack> effects_;
  mutable std::mutex mutex_;
  std::condition_variable changed_;
  std::thread feeder_;
  bool isEnding_ = false;
  bool isPlaying_ = false;
  bool isPaused_ = false;
  double restingFrame_ = 0;  ///< where playback begins, or rests
  double speed_ = 1;
  std::string failure_;
  /// The sounds that blocks on their way were made from, and the current one last.
  std::deque<std::pair<uint32_t, std::shared_ptr<const TimelineSound>>> sounds_ = {{0, nullptr}};
  uint32_t lastRun_ = 0;

  AudioOutput output_{*this};

  // Between the feeder and the device's thread. Each time that playback begins anew, at another place or
  // speed, is a run of its own; blocks of older runs are dropped.
  BlockQueue queue_;
  std::atomic<uint32_t> wantedRun_ = 0;  ///< 0: silence
  Published<Heard> heard_;
  std::atomic<bool> isClipped_ = false;

  // Of the device's thread alone.
  size_t playedFrames_ = 0;  ///< of the block in front
  uint32_t heardRun_ = 0;
  float loudness_ = 0;  ///< glides to 0 and back to 1 where a run ends or begins
};

}  // namespace engine
