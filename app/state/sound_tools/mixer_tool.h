#pragma once

#include <QtQml/qqmlregistration.h>

#include "app/state/sound_tools/held_values.h"
#include "app/state/sound_tools/speakers/tool_speakers.h"
#include "ui_kit/views/editor/panels/mixer/mixer_speakers.h"
#include "ui_kit/views/editor/panels/speakers/speaker_levels.h"

/// The levels of the speakers, and the automatic that balances them.
class MixerTool : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("owned by SoundTools")
  Q_PROPERTY(MixerSpeakers* speakers READ speakers CONSTANT)
  Q_PROPERTY(SpeakerLevels* levels READ levels CONSTANT)
  Q_PROPERTY(bool loading READ isLoading NOTIFY changed)
  /// A speaker isn't at 0 dB.
  Q_PROPERTY(bool canReset READ canReset NOTIFY changed)
  /// The speakers were balanced, or are now.
  Q_PROPERTY(bool autoLevel READ isAutoLevel NOTIFY changed)
  Q_PROPERTY(bool levelling READ isLevelling NOTIFY changed)

 public:
  MixerTool(std::shared_ptr<TranscriptEditCubit> editing, ToolSpeakers& people);

  /// For each view of the levels, when it comes and when it goes.
  Q_INVOKABLE void beginShowing();
  Q_INVOKABLE void endShowing();

  Q_INVOKABLE void previewGain(const QString& speakerId, double gainDb);
  Q_INVOKABLE void commitGain(const QString& speakerId, double gainDb);
  Q_INVOKABLE void reset();
  Q_INVOKABLE void toggleAutoLevel();

  MixerSpeakers* speakers() { return &speakers_; }
  SpeakerLevels* levels() { return &levels_; }
  bool isLoading() const { return isLoading_; }
  bool canReset() const;
  bool isAutoLevel() const { return isLevelling() || state().sound.treatments.autoLevelEnabled; }
  bool isLevelling() const { return state().busy.busyReason == BusyReason::autoLeveling; }

 Q_SIGNALS:
  void changed();

 private:
  const TranscriptEditState& state() const { return editing_->state(); }
  void takeSpeakers();
  void readGains();
  void show();
  static Task<> read(std::shared_ptr<TranscriptEditCubit> editing, QStringList ids, QPointer<MixerTool> tool,
                     Generation::Ticket read);
  static Task<> commit(std::shared_ptr<TranscriptEditCubit> editing, QString speakerId, Decibels gain,
                       QPointer<MixerTool> tool, quint64 change);
  static Task<> resetAll(std::shared_ptr<TranscriptEditCubit> editing, QStringList ids);

  const std::shared_ptr<TranscriptEditCubit> editing_;
  ToolSpeakers& people_;
  MixerSpeakers speakers_;
  SpeakerLevels levels_;
  HeldValues<double> held_;
  std::vector<Subscription> gains_;
  Generation reads_;
  int mixVersion_ = 0;
  int shown_ = 0;
  Subscription amplitudes_;
  bool isLoading_ = true;
};
