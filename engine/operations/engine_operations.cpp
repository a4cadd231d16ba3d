// What needs no project: audio output, storage, and the cache of waveforms.
#include "engine/operations/operations.h"
#include "engine/operations/shared_peaks.h"
#include "engine/output/audio_devices.h"

namespace engine {

namespace {

AudioOutputStatusInfo outputStatus() {
  const AudioDevices::Status status = AudioDevices::instance().status();
  AudioOutputStatusInfo info = {.followSystem = status.followsSystem,
                                .preferredDevice = status.preferred,
                                .available = status.active.has_value(),
                                .levelPercent = status.levelPercent};
  if (status.active) info.activeDevice = status.active->name;
  for (const AudioDevices::Device& device : status.devices) {
    info.devices.append({device.name, device.isDefault});
    if (device.isDefault) info.systemDefault = device.name;
    if (device.name == status.preferred) info.preferredDeviceAvailable = true;
  }
  return info;
}

void fillInOutput(EngineDispatch& engine) {
  using namespace engine_operation;
  engine.on<audioOutputStatus>(Lane::Pool, outputStatus);
  engine.on<setAudioOutputDevice>(Lane::Immediate,
                                  [](const QString& name) { AudioDevices::instance().prefer(name); });
  engine.on<setAudioOutputFollowSystem>(Lane::Immediate,
                                        [](bool follow) { AudioDevices::instance().followSystem(follow); });
  engine.on<setAudioOutputLevel>(Lane::Immediate, [](const QString& name, float percent) {
    AudioDevices::instance().setLevel(name, percent);
  });
  engine.on<setAudioOutputLevels>(Lane::Immediate, [](const WireList<AudioOutputLevelEntry>& levels) {
    for (const AudioOutputLevelEntry& level : levels) {
      AudioDevices::instance().setLevel(level.deviceId, level.levelPercent);
    }
  });
}
ENGINE_OPERATIONS(fillInOutput)

StorageVolumeUsage usageOf(const QString& path, const std::optional<QString>&) {
  std::error_code error;
  std::filesystem::path folder = std::filesystem::absolute(pathOf(path), error);
  // The folder itself may not be there yet.
  while (!std::filesystem::exists(folder, error) && folder.has_relative_path()) folder = folder.parent_path();
  const std::filesystem::space_info space = std::filesystem::space(folder, error);
  if (error) throw EngineError("The storage can't be read: " + error.message());
  return {space.available, space.capacity};
}

void fillInStorage(EngineDispatch& engine) {
  engine.on<engine_operation::storageVolumeUsage>(Lane::Pool, usageOf);
}
ENGINE_OPERATIONS(fillInStorage)

void fillInPeaks(EngineDispatch& engine) {
  using namespace cache_operation;
  engine.on<newInstance>(Lane::Pool, [](const QString& path) {
    return newEngineHandle<::WaveformCache>(std::make_shared<SharedPeaks>(path));
  });
  engine.on<changes>(Lane::Ordered, [](SharedPeaks& peaks, const ChangeSink& sink) {
    if (const auto before = std::exchange(peaks.listener, sink)) before->close();
    peaks.cache->listen([sink](uint64_t change) { sink.send(change); });
  });
  engine.on<cache_operation::close>(Lane::Ordered, [](SharedPeaks& peaks) {
    peaks.cache->close();
    if (peaks.listener) std::exchange(peaks.listener, std::nullopt)->close();
  });
  engine.on<editor_operation::setWaveformCache>(Lane::Ordered,
                                                [](Project& project, const ::WaveformCache& cache) {
                                                  project.setPeaks(engineObject<SharedPeaks>(cache)->cache);
                                                });
  engine.on<editor_operation::invalidateWaveformPeakCache>(
      Lane::Ordered, [](Project& project) { project.painter()->forget(); });
}
ENGINE_OPERATIONS(fillInPeaks)

}  // namespace

}  // namespace engine
