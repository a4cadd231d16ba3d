#pragma once

#include <QString>
#include <atomic>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <vector>

struct cubeb;

namespace engine {

/// The devices that can play sound, which of them does, and how loud each is. One for the whole process; may
/// be used from any thread.
///
/// Where there is no sound card, ORVO_VIRTUAL_AUDIO=1 in the environment adds a device that plays to nobody.
class AudioDevices {
 public:
  struct Device {
    QString name;  ///< also its id for the application
    bool isDefault = false;
    std::shared_ptr<cubeb> system;  ///< the connection that found it; null: the virtual device
    const void* id = nullptr;       ///< what it is called there

    bool operator==(const Device&) const = default;
  };
  struct Status {
    std::vector<Device> devices;
    std::optional<Device> active;  ///< none: no sound can be played
    bool followsSystem = true;
    std::optional<QString> preferred;
    float levelPercent = 100;  ///< of the active device

    bool followsDefault() const { return followsSystem && active && active->isDefault; }
  };

  static AudioDevices& instance();

  Status status();
  /// Plays to this device whenever it is there, unless the system's default is followed.
  void prefer(const QString& name);
  void followSystem(bool follow);
  void setLevel(const QString& name, float percent);

  /// Grows with everything above, and when a device comes or goes.
  uint64_t changes() const { return changes_; }

 private:
  AudioDevices() = default;
  std::shared_ptr<cubeb> connect();
  std::vector<Device> devices();

  std::mutex systemMutex_;  ///< of its own: finding devices can take long, and no setting waits for that
  std::shared_ptr<cubeb> system_;
  std::atomic<uint64_t> changes_ = 1;
  std::mutex mutex_;
  bool followsSystem_ = true;
  std::optional<QString> preferred_;
  std::map<QString, float> levels_;
};

}  // namespace engine
