#pragma once

#include <QQuickItem>

#include "ui_kit/views/editor/timeline/view/lane_pictures.h"
#include "ui_kit/views/editor/timeline/view/timeline_content.h"
#include "ui_kit/views/waveform/waveform_reveal.h"

class TimelineRuler;

/// The pictures of the lanes inside the timeline's item. Each is repainted only when what it shows has
/// changed; nothing that moves over them touches one.
class TimelineLayers : public QObject {
  Q_OBJECT

 public:
  TimelineLayers(QQuickItem* timeline, std::shared_ptr<TimelineContent> content, Clock& clock);
  ~TimelineLayers() override;

  /// Another part of the timeline shows, or it has another size.
  void show(const TimelineGeometry& geometry);
  void setSelected(std::optional<TimeRange> selected);
  /// The pointer is here, over the pill or clip that stands out.
  void setPointer(std::optional<QPointF> place);
  void repaintLane(TimelineLane lane);
  /// See TimelineRuler::covered.
  void coverRuler(QPointF place);

 private:
  struct Layer;

  void paint(TimelineLane lane, QPainter& painter, double height) const;
  void askForSound();
  void movePills();
  WaveformPresentation presentation(const WaveformReveal& reveal) const;

  QQuickItem* timeline_;
  std::shared_ptr<TimelineContent> content_;
  Clock& clock_;
  TimelineGeometry geometry_;
  std::optional<TimeRange> selected_;
  std::optional<QPointF> pointer_;
  std::optional<std::pair<TimelineLane, Seconds>> hovered_;  // By where it begins.

  TimelineRuler* ruler_;
  std::vector<std::unique_ptr<Layer>> layers_;
  WaveformReveal reveal_, clipReveal_;
  Clock::Timer pillTicker_;
};
