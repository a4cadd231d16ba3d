/*
 * Keeps one stream open to the chosen device and lets it pull sound from the renderer. play()
 * compares the device settings with the open stream, then leaves it alone, changes its level or
 * opens another. A stream asks for sound on a thread that isn't the caller's: cubeb's for a real
 * device, its own for the virtual one. The wanted level and the lost and ending flags pass between
 * these threads as atomics, while mutex_ guards the stream itself.
 */
#include "engine/output/audio_output.h"

#include <cubeb/cubeb.h>

#include <atomic>
#include <chrono>
#include <thread>

namespace engine {

namespace {

constexpr uint32_t kRate = 48000;
constexpr size_t kChannels = 2;
constexpr uint32_t kShortestLatency = kRate / 25;  ///< 40 ms: with less, a busy machine is heard

}  // namespace

/// An open device.
class AudioOutput::Stream {
 public:
  /// `status` has an active device.
  Stream(AudioRenderer& renderer, const AudioDevices::Status& status)
      : renderer_(renderer),
        device_(*status.active),
        followsDefault_(status.followsDefault()),
        wantedLevel_(status.levelPercent / 100),
        level_(status.levelPercent / 100) {}
  virtual ~Stream() = default;

  virtual bool isLost() const { return false; }
  bool goesWhereWanted(const AudioDevices::Status& status) const {
    // Both must match, because a device opened by its id and one opened as the system's default
    // are different streams. Equal devices also share their connection, so one found through a new
    // connection is opened again.
    return status.active == device_ && status.followsDefault() == followsDefault_;
  }
  void setLevel(float percent) { wantedLevel_ = percent / 100; }

 protected:
  void render(float* target, size_t frames) {
    renderer_.render(target, frames);
    const float wanted = wantedLevel_.load(std::memory_order_relaxed);
    // At a steady full level the samples stay as they are. Returning on zero frames also keeps the
    // step below from dividing by zero.
    if (frames == 0 || (wanted == 1 && level_ == 1)) return;
    // A change is spread over this one call: from 1 to 0.5 in 480 frames, each frame is about
    // 0.001 quieter than the last.
    const float step = (wanted - level_) / float(frames);
    for (size_t i = 0; i < frames; ++i) {
      level_ += step;
      for (size_t channel = 0; channel < kChannels; ++channel) target[i * kChannels + channel] *= level_;
    }
    // Rounding in the sum may leave level_ just beside its target, and the early return above
    // needs exactly 1.
    level_ = wanted;
  }

 private:
  AudioRenderer& renderer_;
  const AudioDevices::Device device_;
  const bool followsDefault_;
  std::atomic<float> wantedLevel_;
  float level_;  ///< glides, so that a change makes no click
};

namespace {

class SystemStream : public AudioOutput::Stream {
 public:
  SystemStream(AudioRenderer& renderer, const AudioDevices::Status& status) : Stream(renderer, status) {
    cubeb* const context = status.active->system.get();
    cubeb_stream_params format = {};
    format.format = CUBEB_SAMPLE_FLOAT32NE;
    format.rate = kRate;
    format.channels = kChannels;
    format.layout = CUBEB_LAYOUT_STEREO;
    uint32_t latency = 0;
    if (cubeb_get_min_latency(context, &format, &latency) != CUBEB_OK) latency = 0;
    latency = std::max(latency, kShortestLatency);
    // Without an id the system moves the sound itself when its default device changes.
    const auto* id = status.followsDefault() ? nullptr : status.active->id;
    if (cubeb_stream_init(context, &stream_, "Playback", nullptr, nullptr, const_cast<cubeb_devid>(id),
                          &format, latency, &SystemStream::fill, &SystemStream::changed, this) != CUBEB_OK) {
      stream_ = nullptr;
      isLost_ = true;
    } else if (cubeb_stream_start(stream_) != CUBEB_OK) {
      isLost_ = true;
    }
  }
  ~SystemStream() override {
    // stream_ is null when opening failed; a stream that opened but didn't start must still be
    // destroyed.
    if (stream_ == nullptr) return;
    cubeb_stream_stop(stream_);
    cubeb_stream_destroy(stream_);
  }

  bool isLost() const override { return isLost_; }

 private:
  static long fill(cubeb_stream*, void* self, const void*, void* target, long frames) {
    static_cast<SystemStream*>(self)->render(static_cast<float*>(target), size_t(frames));
    return frames;
  }
  static void changed(cubeb_stream*, void* self, cubeb_state state) {
    if (state == CUBEB_STATE_ERROR) static_cast<SystemStream*>(self)->isLost_ = true;
  }

  cubeb_stream* stream_ = nullptr;
  std::atomic<bool> isLost_ = false;
};

/// Plays to nobody, at the pace of a real device.
class VirtualStream : public AudioOutput::Stream {
 public:
  VirtualStream(AudioRenderer& renderer, const AudioDevices::Status& status)
      : Stream(renderer, status), thread_([this] { run(); }) {}
  ~VirtualStream() override {
    // The thread must end before the base class goes, since it calls render() until then.
    isEnding_ = true;
    thread_.join();
  }

 private:
  void run() {
    using Clock = std::chrono::steady_clock;
    constexpr size_t kFrames = kRate / 100;
    constexpr auto kPeriod = std::chrono::milliseconds(10);
    float samples[kFrames * kChannels];
    // Absolute times: what one round is late, the next one makes up for. A device that fell far behind
    // doesn't hurry after.
    for (Clock::time_point next = Clock::now(); !isEnding_;
         next = std::max(next, Clock::now() - 5 * kPeriod)) {
      // After a round that ends 80 ms past its time, next has been moved on by 30 ms, so only the
      // last 50 ms are caught up.
      next += kPeriod;
      std::this_thread::sleep_until(next);
      render(samples, kFrames);
    }
  }

  std::atomic<bool> isEnding_ = false;
  // Declared after isEnding_, so that the flag is set before the thread starts to read it.
  std::thread thread_;
};

}  // namespace

AudioOutput::AudioOutput(AudioRenderer& renderer) : renderer_(renderer) {}
AudioOutput::~AudioOutput() = default;

bool AudioOutput::open(const AudioDevices::Status& status) {
  // The old stream must end first, or two threads could call the renderer at once.
  stream_.reset();
  if (!status.active) return false;
  if (!status.active->system) {
    stream_ = std::make_unique<VirtualStream>(renderer_, status);
  } else {
    stream_ = std::make_unique<SystemStream>(renderer_, status);
  }
  if (stream_->isLost()) stream_.reset();
  return stream_ != nullptr;
}

bool AudioOutput::play() {
  std::lock_guard lock(mutex_);
  // Read before the status: a change that comes while the devices are listed then differs from
  // seenChanges_ and is looked at in the next call.
  const uint64_t changes = AudioDevices::instance().changes();
  const bool isPlaying = stream_ && !stream_->isLost();
  if (isPlaying && changes == seenChanges_) return true;
  const AudioDevices::Status status = AudioDevices::instance().status();
  seenChanges_ = changes;
  if (!isPlaying || !stream_->goesWhereWanted(status)) return open(status);
  stream_->setLevel(status.levelPercent);
  return true;
}

void AudioOutput::stop() {
  std::lock_guard lock(mutex_);
  stream_.reset();
}

}  // namespace engine
