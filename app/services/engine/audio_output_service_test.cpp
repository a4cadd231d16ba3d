/*
 * Checks the service against a fake engine, whose handlers record what arrives and answer with
 * fixed values, and the store against real Preferences, partly filled behind its back.
 */
#include "app/services/engine/audio_output_service.h"

#include <gtest/gtest.h>

#include "bridge/engine_functions.h"
#include "testing/fake_engine.h"
#include "testing/print_text.h"

namespace {

TEST(AudioOutputService, PassesLevelsAndTheStatusOfTheEngineOn) {
  FakeEngine engine;
  QStringList levels;
  engine.on<engine_operation::setAudioOutputLevels>([&](const WireList<AudioOutputLevelEntry>& entries) {
    for (const auto& entry : entries) levels << entry.deviceId + ' ' + QString::number(entry.levelPercent);
  });
  engine.on<engine_operation::audioOutputStatus>([] {
    return AudioOutputStatus{
        .devices = {{{"Speakers", true}}}, .activeDevice = "Speakers", .available = true, .levelPercent = 80};
  });
  AudioOutputService output;
  resultOf(output.setLevels({{"Headphones", 12.5}, {"Speakers", 80}}));
  // The levels come in the map's order, by device name.
  EXPECT_EQ(levels, QStringList({"Headphones 12.5", "Speakers 80"}));
  const AudioOutputStatus status = resultOf(output.status());
  EXPECT_EQ(status.devices.items(), QList<AudioOutputDevice>({{"Speakers", true}}));
  EXPECT_EQ(status.activeDevice, "Speakers");
  EXPECT_EQ(status.levelPercent, 80);
}

TEST(AudioOutputStore, GivesBackOnlyChoicesThatMakeSense) {
  Preferences preferences;
  AudioOutputStore store(preferences);
  EXPECT_TRUE(store.loadFollowSystem());
  store.saveDevice("");
  EXPECT_EQ(store.loadDevice(), std::nullopt);

  // Clamped to 100 while saving, so this is the one level that loadLevels gives back.
  store.saveLevel("Speakers", 150);
  // Written past the store, so nothing clamps these three: the first is out of range, the second
  // names no device and the third is no number.
  preferences.setNumber("audio_output_level_Old", 150);
  preferences.setNumber("audio_output_level_", 50);
  preferences.setText("audio_output_level_Odd", "loud");
  EXPECT_EQ(store.loadLevels(), (std::map<QString, double>{{"Speakers", 100}}));
}

}  // namespace
