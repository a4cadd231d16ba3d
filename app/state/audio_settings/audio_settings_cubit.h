#pragma once

#include <QtQml/qqmlregistration.h>

#include "app/services/audio/audio_output.h"
#include "core/state/cubit.h"
#include "core/state/edit_result.h"
#include "core/state/observable.h"
#include "core/waiting/clock.h"

namespace AudioSettingsStatuses {
Q_NAMESPACE
QML_NAMED_ELEMENT(AudioSettingsStatus)
enum class Value { Initial, Loading, Ready, Unavailable };
Q_ENUM_NS(Value)
}  // namespace AudioSettingsStatuses
using AudioSettingsStatus = AudioSettingsStatuses::Value;

struct AudioSettingsState {
  AudioSettingsStatus status = AudioSettingsStatus::Initial;
  QList<AudioOutputDevice> devices = {};
  std::optional<QString> activeDevice = {};
  std::optional<QString> systemDefault = {};
  bool followSystem = true;
  std::optional<QString> preferredDevice = {};
  bool preferredDeviceAvailable = true;
  double levelPercent = 100;
  bool operator==(const AudioSettingsState&) const = default;
};

/// Where playback goes and how loud it is. The engine's report always wins over what was shown before.
class AudioSettingsCubit : public Cubit<AudioSettingsState> {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the program's root")
  Q_PROPERTY(AudioSettingsStatuses::Value status READ status NOTIFY stateChanged)
  Q_PROPERTY(QStringList devices READ deviceNames NOTIFY stateChanged)
  Q_PROPERTY(QString outputDevice READ outputDevice NOTIFY stateChanged)
  Q_PROPERTY(QString systemDefault READ systemDefault NOTIFY stateChanged)
  Q_PROPERTY(QString preferredDevice READ preferredDevice NOTIFY stateChanged)
  Q_PROPERTY(bool preferredDeviceAvailable READ preferredDeviceAvailable NOTIFY stateChanged)
  Q_PROPERTY(bool followSystem READ followSystem NOTIFY stateChanged)
  /// Announced alone, so that volume controls needn't follow everything else.
  Q_PROPERTY(double levelPercent READ outputLevelPercent NOTIFY levelChanged)

 public:
  AudioSettingsCubit(std::shared_ptr<AudioOutput> output, std::shared_ptr<AudioOutputChoices> choices,
                     Clock& clock = SystemClock::instance());

  AudioSettingsStatus status() const { return state().status; }
  bool outputAvailable() const { return status() == AudioSettingsStatus::Ready; }
  QString outputDevice() const { return state().activeDevice.value_or(QString()); }
  double outputLevelPercent() const { return state().levelPercent; }
  QStringList deviceNames() const;
  QString systemDefault() const { return state().systemDefault.value_or(QString()); }
  QString preferredDevice() const { return state().preferredDevice.value_or(QString()); }
  bool preferredDeviceAvailable() const { return state().preferredDeviceAvailable; }
  bool followSystem() const { return state().followSystem; }

  /// Gives the engine the stored choices.
  Task<> load();
  Task<> refresh();
  /// While a page shows the devices, they are asked for every second. Each start needs its stop.
  Q_INVOKABLE void startWatching();
  Q_INVOKABLE void stopWatching();

  /// Playback stays on this device.
  Task<> setDevice(QString device);
  Task<> setFollowSystem(bool follow);
  /// While a slider is dragged. Nothing is stored.
  Task<> setLevelPercent(double percent);
  /// Applied once the engine reports the level.
  Task<EditResult> commitLevelPercent(double percent);

  // For views, which wait for nothing.
  Q_INVOKABLE void chooseDevice(const QString& device) { launch(setDevice(device), "AudioSettings"); }
  Q_INVOKABLE void chooseFollowSystem(bool follow) { launch(setFollowSystem(follow), "AudioSettings"); }
  Q_INVOKABLE void previewLevel(double percent) { launch(setLevelPercent(percent), "AudioSettings"); }
  Q_INVOKABLE void commitLevel(double percent);

  void close() override;

 Q_SIGNALS:
  void levelChanged();

 private:
  std::shared_ptr<AudioOutput> output_;
  std::shared_ptr<AudioOutputChoices> choices_;
  Clock& clock_;
  int watchers_ = 0;
  Clock::Timer poll_;
  double announcedLevel_ = 100;
};
