#pragma once

#include <QtQml/qqmlregistration.h>

#include "app/state/editing/playback/meters.h"
#include "app/state/sound_tools/speakers/tool_speakers.h"
#include "ui_kit/views/editor/panels/speakers/speaker_levels.h"

/// A tool with a control for each speaker. It follows the recording as long as a view shows it.
class SpeakerTool : public QObject {
  Q_OBJECT
  QML_ANONYMOUS
  Q_PROPERTY(SpeakerLevels* levels READ levels CONSTANT)
  Q_PROPERTY(bool loading READ isLoading NOTIFY changed)
  /// A speaker's control isn't at rest.
  Q_PROPERTY(bool canReset READ canReset NOTIFY changed)

 public:
  SpeakerTool(std::shared_ptr<TranscriptEditCubit> editing, ToolSpeakers& people)
      : editing_(std::move(editing)), people_(people), levels_(editing_->meters().speakerAmplitudes()) {
    connect(&people_, &ToolSpeakers::loaded, this, [this] { takeSpeakers(); });
  }

  /// For each view of the tool, when it comes and when it goes.
  Q_INVOKABLE void beginShowing() {
    if (++shown_ == 1) {
      amplitudes_ = editing_->meters().watchSpeakerAmplitudes();
      appeared();
    }
    people_.beginShowing();
  }
  Q_INVOKABLE void endShowing() {
    people_.endShowing();
    if (--shown_ > 0) return;
    amplitudes_.reset();
    vanished();
  }

  SpeakerLevels* levels() { return &levels_; }
  bool isLoading() const { return isLoading_; }
  virtual bool canReset() const = 0;

 Q_SIGNALS:
  void changed();

 protected:
  /// There are others, or they are called something else.
  virtual void takeSpeakers() = 0;
  virtual void appeared() {}
  virtual void vanished() {}

  const TranscriptEditState& state() const { return editing_->state(); }
  bool isShown() const { return shown_ > 0; }
  QStringList speakerIds() const {
    QStringList ids;
    for (const ToolSpeaker& speaker : people_.list()) ids << speaker.id;
    return ids;
  }

  const std::shared_ptr<TranscriptEditCubit> editing_;
  ToolSpeakers& people_;
  Generation reads_;
  bool isLoading_ = true;

 private:
  SpeakerLevels levels_;
  int shown_ = 0;
  Subscription amplitudes_;
};
