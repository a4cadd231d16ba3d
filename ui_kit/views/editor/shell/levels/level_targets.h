#pragma once

#include "ui_kit/views/editor/model/page/editor_compositions.h"
#include "ui_kit/views/editor/timeline/view/video_timeline_area.h"

/// Which levels of a stretch of the recording can be set: that of speech, and those of noise and music where
/// they are heard.
class LevelTargets : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the editor's view")

 public:
  LevelTargets(TimelineDelegate& timeline, EditorCompositions& compositions)
      : timeline_(timeline), compositions_(compositions) {}

  /// Whose clips say what there is beside speech.
  void setLanes(VideoTimelineArea* lanes) { lanes_ = lanes; }
  bool has(VolumeLayer layer, const TimeRange& range) const;

  static LevelTarget target(VolumeLayer layer, const TimeRange& range) {
    return {.kind = LevelTarget::LayerRange, .layer = layer, .range = range};
  }
  TranscriptSnapshot transcript() const { return timeline_.transcript(); }
  EditorLevels& levels() const { return timeline_; }

  /// The one whose levels these are. What was opened for another one changes nothing any more.
  QString composition() const { return compositions_.activeId(); }

 private:
  TimelineDelegate& timeline_;
  EditorCompositions& compositions_;
  QPointer<VideoTimelineArea> lanes_;
};
