/*
 * Opens the system's default input with cubeb on a worker and carries its sound, and word of its
 * loss, back to the thread that asked. A Recording owns the device, and a Listener turns calls
 * from the device's thread into queued calls on the caller's. record() ties the two to the handle
 * it returns. Letting that handle go first silences the listener and then launches the closing of
 * the device.
 */
#include "app/services/dictation/microphone.h"

#include <cubeb/cubeb.h>

#include <QObject>

#include "core/waiting/worker.h"
#include "core/wire/dictation.h"

#ifdef _WIN32
#include <combaseapi.h>
#endif

namespace {

/// Made and let go on a worker: devices take their time.
class Recording {
 public:
  using Heard = std::function<void(QByteArray)>;

  // A failure does not throw: it leaves `stream_` null, which isOpen() reports, and the destructor
  // frees whatever was made until then.
  Recording(Heard heard, std::function<void()> lost) : heard_(std::move(heard)), lost_(std::move(lost)) {
#ifdef _WIN32
    // Every thread that calls cubeb must be in the multithreaded apartment.
    static CO_MTA_USAGE_COOKIE keepsApartment = nullptr;
    if (keepsApartment == nullptr) CoIncrementMTAUsage(&keepsApartment);
#endif
    if (cubeb_init(&system_, "Tambrel Studio", nullptr) != CUBEB_OK) return;
    cubeb_stream_params format = {};
    format.format = CUBEB_SAMPLE_S16LE;
    format.rate = kDictationRate;
    format.channels = 1;
    format.layout = CUBEB_LAYOUT_MONO;
    // In frames, a tenth of a second: a rate of 16000 would give 1600.
    constexpr uint32_t kLatency = kDictationRate / 10;
    if (cubeb_stream_init(system_, &stream_, "Dictation", nullptr, &format, nullptr, nullptr, kLatency,
                          &Recording::take, &Recording::changed, this) != CUBEB_OK) {
      stream_ = nullptr;
    } else if (cubeb_stream_start(stream_) != CUBEB_OK) {
      // Cleared as it is destroyed, so the destructor does not destroy it again.
      cubeb_stream_destroy(std::exchange(stream_, nullptr));
    }
  }
  ~Recording() {
    if (stream_) {
      cubeb_stream_stop(stream_);
      cubeb_stream_destroy(stream_);
    }
    // Last, because cubeb wants a context's streams gone before the context.
    if (system_) cubeb_destroy(system_);
  }
  bool isOpen() const { return stream_ != nullptr; }

 private:
  static long take(cubeb_stream*, void* self, const void* sound, void*, long frames) {
    // One mono frame is one 16-bit sample, so 480 frames make 960 bytes. They are copied, as
    // cubeb's buffer is valid only during this call.
    static_cast<Recording*>(self)->heard_(
        QByteArray(static_cast<const char*>(sound), qsizetype(frames) * qsizetype(sizeof(qint16))));
    return frames;
  }
  static void changed(cubeb_stream*, void* self, cubeb_state state) {
    if (state == CUBEB_STATE_ERROR) static_cast<Recording*>(self)->lost_();
  }

  const Heard heard_;
  const std::function<void()> lost_;
  cubeb* system_ = nullptr;
  cubeb_stream* stream_ = nullptr;
};

/// Where what the device's thread says arrives, for as long as somebody listens.
struct Listener {
  QObject here;
  // A plain bool, so let the handle go on the thread of `here`.
  bool isWanted = true;

  void call(std::function<void()> event) {
    QMetaObject::invokeMethod(
        &here,
        [this, event = std::move(event)] {
          // Asked when the event runs, not when it is queued: events still waiting at the release
          // are dropped.
          if (isWanted) event();
        },
        Qt::QueuedConnection);
  }
};

/// The listener outlives the device.
Task<> letGo(std::shared_ptr<Recording> recording, std::shared_ptr<Listener>) {
  co_await onWorker([recording = std::move(recording)]() mutable { recording.reset(); });
}

}  // namespace

SystemMicrophone& SystemMicrophone::instance() {
  static SystemMicrophone microphone;
  return microphone;
}

Task<std::shared_ptr<void>> SystemMicrophone::record(Events events) {
  const auto listener = std::make_shared<Listener>();
  const auto heard = [to = listener.get(), say = events.heard](const QByteArray& sound) {
    to->call([say, sound] { say(sound); });
  };
  const auto lost = [to = listener.get(), say = events.lost] { to->call(say); };
  // The recording knows the listener only by raw pointer, so something else must keep the listener
  // alive until the device is closed.
  const auto recording = co_await onWorker([=] { return std::make_shared<Recording>(heard, lost); });
  if (!recording->isOpen()) co_return std::shared_ptr<void>();
  co_return std::shared_ptr<void>(nullptr, [listener, recording](void*) {
    listener->isWanted = false;
    launch(letGo(recording, listener), "Closing the microphone");
  });
}
