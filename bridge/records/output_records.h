// Records about the audio output and the storage.
#pragma once

#include "bridge/wire/wire_types.h"

struct AudioOutputDeviceInfo {
  QString name;  // also the device's id in every call
  bool isSystemDefault = false;

  bool operator==(const AudioOutputDeviceInfo&) const = default;
  WIRE_FIELDS(name, isSystemDefault)
};

struct AudioOutputStatusInfo {
  WireList<AudioOutputDeviceInfo> devices;
  std::optional<QString> activeDevice;
  std::optional<QString> systemDefault;
  bool followSystem = false;
  std::optional<QString> preferredDevice;  // the one that the user chose
  bool preferredDeviceAvailable = false;
  bool available = false;  // whether sound can be played at all
  float levelPercent = 0;  // of the active device, 0 to 100

  bool operator==(const AudioOutputStatusInfo&) const = default;
  WIRE_FIELDS(devices, activeDevice, systemDefault, followSystem, preferredDevice, preferredDeviceAvailable,
              available, levelPercent)
};

struct AudioOutputLevelEntry {
  QString deviceId;
  float levelPercent = 0;

  bool operator==(const AudioOutputLevelEntry&) const = default;
  WIRE_FIELDS(deviceId, levelPercent)
};

struct StorageVolumeUsage {
  quint64 freeBytes = 0;
  quint64 totalBytes = 0;

  bool operator==(const StorageVolumeUsage&) const = default;
  WIRE_FIELDS(freeBytes, totalBytes)
};
