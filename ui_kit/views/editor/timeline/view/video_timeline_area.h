#pragma once

#include <QtQml/qqmlregistration.h>

#include "ui_kit/views/editor/model/strings/editor_strings.h"
#include "ui_kit/views/editor/timeline/view/timeline_hand.h"

/// The lanes of the timeline, and what hands do on them. VideoTimeline adds what lies over the lanes.
class VideoTimelineArea : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  /// Both are given before the view is made, and stay.
  Q_PROPERTY(TimelineDelegate* timeline MEMBER delegate_ REQUIRED)
  Q_PROPERTY(EditorScrollSync* scrollSync MEMBER sync_ REQUIRED)
  Q_PROPERTY(EditorStrings strings READ strings WRITE setStrings NOTIFY stringsChanged)
  Q_PROPERTY(double pixelsPerSecond MEMBER pixelsPerSecond_ NOTIFY measuresChanged)
  /// 0 collapsed into a thin bar, 1 expanded.
  Q_PROPERTY(double progress MEMBER progress_ NOTIFY measuresChanged)

  // For what lies over the lanes. x counts from the view's left edge.
  Q_PROPERTY(double durationSeconds READ durationSeconds NOTIFY viewChanged)
  Q_PROPERTY(double contentWidth READ contentWidth NOTIFY viewChanged)
  Q_PROPERTY(double scrollOffset READ scrollOffset NOTIFY viewChanged)
  Q_PROPERTY(double lanesBottom READ lanesBottom NOTIFY viewChanged)
  Q_PROPERTY(QRectF mediaStrip READ mediaStrip NOTIFY viewChanged)
  Q_PROPERTY(double playheadSeconds READ playheadSeconds NOTIFY playheadMoved)
  Q_PROPERTY(double playheadX READ playheadX NOTIFY playheadMoved)
  /// The playhead is in the hand, or under it.
  Q_PROPERTY(bool playheadTimeShown READ playheadTimeShown NOTIFY pointerMoved)
  Q_PROPERTY(bool hovered READ hovered NOTIFY pointerMoved)
  Q_PROPERTY(bool hoverLineShown READ hoverLineShown NOTIFY pointerMoved)
  Q_PROPERTY(double hoverX READ hoverX NOTIFY pointerMoved)
  Q_PROPERTY(double hoverSeconds READ hoverSeconds NOTIFY pointerMoved)
  /// Where a shown time lies over the ruler, from x to y.
  Q_PROPERTY(QPointF shownTime MEMBER shownTime_ NOTIFY shownTimeChanged)
  Q_PROPERTY(bool waveformMissing READ waveformMissing NOTIFY waveformChanged)

 public:
  explicit VideoTimelineArea(QQuickItem* parent = nullptr);
  ~VideoTimelineArea() override;

  const EditorStrings& strings() const { return strings_; }
  void setStrings(const EditorStrings& strings);
  const TimelineGeometry& geometry() const;

  double durationSeconds() const { return geometry().duration.count(); }
  double contentWidth() const { return geometry().contentWidth(); }
  double scrollOffset() const { return geometry().scrollOffset; }
  double lanesBottom() const { return geometry().lanesBottom(); }
  QRectF mediaStrip() const;
  double playheadSeconds() const;
  double playheadX() const { return std::max(geometry().xOf(Seconds(playheadSeconds())), firstX()); }
  bool playheadTimeShown() const { return (hand_ && hand_->isScrubbing()) || isOverPlayhead(); }
  bool hovered() const { return pointer().has_value(); }
  bool hoverLineShown() const;
  double hoverX() const { return pointer().value_or(QPointF()).x(); }
  double hoverSeconds() const { return geometry().timeAt(hoverX()).count(); }
  bool waveformMissing() const;

  /// All that the lanes show. Null before the view is complete.
  const TimelineClips* clips() const { return content_ ? &content_->clips.clips() : nullptr; }

  /// A pill or a clip in view.
  struct Box {
    QString name;
    QRectF place;
  };
  std::vector<Box> boxes() const;
  /// See TimelineScroller.
  void carryPlayhead(Seconds time) { scroller_->carryPlayhead(time); }
  /// As a click here does.
  void click(QPointF place) { hand_->click(place); }
  /// What is open here was meant for another composition.
  void letGoOfMenus() {
    if (menus_) menus_->letGo();
  }

  Q_INVOKABLE void scrollTo(double offset);
  // The collapsed bar's hand.
  Q_INVOKABLE void seekFromBar(double seconds);
  Q_INVOKABLE void beginBarScrub();
  Q_INVOKABLE void endBarScrub();

 Q_SIGNALS:
  /// One step. Answer it at once with another `pixelsPerSecond`, and the time under the pointer stays.
  void zoomIn();
  void zoomOut();

  void stringsChanged();
  void measuresChanged();
  void viewChanged();
  void playheadMoved();
  void pointerMoved();
  void shownTimeChanged();
  void waveformChanged();

 protected:
  void componentComplete() override;
  void geometryChange(const QRectF& now, const QRectF& before) override;
  void hoverEnterEvent(QHoverEvent* event) override { hand_->point(event->position()); }
  void hoverMoveEvent(QHoverEvent* event) override { hand_->point(event->position()); }
  void hoverLeaveEvent(QHoverEvent*) override { hand_->point(std::nullopt); }
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override { hand_->move(event->position()); }
  void mouseReleaseEvent(QMouseEvent* event) override { hand_->release(*event); }
  void mouseDoubleClickEvent(QMouseEvent* event) override { mousePressEvent(event); }
  void mouseUngrabEvent() override { hand_->cancel(); }
  void wheelEvent(QWheelEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  bool event(QEvent* event) override;

 private:
  double firstX() const { return geometry().xOf(Seconds(0)); }
  std::optional<QPointF> pointer() const { return hand_ ? hand_->place() : std::nullopt; }
  bool isOverPlayhead() const;
  /// There are lanes to point at.
  bool takesPointer() const { return hand_ && !geometry().isEmpty() && !geometry().isCollapsed(); }
  void updateMeasures();
  void showView();
  void contentChanged();

  TimelineDelegate* delegate_ = nullptr;
  EditorScrollSync* sync_ = nullptr;
  EditorStrings strings_;
  double pixelsPerSecond_ = 0, progress_ = 1;
  QPointF shownTime_;

  std::shared_ptr<TimelineContent> content_;
  std::unique_ptr<TimelineScroller> scroller_;
  std::unique_ptr<TimelineLayers> layers_;
  std::unique_ptr<TimelineMenus> menus_;
  std::unique_ptr<TimelineHand> hand_;
  std::vector<Subscription> subscriptions_;

  double pinchScale_ = 1;
};
