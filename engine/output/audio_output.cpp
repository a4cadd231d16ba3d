#include "engine/output/audio_output.h"

#include <cubeb/cubeb.h>

#include <atomic>
#include <chrono>
#include <thread>

namespace engine {

namespace {

constexpr uint32_t kRate = 48000;
constexpr size_t kChannels = 2;

}  // namespace

/// An open device.
class AudioOutput::Stream {
 public:
  Stream(AudioRenderer& renderer, AudioDevices::Device device)
      : renderer_(renderer), device_(std::move(device)) {}
  virtual ~Stream() = default;

  virtual bool isLost() const { return false; }
  const AudioDevices::Device& device() const { return device_; }
  void setLevel(float percent) { wantedLevel_ = percent / 100; }

 protected:
  void render(float* target, size_t frames) {
    renderer_.render(target, frames);
    const float wanted = wantedLevel_.load(std::memory_order_relaxed);
    if (wanted == 1 && level_ == 1) return;
    const float step = (wanted - level_) / float(frames);
    for (size_t i = 0; i < frames; ++i) {
      level_ += step;
      for (size_t channel = 0; channel < kChannels; ++channel) target[i * kChannels + channel] *= level_;
    }
    level_ = wanted;
  }

 private:
  AudioRenderer& renderer_;
  const AudioDevices::Device device_;
  std::atomic<float> wantedLevel_ = 1;
  float level_ = 1;  ///< glides, so that a change makes no click
};

namespace {

class SystemStream : public AudioOutput::Stream {
 public:
  /// `followsDefault`: the system moves the sound itself when its default device changes.
  SystemStream(AudioRenderer& renderer, const AudioDevices::Device& device, cubeb* context,
               bool followsDefault)
      : Stream(renderer, device) {
    cubeb_stream_params format = {};
    format.format = CUBEB_SAMPLE_FLOAT32NE;
    format.rate = kRate;
    format.channels = kChannels;
    format.layout = CUBEB_LAYOUT_STEREO;
    uint32_t latency = 0;
    if (cubeb_get_min_latency(context, &format, &latency) != CUBEB_OK) latency = 0;
    latency = std::max(latency, kRate / 50);
    const auto* id = followsDefault ? nullptr : device.id;
    if (cubeb_stream_init(context, &stream_, "Playback", nullptr, nullptr, const_cast<cubeb_devid>(id),
                          &format, latency, &SystemStream::fill, &SystemStream::changed, this) != CUBEB_OK) {
      stream_ = nullptr;
      isLost_ = true;
    } else if (cubeb_stream_start(stream_) != CUBEB_OK) {
      isLost_ = true;
    }
  }
  ~SystemStream() override {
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
  using Stream::Stream;
  ~VirtualStream() override {
    isEnding_ = true;
    thread_.join();
  }

  void start() {
    thread_ = std::thread([this] { run(); });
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
      next += kPeriod;
      std::this_thread::sleep_until(next);
      render(samples, kFrames);
    }
  }

  std::atomic<bool> isEnding_ = false;
  std::thread thread_;
};

}  // namespace

AudioOutput::AudioOutput(AudioRenderer& renderer) : renderer_(renderer) {}
AudioOutput::~AudioOutput() = default;

bool AudioOutput::open(const AudioDevices::Status& status) {
  stream_.reset();
  if (!status.active) return false;
  if (status.active->id == nullptr) {
    auto stream = std::make_unique<VirtualStream>(renderer_, *status.active);
    stream->setLevel(status.levelPercent);
    stream->start();
    stream_ = std::move(stream);
    return true;
  }
  auto stream = std::make_unique<SystemStream>(renderer_, *status.active, AudioDevices::instance().context(),
                                               status.followsSystem && status.active->isDefault);
  if (stream->isLost()) return false;
  stream->setLevel(status.levelPercent);
  stream_ = std::move(stream);
  return true;
}

bool AudioOutput::play() {
  std::lock_guard lock(mutex_);
  const uint64_t changes = AudioDevices::instance().changes();
  const bool isPlaying = stream_ && !stream_->isLost();
  if (isPlaying && changes == seenChanges_) return true;
  const AudioDevices::Status status = AudioDevices::instance().status();
  seenChanges_ = changes;
  if (!isPlaying || status.active != stream_->device()) return open(status);
  stream_->setLevel(status.levelPercent);
  return true;
}

void AudioOutput::stop() {
  std::lock_guard lock(mutex_);
  stream_.reset();
}

}  // namespace engine
