#pragma once

#include <QtQml/qqmlregistration.h>

#include "app/state/sound_tools/held_values.h"
#include "app/state/sound_tools/speakers/speaker_tool.h"
#include "ui_kit/views/editor/panels/mixer/mixer_speakers.h"

/// The levels of the speakers, and the automatic that balances them.
class MixerTool : public SpeakerTool {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("owned by SoundTools")
  Q_PROPERTY(MixerSpeakers* speakers READ speakers CONSTANT)
  /// What the mix as a whole is turned by, in words: that has no fader. Empty when it isn't.
  Q_PROPERTY(QString masterText READ masterText NOTIFY changed)
  /// The speakers were balanced, or are now.
  Q_PROPERTY(bool autoLevel READ isAutoLevel NOTIFY changed)
  Q_PROPERTY(bool levelling READ isLevelling NOTIFY changed)

 public:
  MixerTool(std::shared_ptr<TranscriptEditCubit> editing, ToolSpeakers& people);

  Q_INVOKABLE void previewGain(const QString& speakerId, double gainDb);
  Q_INVOKABLE void commitGain(const QString& speakerId, double gainDb);
  Q_INVOKABLE void reset();
  Q_INVOKABLE void toggleAutoLevel();

  MixerSpeakers* speakers() { return &speakers_; }
  QString masterText() const;
  /// A speaker isn't at 0 dB, or the whole mix.
  bool canReset() const override;
  bool isAutoLevel() const { return isLevelling() || state().sound.treatments.autoLevelEnabled; }
  bool isLevelling() const { return state().busy.busyReason == BusyReason::autoLeveling; }

 private:
  void takeSpeakers() override;
  void readGains();
  void show();
  static Task<> read(std::shared_ptr<TranscriptEditCubit> editing, QStringList ids, QPointer<MixerTool> tool,
                     Generation::Ticket read);
  static Task<> commit(std::shared_ptr<TranscriptEditCubit> editing, QString speakerId, Decibels gain,
                       QPointer<MixerTool> tool, quint64 change);
  static Task<> resetAll(std::shared_ptr<TranscriptEditCubit> editing, QStringList ids);

  MixerSpeakers speakers_;
  HeldValues<double> held_;
  std::vector<Subscription> gains_;
  double masterDb_ = 0;
  int mixVersion_ = 0;
};
