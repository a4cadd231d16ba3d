/*
 * Holds what the user sees of the audio output and passes their choices on to the engine behind
 * `output_`. At the start `load()` hands over what `choices_` has stored and then calls
 * `refresh()`, which replaces the whole state with the engine's report. The setters show a choice
 * first, then tell the engine, and for the device and follow-system read the report back, so a
 * refused choice disappears again. A committed level is stored only after such a report confirms
 * it. Between `startWatching()` and `stopWatching()` one shared timer repeats `refresh()`.
 */
#include "app/state/audio_settings/audio_settings_cubit.h"

#include <chrono>
#include <cmath>

#include "core/reports/logger.h"
#include "core/waiting/best_effort.h"
#include "core/waiting/finish.h"

using namespace std::chrono_literals;

AudioSettingsCubit::AudioSettingsCubit(std::shared_ptr<AudioOutput> output,
                                       std::shared_ptr<AudioOutputChoices> choices, Clock& clock)
    : output_(std::move(output)), choices_(std::move(choices)), clock_(clock) {
  // The state changes for many reasons, so the level is compared with the one last announced.
  // Going from 100 to 40 emits once; a new device list at 40 emits nothing.
  connect(this, &CubitBase::stateChanged, this, [this] {
    if (std::exchange(announcedLevel_, state().levelPercent) != state().levelPercent) Q_EMIT levelChanged();
  });
}

QStringList AudioSettingsCubit::deviceNames() const {
  QStringList names;
  for (const AudioOutputDevice& device : state().devices) names.append(device.name);
  return names;
}

Task<> AudioSettingsCubit::load() {
  const auto self = alive(this);
  update([](AudioSettingsState& state) { state.status = AudioSettingsStatus::Loading; });
  const bool follow = choices_->loadFollowSystem();
  const auto device = choices_->loadDevice();
  const auto levels = choices_->loadLevels();
  constexpr const char* failure = "Failed to restore audio output settings";
  // Each step runs only if the one before succeeded. Without a stored device that step is skipped
  // and `restored` stays true.
  bool restored = co_await bestEffort(output_->setLevels(levels), failure);
  if (restored && device) restored = co_await bestEffort(output_->setDevice(*device), failure);
  if (restored) restored = co_await bestEffort(output_->setFollowSystem(follow), failure);
  if (restored) co_return co_await refresh();
  update([](AudioSettingsState& state) { state.status = AudioSettingsStatus::Unavailable; });
}

Task<> AudioSettingsCubit::refresh() {
  const auto self = alive(this);
  try {
    const AudioOutputStatus now = co_await output_->status();
    // A complete state is published, not a patch, so anything a setter showed in advance gives way
    // to the report.
    publish({.status = now.available ? AudioSettingsStatus::Ready : AudioSettingsStatus::Unavailable,
             .devices = now.devices,
             .activeDevice = now.activeDevice,
             .systemDefault = now.systemDefault,
             .followSystem = now.followSystem,
             .preferredDevice = now.preferredDevice,
             .preferredDeviceAvailable = now.preferredDeviceAvailable,
             .levelPercent = now.levelPercent});
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("Failed to read audio output status"), error);
    // Devices and level keep their last values; only the status tells that they can't be relied
    // on.
    update([](AudioSettingsState& state) { state.status = AudioSettingsStatus::Unavailable; });
  }
}

void AudioSettingsCubit::startWatching() {
  watchers_++;
  // Further watchers share the timer. The extra refresh below spares a new page the first second
  // of waiting.
  if (!poll_) poll_ = clock_.every(1s, [this] { launch(refresh(), "AudioSettings"); });
  launch(refresh(), "AudioSettings");
}

void AudioSettingsCubit::stopWatching() {
  // Kept from going below zero: at -1, the next start and stop would end at -1 again and the timer
  // would go on.
  watchers_ = std::max(0, watchers_ - 1);
  if (watchers_ == 0) poll_.reset();
}

Task<> AudioSettingsCubit::setDevice(QString device) {
  const auto self = alive(this);
  // Read before the update below, which clears the flag.
  const bool followed = state().followSystem;
  update([&device](AudioSettingsState& state) {
    state.preferredDevice = device;
    state.preferredDeviceAvailable = true;
    state.followSystem = false;
  });
  choices_->saveDevice(device);
  if (followed) choices_->saveFollowSystem(false);
  co_await bestEffort(output_->setDevice(device), "Failed to set audio output device");
  if (followed && !state().followSystem)  // Unless the user has changed it back meanwhile.
    co_await bestEffort(output_->setFollowSystem(false), "Failed to set audio follow-system");
  co_await refresh();
}

Task<> AudioSettingsCubit::setFollowSystem(bool follow) {
  const auto self = alive(this);
  if (follow == state().followSystem) co_return;
  // Playback stays where it is, also when the system moves on.
  if (const auto device = state().activeDevice; !follow && !state().preferredDevice && device)
    co_return co_await setDevice(*device);
  // Reached when following is turned on, or turned off with a preferred device or without an
  // active one. `preferredDevice` stays as it was.
  update([follow](AudioSettingsState& state) { state.followSystem = follow; });
  choices_->saveFollowSystem(follow);
  co_await bestEffort(output_->setFollowSystem(follow), "Failed to set audio follow-system");
  co_await refresh();
}

Task<> AudioSettingsCubit::setLevelPercent(double percent) {
  const auto self = alive(this);
  update([percent](AudioSettingsState& state) { state.levelPercent = percent; });
  if (const auto device = state().activeDevice)
    co_await bestEffort(output_->setLevel(*device, percent), "Failed to set audio output level");
}

Task<EditResult> AudioSettingsCubit::commitLevelPercent(double percent) {
  const auto self = alive(this);
  // NaN is neither below 0 nor above 100, so the two comparisons alone would let it through.
  if (isClosed() || !std::isfinite(percent) || percent < 0 || percent > 100) co_return EditResult::Refused;
  co_await refresh();
  // A copy, to be compared with the active device after the waits below.
  const auto device = state().activeDevice;
  if (isClosed() || !outputAvailable() || !device) co_return EditResult::Refused;
  const bool told =
      co_await bestEffort(output_->setLevel(*device, percent), "Failed to commit audio output level");
  co_await refresh();
  if (isClosed()) co_return EditResult::Cancelled;
  // The report must show the same device and nearly the same level: for 40, a reported 40.005
  // counts as applied and 40.02 doesn't. If playback has moved to another device meanwhile, the
  // level isn't stored for either.
  const bool applied = told && outputAvailable() && state().activeDevice == device &&
                       std::abs(state().levelPercent - percent) < 0.01;
  if (applied) choices_->saveLevel(*device, percent);  // Only a level that the engine has taken.
  co_return applied ? EditResult::Applied : EditResult::Failed;
}

void AudioSettingsCubit::commitLevel(double percent) {
  launch(finish(commitLevelPercent(percent)), "AudioSettings");
}

void AudioSettingsCubit::close() {
  // Stopped first, so that no tick launches another refresh once the cubit is closed.
  poll_.reset();
  CubitBase::close();
}
