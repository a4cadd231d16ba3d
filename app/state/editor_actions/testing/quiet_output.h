/*
 * Stands in for both the sound output and the stored choices about it, so code that needs them
 * runs without hardware or settings. Its one piece of state is the level, which setLevel writes
 * and status reports; the other setters drop what they get.
 */
#pragma once

#include "app/state/audio_settings/audio_settings_cubit.h"

/// An output that plays wherever it is told to.
struct QuietOutput : AudioOutput, AudioOutputChoices {
  double percent = 100;

  Task<AudioOutputStatus> status() override {
    co_return {.devices = {{"Speakers", true}},
               .activeDevice = "Speakers",
               .available = true,
               .levelPercent = float(percent)};
  }
  Task<> setDevice(QString) override { co_return; }
  Task<> setFollowSystem(bool) override { co_return; }
  // One level for whatever device is named, so a later call replaces an earlier one.
  Task<> setLevel(QString, double level) override {
    percent = level;
    co_return;
  }
  Task<> setLevels(std::map<QString, double>) override { co_return; }
  std::optional<QString> loadDevice() override { return {}; }
  void saveDevice(const QString&) override {}
  bool loadFollowSystem() override { return true; }
  void saveFollowSystem(bool) override {}
  std::map<QString, double> loadLevels() override { return {}; }
  void saveLevel(const QString&, double) override {}
};
