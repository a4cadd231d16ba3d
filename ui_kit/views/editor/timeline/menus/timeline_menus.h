#pragma once

#include "ui_kit/views/editor/model/editor_strings.h"
#include "ui_kit/views/editor/timeline/clips/clip_lanes.h"
#include "ui_kit/views/editor/timeline/menus/timeline_popover.h"
#include "ui_kit/views/editor/timeline/range/range_selection.h"

/// The menus of the timeline. One is open at a time: whatever is open anywhere closes first. Each stands
/// above a place on the timeline.
class TimelineMenus : public QObject {
  Q_OBJECT

 public:
  TimelineMenus(QQuickItem* timeline, TimelineDelegate* delegate, RangeSelection& range);
  ~TimelineMenus() override { close(); }

  void setStrings(const EditorStrings& strings) { strings_ = strings; }

  /// Nothing for speech that belongs to nobody. `pill` is where it shows.
  void showSpeaker(const VideoTimelineSpeakerSegment& segment, QRectF pill, QPointF place);
  void showClip(const ClipPiece& piece, QPointF place);
  /// Offers to separate the music that was detected here.
  void showMusic(TimeRange range, QPointF place);
  void showRange(QPointF place);
  /// Cuts the range out, as its menu does.
  void deleteRange();
  void close();
  /// The speakers and clips that are still there. The menu of another one closes.
  void keepOnly(const std::function<bool(const LevelTarget&)>& exists);

 private Q_SLOTS:
  void separateMusic();

 private:
  QRectF inWindow(QPointF place) const { return {timeline_->mapToScene(place), QSizeF(1, 1)}; }
  void show(TimelinePopover* popover, std::optional<LevelTarget> about = {});

  QQuickItem* timeline_;
  TimelineDelegate* delegate_;
  RangeSelection& range_;
  EditorStrings strings_;
  QPointer<PickerPopover> open_;
  std::optional<LevelTarget> about_;
  TimeRange music_;
  QPointer<QQuickItem> pill_;
};
