#pragma once

#include <QtQml/qqmlregistration.h>

#include "app/state/sound_tools/speakers/tool_speakers.h"
#include "ui_kit/views/editor/panels/spatial/spatial_speakers.h"
#include "ui_kit/views/editor/panels/speakers/speaker_levels.h"

/// Where the speakers sit around the listener. Their places are heard as soon as somebody is moved away from
/// the middle, and no longer once all sit there again.
class SpatialTool : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("owned by SoundTools")
  Q_PROPERTY(SpatialSpeakers* speakers READ speakers CONSTANT)
  Q_PROPERTY(SpeakerLevels* levels READ levels CONSTANT)
  Q_PROPERTY(bool loading READ isLoading NOTIFY changed)
  /// Somebody doesn't sit in the middle.
  Q_PROPERTY(bool canReset READ canReset NOTIFY changed)
  /// There is music that must be separated before places can be heard.
  Q_PROPERTY(bool blockedByMusic READ isBlockedByMusic NOTIFY changed)

 public:
  SpatialTool(std::shared_ptr<TranscriptEditCubit> editing, ToolSpeakers& people);

  /// For each view of the places, when it comes and when it goes. What was moved last is kept then.
  Q_INVOKABLE void beginShowing();
  Q_INVOKABLE void endShowing();

  /// For every step of a drag.
  Q_INVOKABLE void move(const QString& speakerId, int degrees);
  Q_INVOKABLE void reset();

  SpatialSpeakers* speakers() { return &speakers_; }
  SpeakerLevels* levels() { return &levels_; }
  bool isLoading() const { return isLoading_; }
  bool canReset() const;
  bool isBlockedByMusic() const { return !isLoading_ && !canBeHeard_; }

 Q_SIGNALS:
  void changed();

 private:
  const TranscriptEditState& state() const { return editing_->state(); }
  void takeSpeakers();
  void readPlaces();
  void showWhoSpeaks();
  void show();
  void switchOnOrOff();
  static Task<> read(std::shared_ptr<TranscriptEditCubit> editing, QStringList ids,
                     QPointer<SpatialTool> tool, Generation::Ticket read);
  static Task<> setHeard(std::shared_ptr<TranscriptEditCubit> editing, bool isHeard,
                         QPointer<SpatialTool> tool);

  const std::shared_ptr<TranscriptEditCubit> editing_;
  ToolSpeakers& people_;
  SpatialSpeakers speakers_;
  SpeakerLevels levels_;
  std::vector<Subscription> angles_;
  Generation reads_;
  /// Of the edit and of the mix, when the places were read last.
  std::pair<int, int> versions_;
  int shown_ = 0;
  Subscription amplitudes_, playhead_;
  QString speaking_;
  bool isLoading_ = true;
  bool canBeHeard_ = false;
  bool isTouched_ = false;  ///< Since it is shown. Opening it changes nothing.
  bool isSwitching_ = false;
};
