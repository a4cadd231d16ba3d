#include "engine/output/audio_devices.h"

#include <cubeb/cubeb.h>

#include <QtGlobal>
#include <algorithm>

#ifdef _WIN32
#include <combaseapi.h>
#endif

namespace engine {

AudioDevices& AudioDevices::instance() {
  static auto* devices = new AudioDevices;  // Never destroyed: sound may still play when the process ends.
  return *devices;
}

cubeb* AudioDevices::context() {
  // Finding the system's sound can take long: nothing else waits for that.
  std::call_once(start_, [this] {
#ifdef _WIN32
    // Every thread that calls cubeb must be in the multithreaded apartment. As long as that exists, threads
    // without one of their own are.
    CO_MTA_USAGE_COOKIE keepsApartment;
    CoIncrementMTAUsage(&keepsApartment);
#endif
    if (cubeb_init(&context_, "Tambrel Studio", nullptr) != CUBEB_OK) context_ = nullptr;
    if (context_ != nullptr) {
      const auto count = [](cubeb*, void* self) { ++static_cast<AudioDevices*>(self)->changes_; };
      cubeb_register_device_collection_changed(context_, CUBEB_DEVICE_TYPE_OUTPUT, count, this);
    }
  });
  return context_;
}

std::vector<AudioDevices::Device> AudioDevices::devices() {
  std::vector<Device> devices;
  cubeb* const system = context();
  cubeb_device_collection found = {};
  if (system != nullptr && cubeb_enumerate_devices(system, CUBEB_DEVICE_TYPE_OUTPUT, &found) == CUBEB_OK) {
    for (size_t i = 0; i < found.count; ++i) {
      const cubeb_device_info& info = found.device[i];
      if (info.state != CUBEB_DEVICE_STATE_ENABLED) continue;
      const char* name = info.friendly_name != nullptr ? info.friendly_name : info.device_id;
      if (name == nullptr) continue;
      devices.push_back(
          {QString::fromUtf8(name), bool(info.preferred & CUBEB_DEVICE_PREF_MULTIMEDIA), info.devid});
    }
    cubeb_device_collection_destroy(system, &found);
  }
  if (qEnvironmentVariableIntValue("ORVO_VIRTUAL_AUDIO") == 1) {
    devices.push_back({QStringLiteral("Virtual output"), devices.empty(), nullptr});
  }
  return devices;
}

AudioDevices::Status AudioDevices::status() {
  Status status = {.devices = devices()};
  std::lock_guard lock(mutex_);
  status.followsSystem = followsSystem_;
  status.preferred = preferred_;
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
