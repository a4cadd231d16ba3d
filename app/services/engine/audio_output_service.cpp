/*
 * Passes audio output requests on to the engine and keeps the user's choices in the preferences.
 * The service half awaits the engine's start before each bridge call, so a start that throws
 * reaches the caller and no request is sent. The store half reads with care: a bad value becomes a
 * default or is left out, while a save lets exceptions through.
 */
#include "app/services/engine/audio_output_service.h"

#include <algorithm>
#include <cmath>

#include "app/services/engine/orvo_editor_runtime.h"
#include "bridge/engine_functions.h"
#include "core/reports/logger.h"

namespace {

const QString deviceKey = QStringLiteral("audio_output_device");
const QString followKey = QStringLiteral("audio_output_follow_system");
// Each device has its own key, the prefix followed by the device: "Speakers" is kept under
// "audio_output_level_Speakers".
const QString levelPrefix = QStringLiteral("audio_output_level_");

Task<> engineStarted() { return OrvoEditorRuntime::instance().ensureInitialized(); }

}  // namespace

Task<AudioOutputStatus> AudioOutputService::status() {
  co_await engineStarted();
  co_return co_await audioOutputStatus();
}

Task<> AudioOutputService::setDevice(QString device) {
  co_await engineStarted();
  co_await setAudioOutputDevice(device);
}

Task<> AudioOutputService::setFollowSystem(bool follow) {
  co_await engineStarted();
  co_await setAudioOutputFollowSystem(follow);
}

Task<> AudioOutputService::setLevel(QString device, double percent) {
  co_await engineStarted();
  co_await setAudioOutputLevel(device, float(percent));
}

Task<> AudioOutputService::setLevels(std::map<QString, double> percentByDevice) {
  co_await engineStarted();
  WireList<AudioOutputLevelEntry> entries;
  // The map is sorted by device, so the engine gets the entries in that order, all in one call.
  for (const auto& [device, percent] : percentByDevice) entries.append({device, float(percent)});
  co_await setAudioOutputLevels(entries);
}

std::optional<QString> AudioOutputStore::loadDevice() {
  try {
    // An empty text counts as no choice, so saving an empty device clears the saved one.
    if (const auto device = preferences_.text(deviceKey); device && !device->isEmpty()) return device;
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("Failed to read audio output device"), error);
  }
  return std::nullopt;
}

void AudioOutputStore::saveDevice(const QString& device) { preferences_.setText(deviceKey, device); }

bool AudioOutputStore::loadFollowSystem() {
  try {
    // A missing key means following the system, the same answer as for an unreadable one.
    return preferences_.truth(followKey).value_or(true);
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("Failed to read audio follow-system preference"), error);
    return true;
  }
}

void AudioOutputStore::saveFollowSystem(bool follow) { preferences_.setTruth(followKey, follow); }

std::map<QString, double> AudioOutputStore::loadLevels() {
  std::map<QString, double> levels;
  for (const QString& key : preferences_.keys(levelPrefix)) {
    const QString device = key.mid(levelPrefix.size());
    if (device.isEmpty()) continue;
    // The try stands inside the loop so that one unreadable level doesn't cost the others.
    try {
      // NaN stands for a missing number and is skipped quietly. Without that check it would fail
      // the range test and be reported as out of range.
      const double level = preferences_.number(key).value_or(std::nan(""));
      if (std::isnan(level)) continue;
      if (level >= 0 && level <= 100)
        levels[device] = level;
      else
        AppLogger::warning(QStringLiteral("Discarding out-of-range audio output level for \"%1\": %2%")
                               .arg(device)
                               .arg(level));
    } catch (const std::exception& error) {
      AppLogger::warning(QStringLiteral("Discarding unreadable audio output level for \"%1\"").arg(device),
                         error);
    }
  }
  return levels;
}

void AudioOutputStore::saveLevel(const QString& device, double percent) {
  // Clamped to the range that loadLevels accepts: 150 is stored as 100, and -5 as 0.
  preferences_.setNumber(levelPrefix + device, std::clamp(percent, 0.0, 100.0));
}
