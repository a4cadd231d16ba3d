#pragma once

#include <map>

#include "bridge/records/output_records.h"
#include "core/waiting/task.h"

using AudioOutputDevice = AudioOutputDeviceInfo;
using AudioOutputStatus = AudioOutputStatusInfo;

/// Where the engine plays, and how loud. What fails throws.
class AudioOutput {
 public:
  virtual ~AudioOutput() = default;
  virtual Task<AudioOutputStatus> status() = 0;
  virtual Task<> setDevice(QString device) = 0;
  virtual Task<> setFollowSystem(bool follow) = 0;
  virtual Task<> setLevel(QString device, double percent) = 0;
  virtual Task<> setLevels(std::map<QString, double> percentByDevice) = 0;
};

/// The user's choices, kept for the next start. Nothing here fails: what can't be read or kept is logged.
class AudioOutputChoices {
 public:
  virtual ~AudioOutputChoices() = default;
  virtual std::optional<QString> loadDevice() = 0;
  virtual void saveDevice(const QString& device) = 0;
  virtual bool loadFollowSystem() = 0;
  virtual void saveFollowSystem(bool follow) = 0;
  virtual std::map<QString, double> loadLevels() = 0;
  virtual void saveLevel(const QString& device, double percent) = 0;
};
