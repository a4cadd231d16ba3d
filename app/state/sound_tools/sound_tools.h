#pragma once

#include <QtQml/qqmlregistration.h>

#include <QPointer>

#include "app/state/sound_tools/mixer_tool.h"
#include "app/state/sound_tools/repair/breath_tool.h"
#include "app/state/sound_tools/repair/pause_rule_tool.h"
#include "app/state/sound_tools/repair/repair_tool.h"
#include "app/state/sound_tools/spatial_tool.h"
#include "app/state/sound_tools/velmor_tool.h"

/// What the tools beside an open editor show and change: a holder for each tab that needs one.
class SoundTools : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made with the editor's page")
  /// The two effects can't be used now; trying again may help.
  Q_PROPERTY(bool effectsUnavailable READ areEffectsUnavailable NOTIFY effectsChanged)
  Q_PROPERTY(bool retryingEffects READ isRetryingEffects NOTIFY effectsChanged)
  Q_PROPERTY(MixerTool* mixer READ mixer CONSTANT)
  Q_PROPERTY(VelmorTool* velmor READ velmor CONSTANT)
  Q_PROPERTY(SpatialTool* places READ places CONSTANT)
  Q_PROPERTY(BreathTool* breaths READ breaths CONSTANT)
  Q_PROPERTY(RepairTool* repair READ repair CONSTANT)
  Q_PROPERTY(PauseRuleTool* pauses READ pauses CONSTANT)

 public:
  /// `people` knows who the speakers are.
  SoundTools(std::shared_ptr<TranscriptEditCubit> editing, TimelineDelegate& people);

  MixerTool* mixer() { return &mixer_; }
  VelmorTool* velmor() { return &velmor_; }
  SpatialTool* places() { return &places_; }
  BreathTool* breaths() { return &breaths_; }
  RepairTool* repair() { return &repair_; }
  PauseRuleTool* pauses() { return &pauses_; }

  bool areEffectsUnavailable() const;
  bool isRetryingEffects() const { return retryingEffects_; }
  /// One at a time.
  Q_INVOKABLE void retryEffectsSetup();
  /// For a click on what can't be changed now, and for a retry that didn't help.
  Q_INVOKABLE static void showEffectsUnavailable(bool afterRetry = false);

 Q_SIGNALS:
  void effectsChanged();
  void effectsRetryFailed();

 private:
  static Task<> retry(std::shared_ptr<TranscriptEditCubit> editing, QPointer<SoundTools> tools);

  const std::shared_ptr<TranscriptEditCubit> editing_;
  ToolSpeakers speakers_;
  MixerTool mixer_;
  VelmorTool velmor_;
  SpatialTool places_;
  BreathTool breaths_;
  RepairTool repair_;
  PauseRuleTool pauses_;
  bool retryingEffects_ = false;
};
