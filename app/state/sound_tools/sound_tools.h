#pragma once

#include <QtQml/qqmlregistration.h>

#include <QPointer>

#include "app/state/editing/transcript_edit_cubit.h"
#include "ui_kit/views/editor/model/timeline_delegate.h"

/// What the tools beside an open editor show and change: a holder for each tab that needs one.
class SoundTools : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made with the editor's page")
  /// The two effects can't be used now; trying again may help.
  Q_PROPERTY(bool effectsUnavailable READ areEffectsUnavailable NOTIFY effectsChanged)
  Q_PROPERTY(bool retryingEffects READ isRetryingEffects NOTIFY effectsChanged)

 public:
  /// `people` knows who the speakers are.
  SoundTools(std::shared_ptr<TranscriptEditCubit> editing, TimelineDelegate& people);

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
  TimelineDelegate& people_;
  bool retryingEffects_ = false;
};
