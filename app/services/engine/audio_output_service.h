/*
 * Declares both sides of the audio output: one class asks the engine, the other remembers choices
 * between runs.
 */
#pragma once

#include "app/services/audio/audio_output.h"
#include "core/state/preferences.h"

/// The engine's audio output. Every call starts the engine first.
class AudioOutputService : public AudioOutput {
 public:
  Task<AudioOutputStatus> status() override;
  Task<> setDevice(QString device) override;
  Task<> setFollowSystem(bool follow) override;
  Task<> setLevel(QString device, double percent) override;
  // Sends all levels in a single engine call, where setLevel makes one call for each device.
  Task<> setLevels(std::map<QString, double> percentByDevice) override;
};

/// The choices among the program's preferences.
class AudioOutputStore : public AudioOutputChoices {
 public:
  explicit AudioOutputStore(Preferences& preferences) : preferences_(preferences) {}

  std::optional<QString> loadDevice() override;
  void saveDevice(const QString& device) override;
  bool loadFollowSystem() override;
  void saveFollowSystem(bool follow) override;
  std::map<QString, double> loadLevels() override;
  void saveLevel(const QString& device, double percent) override;

 private:
  // Held by reference, so the preferences must outlive the store.
  Preferences& preferences_;
};
