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
    const void* id = nullptr;  ///< what the system calls it; null: the virtual device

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

  /// Null when the system has no sound at all.
  cubeb* context();

 private:
  AudioDevices() = default;
  std::vector<Device> devices();

  std::once_flag start_;
  cubeb* context_ = nullptr;
  std::atomic<uint64_t> changes_ = 1;
  std::mutex mutex_;
  bool followsSystem_ = true;
  std::optional<QString> preferred_;
  std::map<QString, float> levels_;
};

}  // namespace engine
