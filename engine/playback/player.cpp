/*
 * Plays a sound with the work split between callers, a feeder thread and the device's thread.
 * Callers change the state under mutex_ and number each start as a new run. The feeder makes
 * blocks for the newest run and puts them in queue_; render() takes them out, fades where runs
 * meet and publishes in heard_ what was played. The playhead is read back from heard_, so it
 * follows the device and not the feeder, which is ahead. render() doesn't take mutex_.
 */
#include "engine/playback/player.h"

#include <algorithm>
#include <chrono>

#include "bridge/wire/engine_failures.h"
#include "engine/media/engine_error.h"
#include "engine/playback/sound_feed.h"

namespace engine {

namespace {

using namespace std::chrono_literals;

constexpr auto kLookAgain = 10ms;     ///< the device's thread wakes nobody: the feeder looks for itself
constexpr auto kKeepDevice = 2s;      ///< after the last sound
constexpr float kGlide = 1 / 240.0f;  ///< 5 ms from silence to full loudness

}  // namespace

// What the callers do. All positions are frames of the current sound.

void Player::setSound(std::shared_ptr<const TimelineSound> sound) {
  decltype(sounds_) gone;  // Let go outside the lock.
  std::lock_guard lock(mutex_);
  // A resting playhead keeps its place in the new sound, whose frames may be numbered differently.
  if (restingFrame_ > 0 && this->sound() && sound)
    restingFrame_ = double(this->sound()->frameIn(*sound, uint64_t(restingFrame_)));
  const Heard heard = heard_.load();
  // A sound is kept while the newest run is still unheard or blocks made from it may still be
  // playing, because playhead() converts positions with it.
  const auto isNeeded = [&](uint32_t number) {
    return isPlaying_ && (heard.run != lastRun_ || number >= heard.sound);
  };
  sounds_.emplace_back(sounds_.back().first + 1, std::move(sound));
  while (sounds_.size() > 1 && !isNeeded(sounds_.front().first)) {
    gone.push_back(std::move(sounds_.front()));
    sounds_.pop_front();
  }
}

void Player::openDevice() {
  if (!state().sound) throw EngineError("There is nothing to play");
  // mutex_ isn't held here: opening a device can take long, and the other calls shouldn't wait for
  // it.
  if (!output_.play()) throw EngineError(kNoAudioOutput);
}

void Player::play() {
  openDevice();
  std::lock_guard lock(mutex_);
  if (!isRunning()) begin(startFrame());
}

double Player::nextStart() const {
  std::lock_guard lock(mutex_);
  return isRunning() ? playhead() : startFrame();
}

void Player::playFrom(double frame) {
  openDevice();
  std::lock_guard lock(mutex_);
  begin(frame);
}

void Player::pause() {
  std::lock_guard lock(mutex_);
  if (!isRunning()) return;
  // The playhead is read before halt() ends the run. halt() clears isPaused_, so that is set
  // afterwards.
  halt(playhead());
  isPaused_ = true;
}

void Player::stop() {
  std::lock_guard lock(mutex_);
  halt(0);
}

void Player::seek(double frame) {
  std::lock_guard lock(mutex_);
  frame = frame > 0 ? std::min(frame, length()) : 0;
  if (isRunning()) {
    begin(frame);
  } else {
    const bool wasPaused = isPaused_;
    halt(frame);
    isPaused_ = wasPaused;
  }
}

void Player::setSpeed(double speed) {
  // Written as a negation so that NaN is refused too.
  if (!(speed >= 0.5 && speed <= 2)) throw EngineError("The speed must lie between half and double");
  std::lock_guard lock(mutex_);
  if (speed == speed_) return;
  speed_ = speed;
  if (isRunning()) begin(playhead());
}

void Player::close() {
  std::thread feeder;
  {
    std::lock_guard lock(mutex_);
    halt(0);
    isEnding_ = true;
    // The thread is taken out under the lock but joined without it, since the feeder needs mutex_
    // to finish.
    feeder.swap(feeder_);
  }
  changed_.notify_all();
  if (feeder.joinable()) feeder.join();
  // Only after the join, as the feeder could otherwise open the device again.
  output_.stop();
  std::lock_guard lock(mutex_);
  isEnding_ = false;
}

Player::State Player::state() const {
  std::lock_guard lock(mutex_);
  return {isRunning(), isPaused_, playhead(), speed_, sound()};
}

std::string Player::failure() const {
  std::lock_guard lock(mutex_);
  return failure_;
}

PlaybackMeter Player::meter() const {
  PlaybackMeter meter = heard_.load().meter;
  std::lock_guard lock(mutex_);
  if (!isRunning()) meter.left = meter.right = meter.speakerLevel = 0;
  return meter;
}

bool Player::isRunning() const {
  const Heard heard = heard_.load();
  // isPlaying_ stays true until the feeder notices the end, so what was heard last is asked as
  // well.
  return isPlaying_ && !(heard.run == lastRun_ && heard.isAtEnd);
}

double Player::playhead() const {
  const Heard heard = heard_.load();
  // In a run of which nothing was heard yet, heard_ still tells of an older one.
  if (!isPlaying_ || heard.run != lastRun_) return restingFrame_;
  const auto from = std::ranges::find(sounds_, heard.sound, &decltype(sounds_)::value_type::first);
  const double frame = std::min(heard.frame, length());
  if (from == sounds_.end() || from->first == sounds_.back().first || !from->second || !sound()) return frame;
  return double(from->second->frameIn(*sound(), uint64_t(heard.frame)));
}

void Player::begin(double frame) {
  restingFrame_ = frame;
  isPlaying_ = true;
  isPaused_ = false;
  failure_.clear();
  wantedRun_ = ++lastRun_;
  if (!feeder_.joinable()) feeder_ = std::thread([this] { feed(); });
  changed_.notify_all();
}

void Player::halt(double frame) {
  restingFrame_ = frame;
  isPlaying_ = false;
  isPaused_ = false;
  // Runs count from 1, so no block matches 0 and render() fades out.
  wantedRun_ = 0;
}

// The feeder's thread.

void Player::feed() {
  SoundFeed feed(effects_);
  uint32_t run = 0;
  uint32_t soundNumber = 0;
  bool isAtEnd = false;
  std::unique_lock lock(mutex_);
  while (!isEnding_) {
    if (!isRunning()) {
      // The run came to its end by itself. Resting there makes the next play() begin at 0.
      if (isPlaying_) halt(length());
      waitUntilNeeded(lock, feed);
      continue;
    }
    const auto [number, sound] = sounds_.back();
    const uint32_t wantedRun = lastRun_;
    const double from = restingFrame_;
    const double speed = speed_;
    lock.unlock();

    bool canPlay = sound != nullptr;
    std::string failure;
    PlaybackBlock* block = nullptr;
    try {
      if (canPlay && run != wantedRun) {
        feed.start(sound, from, speed);
        run = wantedRun;
        soundNumber = number;
        isAtEnd = false;
      }
      block = canPlay && !isAtEnd ? queue_.free() : nullptr;
      if (block != nullptr) {
        if (soundNumber != number) feed.change(sound);
        soundNumber = number;
        feed.next(*block);
        block->run = run;
        block->sound = number;
        isAtEnd = block->isLast;
        queue_.push();
      } else if (canPlay && !output_.play()) {
        canPlay = false;
        failure = kNoAudioOutput;
      }
    } catch (const std::exception& error) {
      canPlay = false;
      failure = error.what();
    }

    lock.lock();
    // The failure of a run that was replaced meanwhile is dropped: the new run gets its own try.
    if (!canPlay && lastRun_ == wantedRun && isPlaying_) {
      halt(playhead());
      isPaused_ = true;
      failure_ = std::move(failure);
    } else if (block == nullptr) {
      changed_.wait_for(lock, kLookAgain);
    }
  }
}

void Player::waitUntilNeeded(std::unique_lock<std::mutex>& lock, SoundFeed& feed) {
  const auto isNeeded = [this] { return isPlaying_ || isEnding_; };
  if (changed_.wait_for(lock, kKeepDevice, isNeeded)) return;
  // A play() that comes in while the lock is open may lose its device to stop(); feed() opens it
  // again once the queue is full.
  lock.unlock();
  output_.stop();
  feed.rest();
  lock.lock();
  changed_.wait(lock, isNeeded);
}

// The device's thread.

void Player::render(float* target, size_t frames) {
  constexpr size_t kFrames = PlaybackBlock::kFrames;
  // Silence first, so that an early return leaves the rest of the buffer defined.
  std::fill_n(target, frames * kWorkingChannels, 0.0f);
  const uint32_t wantedRun = wantedRun_.load(std::memory_order_acquire);
  while (frames > 0) {
    const PlaybackBlock* const block = nextBlock(wantedRun);
    if (block == nullptr) {
      loudness_ = 0;
      return;
    }
    const bool isWanted = block->run == wantedRun;
    const size_t count = std::min(frames, kFrames - playedFrames_);
    const float* source = &block->samples[playedFrames_ * kWorkingChannels];
    for (size_t i = 0; i < count; ++i) {
      // A fade takes 240 frames and may span two blocks: with 180 left in this one, loudness_
      // falls from 1 to 0.25, and 60 frames of the next finish it.
      loudness_ = std::clamp(loudness_ + (isWanted ? kGlide : -kGlide), 0.0f, 1.0f);
      *target++ = *source++ * loudness_;
      *target++ = *source++ * loudness_;
    }
    frames -= count;
    playedFrames_ += count;
    heardRun_ = block->run;
    const bool isFinished = playedFrames_ == kFrames;
    if (isWanted) {
      if (block->isClipped) isClipped_.store(true, std::memory_order_relaxed);
      // With position 9600 and step 2, the playhead is at 10080 after 240 played frames.
      heard_.store({block->run, block->sound, block->position + block->step * double(playedFrames_),
                    block->isLast && isFinished, block->meter});
    }
    if (!isFinished) continue;
    playedFrames_ = 0;
    queue_.pop();
  }
}

/// Drops what isn't to be heard any more, except for what the end of a run needs to fade out.
const PlaybackBlock* Player::nextBlock(uint32_t wantedRun) {
  while (const PlaybackBlock* const block = queue_.front()) {
    if (block->run == wantedRun || (block->run == heardRun_ && loudness_ > 0)) return block;
    // A block dropped half played must not leave its count to the next one.
    playedFrames_ = 0;
    queue_.pop();
  }
  return nullptr;
}

}  // namespace engine
