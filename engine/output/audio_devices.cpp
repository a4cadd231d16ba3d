/*
 * Lists the outputs that cubeb finds and settles which one is played to and how loud. A status is
 * made afresh on each request: the devices are enumerated under one mutex, then the user's
 * settings, kept under another, pick among them. Each setter, and the callback that cubeb makes
 * when devices come or go, raises one atomic counter, by which a caller can tell whether to ask
 * again.
 */
#include "engine/output/audio_devices.h"

#include <cubeb/cubeb.h>

#include <QtGlobal>
#include <algorithm>

#ifdef _WIN32
#include <combaseapi.h>
#endif

namespace engine {

namespace {

// Each device carries a share of the connection, because its id means something only there; the
// connection lives at least as long as a copy of the device.
std::vector<AudioDevices::Device> devicesOf(const std::shared_ptr<cubeb>& system) {
  cubeb_device_collection found = {};
  if (!system || cubeb_enumerate_devices(system.get(), CUBEB_DEVICE_TYPE_OUTPUT, &found) != CUBEB_OK)
    return {};
  std::vector<AudioDevices::Device> devices;
  for (size_t i = 0; i < found.count; ++i) {
    const cubeb_device_info& info = found.device[i];
    const char* name = info.friendly_name != nullptr ? info.friendly_name : info.device_id;
    if (info.state != CUBEB_DEVICE_STATE_ENABLED || name == nullptr) continue;
    devices.push_back(
        {QString::fromUtf8(name), bool(info.preferred & CUBEB_DEVICE_PREF_MULTIMEDIA), system, info.devid});
  }
  cubeb_device_collection_destroy(system.get(), &found);
  return devices;
}

}  // namespace

AudioDevices& AudioDevices::instance() {
  static auto* devices = new AudioDevices;  // Never destroyed: sound may still play when the process ends.
  return *devices;
}

/// Null when the system has no sound at all.
std::shared_ptr<cubeb> AudioDevices::connect() {
#ifdef _WIN32
  // Every thread that calls cubeb must be in the multithreaded apartment. As long as that exists, threads
  // without one of their own are.
  static CO_MTA_USAGE_COOKIE keepsApartment = nullptr;
  // A cookie that is set shows that the apartment is held already, so later connections don't
  // raise the usage count again.
  if (keepsApartment == nullptr) CoIncrementMTAUsage(&keepsApartment);
#endif
  cubeb* system = nullptr;
  if (cubeb_init(&system, "Tambrel Studio", nullptr) != CUBEB_OK) return nullptr;
  const auto count = [](cubeb*, void* self) { ++static_cast<AudioDevices*>(self)->changes_; };
  cubeb_register_device_collection_changed(system, CUBEB_DEVICE_TYPE_OUTPUT, count, this);
  return {system, [](cubeb* last) {
            // The callback is taken off first, so that none comes while the connection is being
            // destroyed.
            cubeb_register_device_collection_changed(last, CUBEB_DEVICE_TYPE_OUTPUT, nullptr, nullptr);
            cubeb_destroy(last);
          }};
}

std::vector<AudioDevices::Device> AudioDevices::devices() {
  std::lock_guard lock(systemMutex_);
  std::vector<Device> devices = devicesOf(system_);
  if (devices.empty()) {
    // A sound server that was started later, or anew, is found only by a new connection.
    system_ = connect();
    devices = devicesOf(system_);
  }
  if (qEnvironmentVariableIntValue("ORVO_VIRTUAL_AUDIO") == 1) {
    // isDefault is worked out before the device is added, so it is true only when no real one was
    // found.
    devices.push_back({.name = QStringLiteral("Virtual output"), .isDefault = devices.empty()});
  }
  return devices;
}

AudioDevices::Status AudioDevices::status() {
  // devices() takes and releases systemMutex_ before mutex_ is taken here, so the two aren't held
  // together.
  Status status = {.devices = devices()};
  std::lock_guard lock(mutex_);
  status.followsSystem = followsSystem_;
  status.preferred = preferred_;
  // The first call that finds a device wins. With A as the system's default and B preferred, B is
  // active while it is there, and A once B is gone.
  const auto choose = [&](auto isWanted) {
    const auto device = std::ranges::find_if(status.devices, isWanted);
    if (!status.active && device != status.devices.end()) status.active = *device;
  };
  if (!followsSystem_) choose([&](const Device& device) { return device.name == preferred_; });
  choose([](const Device& device) { return device.isDefault; });
  choose([](const Device&) { return true; });
  if (status.active && levels_.contains(status.active->name))
    status.levelPercent = levels_[status.active->name];
  return status;
}

void AudioDevices::prefer(const QString& name) {
  std::lock_guard lock(mutex_);
  // An empty name clears the preference but leaves followsSystem_ as it is.
  preferred_ = name.isEmpty() ? std::nullopt : std::optional(name);
  if (preferred_) followsSystem_ = false;
  ++changes_;
}

void AudioDevices::followSystem(bool follow) {
  std::lock_guard lock(mutex_);
  followsSystem_ = follow;
  ++changes_;
}

void AudioDevices::setLevel(const QString& name, float percent) {
  std::lock_guard lock(mutex_);
  levels_[name] = std::clamp(percent, 0.0f, 100.0f);
  ++changes_;
}

}  // namespace engine
