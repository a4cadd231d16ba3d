/*
 * Keeps the output's status in memory: the setters change `now`, and status() gives a copy of it.
 */
#pragma once

#include "app/services/audio/audio_output.h"

/// A computer that can play through its speakers and through a headset.
struct TwoOutputs : AudioOutput {
  AudioOutputStatus now{.devices = {{"Speakers", true}, {"Headset", false}},
                        .activeDevice = "Speakers",
                        .systemDefault = "Speakers",
                        .followSystem = true,
                        .available = true,
                        .levelPercent = 80};

  Task<AudioOutputStatus> status() override { co_return std::as_const(now); }
  // The name isn't compared with the devices, and followSystem stays as it was.
  Task<> setDevice(QString device) override {
    now.preferredDevice = now.activeDevice = device;
    now.preferredDeviceAvailable = true;
    co_return;
  }
  Task<> setFollowSystem(bool follow) override {
    now.followSystem = follow;
    co_return;
  }
  // There is one level, whichever device is named: 35.0 for "Headset" also shows for "Speakers".
  Task<> setLevel(QString, double percent) override {
    now.levelPercent = float(percent);
    co_return;
  }
  Task<> setLevels(std::map<QString, double>) override { co_return; }
};
