#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <optional>

#include "core/waiting/clock.h"
#include "ui_kit/views/editor/timeline/zoom/timeline_wheel.h"
#include "ui_kit/views/editor/timeline/zoom/timeline_zoom.h"

/// Which part of a preparation's timeline is in view, and where its playhead shows. While it plays the view
/// follows the playhead, until a hand takes it elsewhere; the next start resumes that. Lengths are pixels,
/// times seconds, and every x counts from the left edge of the lanes.
class MultitrackViewport : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// How wide the lanes are.
  Q_PROPERTY(double width MEMBER width_ WRITE setWidth NOTIFY inputsChanged)
  Q_PROPERTY(double duration MEMBER duration_ WRITE setDuration NOTIFY inputsChanged)
  Q_PROPERTY(double position MEMBER position_ WRITE setPosition NOTIFY playheadChanged)
  Q_PROPERTY(bool playing MEMBER playing_ WRITE setPlaying NOTIFY inputsChanged)
  /// Something in the lanes is under the hand: the view stays.
  Q_PROPERTY(bool held MEMBER held_ NOTIFY inputsChanged)

  Q_PROPERTY(double pixelsPerSecond READ pixelsPerSecond NOTIFY changed)
  Q_PROPERTY(double start READ start NOTIFY changed)
  Q_PROPERTY(double end READ end NOTIFY changed)
  Q_PROPERTY(double contentWidth READ contentWidth NOTIFY changed)
  /// From 0 to 100.
  Q_PROPERTY(double zoomPercent READ zoomPercent NOTIFY changed)
  Q_PROPERTY(bool canZoomIn READ canZoomIn NOTIFY changed)
  Q_PROPERTY(bool canZoomOut READ canZoomOut NOTIFY changed)
  /// Where it plays, or where the hand has the playhead.
  Q_PROPERTY(double playhead READ playhead NOTIFY playheadChanged)
  Q_PROPERTY(bool scrubbing READ isScrubbing NOTIFY playheadChanged)

 public:
  explicit MultitrackViewport(QObject* parent = nullptr)
      : MultitrackViewport(SystemClock::instance(), parent) {}
  explicit MultitrackViewport(Clock& clock, QObject* parent = nullptr) : QObject(parent), clock_(clock) {}

  void setWidth(double width);
  void setDuration(double duration);
  void setPosition(double position);
  void setPlaying(bool playing);

  double pixelsPerSecond() const { return zoom_; }
  double start() const { return start_; }
  double end() const { return start_ + span(); }
  double contentWidth() const;
  double zoomPercent() const { return timelineZoomPercent(bounds(), zoom_); }
  bool canZoomIn() const { return zoom_ < bounds().max; }
  bool canZoomOut() const { return zoom_ > bounds().min; }
  double playhead() const { return scrubbedTo_.value_or(position_); }
  bool isScrubbing() const { return scrubbing_; }
  Q_INVOKABLE double timeAt(double x) const { return start_ + x / zoom_; }

  // ---- The user's hand

  Q_INVOKABLE void zoomTo(double percent);
  Q_INVOKABLE void zoomIn() { zoomAround(zoom_ * zoomStep, {}); }
  Q_INVOKABLE void zoomOut() { zoomAround(zoom_ / zoomStep, {}); }
  /// The scroll bar was moved there.
  Q_INVOKABLE void scrollTo(double pixels);
  void pan(double pixels) { scrollTo(start_ * zoom_ + pixels); }
  /// Zooms and pans. False for a wheel that scrolls up or down: that may belong to the lanes.
  bool wheel(const QWheelEvent& event, double x);
  void beginPinch() { pinchZoom_.reset(); }
  void pinch(double scale, double x) { zoomAt(pinchZoom_.update(scale), x); }
  /// The content is pulled along, as with the middle button.
  void setPulling(bool pulling) { pulling_ = pulling; }

  /// A scrub: the playhead follows the hand, and near the edges the view moves on.
  Q_INVOKABLE void beginSeek();
  /// Outside a scrub a plain seek.
  Q_INVOKABLE void seek(double time);
  Q_INVOKABLE void endSeek(bool cancel = false);

  static constexpr double zoomStep = 1.25;

 Q_SIGNALS:
  void inputsChanged();
  void changed();
  void playheadChanged();
  /// The engine is to play from here: at most every 60 ms during a scrub.
  void seekWanted(double time);

 private:
  TimelineZoomBounds bounds() const;
  double span() const { return std::max(width_ / zoom_, 0.01); }
  void layOut();
  void show(double start, double zoom);
  void follow();
  void zoomAt(int direction, double x);
  /// Without an x the playhead comes to the middle.
  void zoomAround(double zoom, std::optional<double> x);

  void scrubToPointer();
  void updateEdgeScroll();
  double edgeVelocity(double x) const;
  void scrollAtEdge();

  Clock& clock_;
  double width_ = 0, duration_ = 0, position_ = 0;
  bool playing_ = false, held_ = false;
  double zoom_ = 24, start_ = 0;
  bool laidOut_ = false;  ///< The first view was chosen.
  bool follows_ = true, pulling_ = false;

  TimelineWheelZoom wheelZoom_;
  TimelinePinchZoom pinchZoom_;

  bool scrubbing_ = false;
  std::optional<double> scrubbedTo_;  ///< A time.
  std::optional<double> scrubX_;      ///< May lie outside the lanes.
  std::optional<double> pendingSeek_;
  Clock::Timer seekTimer_, edgeScroll_;
  qint64 scrolledAt_ = 0;
};
