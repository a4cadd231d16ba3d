#pragma once

#include <QtQml/qqmlregistration.h>

#include <QColor>
#include <QElapsedTimer>
#include <QQuickItem>
#include <QTimer>
#include <limits>
#include <memory>
#include <optional>

#include "ui_kit/views/waveform/preparation/lane_painting.h"
#include "ui_kit/views/waveform/waveform_reveal.h"

class ActionPopover;

/// One track on the timeline of a preparation: its waveform, where it carries speech, and its volume as a
/// line of points that the user draws. It owns no data: what the user does is told, and shows for good when
/// the new values arrive.
class PreparationWaveformArea : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QColor color MEMBER color_ NOTIFY colorsChanged)
  /// What the sound reaches, evenly spread over the peak span. Used where there is no `waveform`.
  Q_PROPERTY(QList<double> peaks MEMBER peaks_ NOTIFY barsInputChanged)
  /// Slots whose times count from the track's start.
  Q_PROPERTY(WaveformSlots waveform READ waveform WRITE setWaveform NOTIFY barsInputChanged)
  Q_PROPERTY(QList<double> activity MEMBER activity_ NOTIFY activityInputChanged)
  /// Multiplies `waveform`, not `peaks`.
  Q_PROPERTY(double gain MEMBER gain_ NOTIFY barsInputChanged)
  Q_PROPERTY(QList<OrvoVolumePoint> points READ points WRITE setPoints NOTIFY pointsChanged)
  /// Where the track begins on the timeline, and how long it is. All times are seconds.
  Q_PROPERTY(double offset MEMBER offset_ NOTIFY placeChanged)
  Q_PROPERTY(double duration MEMBER duration_ NOTIFY placeChanged)
  /// The part of the timeline that is shown.
  Q_PROPERTY(double start MEMBER start_ NOTIFY placeChanged)
  Q_PROPERTY(double end MEMBER end_ NOTIFY placeChanged)
  /// What `peaks` and `activity` cover. Without them: the part of the track that is shown.
  Q_PROPERTY(double peakStart MEMBER peakStart_ NOTIFY placeChanged)
  Q_PROPERTY(double peakEnd MEMBER peakEnd_ NOTIFY placeChanged)
  Q_PROPERTY(bool muted MEMBER muted_ NOTIFY colorsChanged)
  /// A drag on empty space moves the track; otherwise it moves the playhead.
  Q_PROPERTY(bool canSlide MEMBER canSlide_ NOTIFY canSlideChanged)
  /// A caller that takes a while to store what `changed` told sets this in its handler: the new points stay
  /// on screen until it has.
  Q_PROPERTY(bool saving READ saving WRITE setSaving NOTIFY savingChanged)

  /// Empty while no point is under the hand.
  Q_PROPERTY(QString readout READ readout NOTIFY readoutChanged)
  Q_PROPERTY(QPointF readoutPlace READ readoutPlace NOTIFY readoutChanged)

 public:
  explicit PreparationWaveformArea(QQuickItem* parent = nullptr);
  ~PreparationWaveformArea() override;

  const WaveformSlots& waveform() const { return waveform_; }
  void setWaveform(const WaveformSlots& slots);
  const OrvoVolumePoints& points() const { return points_; }
  void setPoints(const OrvoVolumePoints& points);
  bool saving() const { return saving_; }
  void setSaving(bool saving);
  QString readout() const;
  QPointF readoutPlace() const;

 Q_SIGNALS:
  void seekStart();
  void seek(double timelineSeconds);
  void seekEnd();
  void seekCancel();
  /// The volume while it is dragged. The stored one again when the drag is given up.
  void preview(const QList<OrvoVolumePoint>& points);
  /// The new volume, to be stored.
  void changed(const QList<OrvoVolumePoint>& points);
  /// Whether a point or a stretch of the line is under the hand.
  void activeChanged(bool active);
  void slideStart();
  /// Move the track by this many seconds since the last call.
  void slide(double seconds);
  void slideEnd();
  void slideCancel();

  void colorsChanged();
  void barsInputChanged();
  void activityInputChanged();
  void placeChanged();
  void pointsChanged();
  void canSlideChanged();
  void savingChanged();
  void readoutChanged();

 protected:
  void hoverEnterEvent(QHoverEvent* event) override;
  void hoverMoveEvent(QHoverEvent* event) override;
  void hoverLeaveEvent(QHoverEvent*) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void mouseUngrabEvent() override { cancelDrag(); }
  void geometryChange(const QRectF& now, const QRectF& before) override;
  void itemChange(ItemChange change, const ItemChangeData& value) override;

 private:
  struct Layer;
  enum class Drag { None, Point, Stretch, Slide, Scrub };
  struct Press {
    QPointF place;
    QElapsedTimer since;
  };

  const OrvoVolumePoints& shown() const { return working_ ? *working_ : pending_ ? *pending_ : points_; }
  LaneGeometry lane() const { return {width(), offset_, duration_, start_, end_}; }
  std::optional<qsizetype> pointHit(QPointF place) const { return lane().pointHit(shown(), place); }
  /// Where the line is touched, unless a point is.
  std::optional<double> lineHit(QPointF place) const;
  TimeRange peakSpan() const;
  void findSpeech();

  void startDrag(QPointF place, Qt::KeyboardModifiers modifiers);
  void moveDrag(QPointF place);
  void showWorking(const OrvoVolumePoints& points);
  void endDrag(QPointF pressed);
  void cancelDrag();
  bool passesThreshold(double distance) const;
  /// Unless the click becomes a double click.
  void seekSoon(double x);
  bool addPointOnLine(QPointF place);
  void addPoint(const OrvoVolumePoint& point);
  OrvoVolumePoint placeOnLine(double time) const;
  void keepAsJustAdded(const OrvoVolumePoint& point);
  void commit(const OrvoVolumePoints& points);
  void hover(QPointF place, Qt::KeyboardModifiers modifiers);
  void clearHover();
  void openMenu(const OrvoVolumePoint& point, QPointF place);

  bool isStretching() const { return drag_ == Drag::Stretch && dragBegun_; }
  VolumeMarks marks() const;
  /// After the points that are shown have changed.
  void showPoints();
  /// After the hand has moved to something else, or does something else.
  void showHand();
  void repaintAll();
  void updateCursor();
  void paintBars(QPainter& painter) const;

  QColor color_;
  QList<double> peaks_, activity_;
  WaveformSlots waveform_;
  OrvoVolumePoints points_;
  double gain_ = 1, offset_ = 0, duration_ = 0, start_ = 0, end_ = 1;
  double peakStart_ = std::numeric_limits<double>::quiet_NaN();
  double peakEnd_ = std::numeric_limits<double>::quiet_NaN();
  bool muted_ = false, canSlide_ = false, saving_ = false;

  std::optional<OrvoVolumePoints> working_;  // While a drag edits them.
  std::optional<OrvoVolumePoints> pending_;  // Told, not yet given back.
  std::optional<Press> press_;
  Drag drag_ = Drag::None;
  bool dragBegun_ = false;  // It has passed the threshold.
  std::optional<qsizetype> draggedPoint_;
  bool dragAddedPoint_ = false;
  double stretchTime_ = 0;
  OrvoVolumePoints stretchFrom_;
  double slidBy_ = 0;  // Pixels already told.

  bool inside_ = false;
  std::optional<qsizetype> hoveredPoint_;
  std::optional<double> hoveredLineTime_;
  bool altHover_ = false;
  bool reportedActive_ = false;

  std::optional<OrvoVolumePoint> justAdded_;
  QTimer justAddedTimer_;
  QTimer seekWait_;
  double clickedTime_ = 0;

  std::vector<TimeRange> speech_;
  TimeRange speechSpan_;
  WaveformReveal reveal_;
  Layer *ground_, *bars_, *line_, *marks_;
  std::unique_ptr<ActionPopover> menu_;
};
