#pragma once

#include <QtQml/qqmlregistration.h>

#include "app/state/sound_tools/speakers/speaker_tool.h"
#include "ui_kit/views/editor/panels/spatial/spatial_speakers.h"

/// Where the speakers sit around the listener. Their places are heard as soon as somebody is moved away from
/// the middle, and no longer once all sit there again. What was moved last is kept when the tool isn't shown
/// any more.
class SpatialTool : public SpeakerTool {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("owned by SoundTools")
  Q_PROPERTY(SpatialSpeakers* speakers READ speakers CONSTANT)
  /// There is music that must be separated before places can be heard.
  Q_PROPERTY(bool blockedByMusic READ isBlockedByMusic NOTIFY changed)

 public:
  SpatialTool(std::shared_ptr<TranscriptEditCubit> editing, ToolSpeakers& people);

  /// A hand takes up a speaker. What it does until it takes up another one is one step of the history.
  Q_INVOKABLE void takeUp();
  /// For every step of a drag.
  Q_INVOKABLE void move(const QString& speakerId, int degrees);
  Q_INVOKABLE void reset();

  SpatialSpeakers* speakers() { return &speakers_; }
  /// Somebody doesn't sit in the middle.
  bool canReset() const override;
  bool isBlockedByMusic() const { return !isLoading_ && !canBeHeard_; }

 private:
  void takeSpeakers() override;
  void appeared() override;
  void vanished() override;
  void readPlaces();
  void showWhoSpeaks();
  void show();
  void switchOnOrOff();
  static Task<> read(std::shared_ptr<TranscriptEditCubit> editing, QStringList ids,
                     QPointer<SpatialTool> tool, Generation::Ticket read);
  static Task<> setHeard(std::shared_ptr<TranscriptEditCubit> editing, bool isHeard,
                         QPointer<SpatialTool> tool);

  SpatialSpeakers speakers_;
  std::vector<Subscription> angles_;
  /// Of the edit and of the mix, when the places were read last.
  std::pair<int, int> versions_;
  Subscription playhead_;
  QString speaking_;
  QString held_;
  bool canBeHeard_ = false;
  bool isTouched_ = false;  ///< Since it is shown. Opening it changes nothing.
  bool isSwitching_ = false;
};
