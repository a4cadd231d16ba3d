#pragma once

#include "ui_kit/views/editor/model/strings/editor_strings.h"
#include "ui_kit/views/editor/timeline/clips/clip_lanes.h"
#include "ui_kit/views/editor/timeline/menus/timeline_popover.h"
#include "ui_kit/views/editor/timeline/sound/timeline_levels.h"

/// The menus of the timeline. One is open at a time: whatever is open anywhere closes first. Each stands
/// above a place on the timeline.
class TimelineMenus : public QObject {
  Q_OBJECT

 public:
  TimelineMenus(QQuickItem* timeline, TimelineDelegate* delegate, std::shared_ptr<TimelineLevels> levels);
  ~TimelineMenus() override { close(); }

  void setStrings(const EditorStrings& strings) { strings_ = strings; }

  /// Nothing for speech that belongs to nobody. `pill` is where it shows.
  void showSpeaker(const VideoTimelineSpeakerSegment& segment, QRectF pill, QPointF place);
  /// What can be done with added music; of separated sound only the level can be set.
  void showClip(const ClipPiece& piece, QPointF place);
  /// Offers to separate the music that was detected here.
  void showMusic(TimeRange range, QPointF place);
  /// What can be done with the marked range.
  void showRange(QPointF place);
  void close();
  /// Closes, too. A level that is in the hand isn't for anybody now.
  void letGo();
  bool isOpen() const { return open_ && open_->isShown(); }
  /// The speakers and clips that are still there. The menu of another one closes.
  void keepOnly(const std::function<bool(const LevelTarget&)>& exists);

 private Q_SLOTS:
  void separateMusic();
  void previewLevel(double gainDb);
  void commitLevel(double gainDb);

 private:
  QRectF inWindow(QPointF place) const { return {timeline_->mapToScene(place), QSizeF(1, 1)}; }
  void show(TimelinePopover* popover, std::optional<LevelTarget> about = {});
  void showSpeakerLevel(const VideoTimelineSpeakerSegment& segment, QPointF place);
  TimelinePopover& showClipLevel(const ClipPiece& piece, QPointF place);
  /// `view` belongs to the player's module; its properties come with it.
  TimelinePopover& showLevel(const LevelTarget& target, const char* view, QVariantMap properties,
                             QPointF place);
  /// Shows in the open popup how loud its target is now.
  Task<> readLevel();

  QQuickItem* timeline_;
  TimelineDelegate* delegate_;
  std::shared_ptr<TimelineLevels> levels_;
  EditorStrings strings_;
  QPointer<PickerPopover> open_;
  QPointer<QQuickItem> levelView_;
  std::optional<LevelTarget> about_;
  TimeRange music_;
  /// Times of what is open count on this one.
  TranscriptSnapshot openedOn_;
  QPointer<QQuickItem> pill_;
};
