#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>

#include "ui_kit/views/editor/timeline/zoom/timeline_zoom.h"

/// How far the editor's timeline is zoomed in. It begins when length and width are known, and from then on
/// only the user changes it. Whoever sees all of it goes on seeing all when width or length change, and what
/// an edit has left fills the view.
class EditorZoom : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(double durationSeconds READ durationSeconds WRITE setDurationSeconds NOTIFY changed)
  /// Of the whole timeline.
  Q_PROPERTY(double viewWidth READ viewWidth WRITE setViewWidth NOTIFY changed)
  Q_PROPERTY(double pixelsPerSecond READ pixelsPerSecond NOTIFY changed)
  Q_PROPERTY(double percent READ percent NOTIFY changed)
  Q_PROPERTY(bool canZoomIn READ canZoomIn NOTIFY changed)
  Q_PROPERTY(bool canZoomOut READ canZoomOut NOTIFY changed)

 public:
  using QObject::QObject;

  double durationSeconds() const { return duration_; }
  void setDurationSeconds(double seconds);
  double viewWidth() const { return viewWidth_; }
  void setViewWidth(double width);

  double pixelsPerSecond() const { return pixelsPerSecond_; }
  double percent() const { return timelineZoomPercent(bounds(), pixelsPerSecond_); }
  bool canZoomIn() const { return pixelsPerSecond_ < bounds().max; }
  bool canZoomOut() const { return pixelsPerSecond_ > bounds().min; }

  Q_INVOKABLE void zoomIn() { zoomTo(pixelsPerSecond_ * 1.25); }
  Q_INVOKABLE void zoomOut() { zoomTo(pixelsPerSecond_ * 0.8); }
  Q_INVOKABLE void setPercent(double percent) { zoomTo(timelinePixelsPerSecondAtPercent(bounds(), percent)); }

 Q_SIGNALS:
  void changed();

 private:
  /// For the sound.
  double width() const;
  TimelineZoomBounds bounds() const;
  void zoomTo(double pixelsPerSecond);
  void begin();

  double duration_ = 0, viewWidth_ = 0, pixelsPerSecond_ = 24;
  bool hasBegun_ = false;
};
