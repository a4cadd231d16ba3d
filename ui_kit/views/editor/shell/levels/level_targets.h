#pragma once

#include "ui_kit/views/editor/model/page/editor_compositions.h"
#include "ui_kit/views/editor/timeline/view/video_timeline_area.h"

/// Which levels a stretch of the recording has: that of speech, and those of noise and music where there is
/// any.
class LevelTargets : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the editor's view")

 public:
  LevelTargets(TimelineDelegate& timeline, EditorCompositions& compositions);

  /// Whose clips say what there is beside speech.
  void setLanes(VideoTimelineArea* lanes) { lanes_ = lanes; }
  bool has(VolumeLayer layer) const;

  LevelTarget target(VolumeLayer layer, const TimeRange& range) const {
    return {.kind = LevelTarget::LayerRange, .layer = layer, .range = range};
  }
  /// Of noise the level of the section around the range, else that of all noise.
  Task<std::optional<Decibels>> read(VolumeLayer layer, TimeRange range) const;
  EditorLevels& levels() const { return timeline_; }

  /// Another one for each choice of a composition: what was opened before changes nothing any more.
  int generation() const { return generation_; }

 private:
  TimelineDelegate& timeline_;
  QPointer<VideoTimelineArea> lanes_;
  int generation_ = 0;
};
