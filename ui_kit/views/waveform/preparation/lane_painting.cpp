/*
 * Paints the layers of a track's lane: the ground with its speech blocks, the waveform bars, the
 * volume line with its dots, and the marks for the pointer. Ground, bars and line overwrite pixels
 * instead of blending, so each expects an empty picture; the marks keep whatever composition mode
 * the painter has. Places come from LaneGeometry, and the painters pick out what lies in or near
 * the visible part. The line and the marks share stopsOf() and stopAfter(), so a marked stretch
 * lies exactly on the line.
 */
#include "ui_kit/views/waveform/preparation/lane_painting.h"

#include <QPainterPath>
#include <algorithm>
#include <cmath>

#include "ui_kit/theme/theme.h"

namespace {

constexpr double barScale = 0.84;
constexpr double pointRadius = 4;

QColor lineColor(float opacity = 1) {
  QColor color = QColor::fromRgb(Theme::instance().dark() ? 0xFFFCFCFC : 0xFF303030);
  color.setAlphaF(opacity);
  return color;
}

/// On an empty picture this looks like blending. Blending, a painter hands every tall translucent shape to
/// other threads and waits for them, which for a thousand thin ones takes many frames.
void paintWithoutBlending(QPainter& painter) { painter.setCompositionMode(QPainter::CompositionMode_Source); }

/// The points, with one more at each end of the track.
OrvoVolumePoints stopsOf(const LaneGeometry& lane, OrvoVolumePoints points) {
  // The added stops repeat the gain of the nearest point, so the line runs level to the ends of
  // the track. Without points it is level at gain 1.
  const double first = points.isEmpty() ? 1 : points.first().gain;
  const double last = points.isEmpty() ? 1 : points.last().gain;
  points.prepend({OrvoVolumeCurves::Linear, 0, first});
  points.append({OrvoVolumeCurves::Linear, lane.duration, last});
  return points;
}

/// The stop at which the stretch ends that holds this time.
qsizetype stopAfter(const OrvoVolumePoints& stops, double time) {
  // The first and last stop are left out of the search, so the result and the stop before it both
  // exist. With stops at 0, 10, 20 and 60, time 12 gives 2, a time before the track gives 1, and
  // one after it gives 3.
  return std::ranges::lower_bound(stops.begin() + 1, stops.end() - 1, time, {}, &OrvoVolumePoint::time) -
         stops.begin();
}

/// Draws the line from a stop to the next one.
void strokeStretch(QPainter& painter, const LaneGeometry& lane, const OrvoVolumePoint& first,
                   const OrvoVolumePoint& next, const QPen& pen) {
  // Control points a third of the width inwards let x advance evenly and make the curve level at
  // both stops. At a share t of the way, the height has changed by 3t² - 2t³ of the difference.
  const QPointF from = lane.placeOf(first), to = lane.placeOf(next), third((to.x() - from.x()) / 3, 0);
  QPainterPath line(from);
  // No curve can be seen in less than three pixels.
  if (first.curve == OrvoVolumeCurves::Smooth && third.x() >= 1)
    line.cubicTo(from + third, to - third, to);
  else
    line.lineTo(to);
  painter.strokePath(line, pen);
}

void fillCircle(QPainter& painter, QPointF centre, double radius, QColor color) {
  painter.setPen(Qt::NoPen);
  painter.setBrush(color);
  painter.drawEllipse(centre, radius, radius);
}

/// A point's dot, to be stamped: hours of sound show thousands at once.
QImage dotPicture(double scale) {
  // An even side puts the centre on a pixel corner: scale 1.25 gives a radius of 5 pixels and a
  // side of 10.
  const int side = 2 * qCeil(pointRadius * scale);
  QImage dot(side, side, QImage::Format_ARGB32_Premultiplied);
  // A new QImage has undefined pixels, so they must be cleared before the dot is drawn.
  dot.fill(Qt::transparent);
  QPainter painter(&dot);
  painter.setRenderHint(QPainter::Antialiasing);
  fillCircle(painter, QPointF(side, side) / 2, pointRadius * scale, lineColor());
  return dot;
}

}  // namespace

void paintLaneGround(QPainter& painter, const LaneGeometry& lane, std::span<const TimeRange> speech,
                     QColor color, bool muted) {
  // Zoomed in on hours of sound, the far edges lie beyond what a painter can count.
  const auto between = [&lane](double from, double to) {
    const auto near = [&lane](double time) { return std::clamp(lane.xOf(time), -8.0, lane.width + 8); };
    return QRectF(QPointF(near(from), 0), QPointF(near(to), LaneGeometry::height));
  };
  paintWithoutBlending(painter);
  // Finds the first block that ends at or after the left edge. This needs blocks in time order
  // that do not overlap; the loop then stops at the first one that starts beyond the right edge or
  // the track.
  const auto first = std::ranges::lower_bound(speech, Seconds(lane.trackTimeAt(0)), {}, &TimeRange::end);
  const Seconds end(std::min(lane.trackTimeAt(lane.width), lane.duration));
  for (auto block = first; block != speech.end() && block->start < end; block++)
    paintWaveformHighlight(
        painter, between(block->start.count(), std::min(block->end.count(), lane.duration)), color, muted);
  // Fills in beneath the highlights, so their translucent pixels mix with the ground. It has to
  // come after them, since they replace what they are painted on.
  painter.setCompositionMode(QPainter::CompositionMode_DestinationOver);
  painter.setRenderHint(QPainter::Antialiasing, false);
  painter.fillRect(between(0, lane.duration), Theme::instance().bg2());
}

std::vector<TimelineWaveformSlot> slotsInLane(const LaneGeometry& lane, const WaveformSlots& waveform) {
  const auto& all = waveform.items();
  const auto at = [&](double x) {
    return std::ranges::lower_bound(all, lane.trackTimeAt(x), {}, &TimelineWaveformSlot::timelineSeconds);
  };
  const auto first = at(0), last = at(lane.width);
  // One more slot on each side, so that a bar whose middle lies outside but which reaches into the
  // lane is not lost. The slots must be in ascending time.
  return {first == all.begin() ? first : first - 1, last == all.end() ? last : last + 1};
}

std::vector<TimelineWaveformSlot> slotsInLane(const LaneGeometry& lane, const QList<double>& peaks,
                                              TimeRange span) {
  if (peaks.isEmpty() || span.isEmpty()) return {};
  const double count = double(peaks.size()), from = span.start.count(), step = span.length().count() / count;
  const auto at = [&](double x, double more) {
    // Clamped before the cast, as a double beyond the range of the integer has no defined result.
    // With 100 peaks over 50 seconds and a lane from 10 to 20, the loop runs from 20 - 1 = 19 up
    // to, but not including, 40 + 2 = 42.
    return qsizetype(std::clamp((lane.trackTimeAt(x) - from) / step + more, 0.0, count));
  };
  std::vector<TimelineWaveformSlot> slots;
  for (qsizetype i = at(0, -1), end = at(lane.width, 2); i < end; i++)
    slots.push_back({from + (double(i) + 0.5) * step, -peaks[i], peaks[i]});
  return slots;
}

// The slots are a copy, so scaling them by the envelope does not touch the caller's. Without
// points they stay as they are, which matches the level line at gain 1.
void paintLaneBars(QPainter& painter, const LaneGeometry& lane, std::vector<TimelineWaveformSlot> slots,
                   const OrvoVolumePoints& points, double gain, QColor color,
                   const WaveformPresentation& presentation) {
  if (!points.isEmpty()) {
    EnvelopeWalk envelope(points);
    for (TimelineWaveformSlot& slot : slots) {
      const double factor = envelope.gainAt(slot.timelineSeconds);
      // A gain can go up to 2: a peak of 0.7 would become 1.4 and is cut to 1.
      slot.minAmplitude = std::clamp(slot.minAmplitude * factor, -1.0, 1.0);
      slot.maxAmplitude = std::clamp(slot.maxAmplitude * factor, -1.0, 1.0);
    }
  }
  paintWithoutBlending(painter);
  paintWaveformEnvelope(
      painter, {lane.width, LaneGeometry::height}, [color](double) { return color; }, presentation, slots,
      [&lane](double time) { return lane.xOf(time); }, gain * barScale);
}

void paintVolumeLine(QPainter& painter, const LaneGeometry& lane, const OrvoVolumePoints& points,
                     bool underPointer) {
  const OrvoVolumePoints stops = stopsOf(lane, points);
  // Widened by the radius of a dot, so a point just outside the lane still shows the part of its
  // dot that reaches in.
  const qsizetype first = stopAfter(stops, lane.trackTimeAt(-pointRadius)) - 1;
  const qsizetype last = stopAfter(stops, lane.trackTimeAt(lane.width + pointRadius));
  const bool clear = !points.isEmpty() || underPointer;
  const QPen pen(lineColor(clear ? 0.85f : 0.45f), clear ? 1.25 : 0.5, Qt::SolidLine, Qt::FlatCap);
  paintWithoutBlending(painter);
  // One by one: a single path that crosses each row a thousand times takes far longer. The dots cover
  // the joints.
  for (qsizetype i = first; i < last; i++) strokeStretch(painter, lane, stops[i], stops[i + 1], pen);

  // The dots are stamped in device pixels: the picture is made at the painter's scale and placed
  // at whole pixels, so it is not resampled. The transform is put back at the end.
  const QTransform toPixels = painter.transform();
  const QImage dot = dotPicture(toPixels.m11());
  // Stamped without blending, the transparent corners of the picture would cut holes into the
  // line.
  painter.setCompositionMode(QPainter::CompositionMode_SourceOver);
  painter.resetTransform();
  // Runs between `first` and `last` without either, so the two added stops at the ends of the
  // track never get a dot.
  for (qsizetype i = first + 1; i < last; i++)
    painter.drawImage(toPixels.map(lane.placeOf(stops[i])).toPoint() - QPoint(dot.width(), dot.height()) / 2,
                      dot);
  painter.setTransform(toPixels);
}

void paintVolumeMarks(QPainter& painter, const LaneGeometry& lane, const OrvoVolumePoints& points,
                      const VolumeMarks& marks) {
  if (marks.stretch) {
    const OrvoVolumePoints stops = stopsOf(lane, points);
    const qsizetype end = stopAfter(stops, *marks.stretch);
    // Opaque and 2 pixels wide, it covers the thinner line beneath.
    strokeStretch(painter, lane, stops[end - 1], stops[end], QPen(lineColor(), 2));
  }
  if (marks.adding) {
    painter.setPen(QPen(lineColor(), 1.25));
    painter.setBrush(Theme::instance().bg2());
    const QPointF place(lane.xOf(*marks.adding), LaneGeometry::yOf(envelopeGainAt(points, *marks.adding)));
    painter.drawEllipse(place, pointRadius, pointRadius);
  }
  if (marks.point) {
    // The index must belong to `points`, not to the stops, which are shifted by one.
    const QPointF place = lane.placeOf(points[*marks.point]);
    // The translucent halo goes first, so that the solid dot lies on top of it.
    fillCircle(painter, place, marks.dragged ? 9 : 8, lineColor(marks.dragged ? 0.28f : 0.18f));
    fillCircle(painter, place, pointRadius + 1, lineColor());
  }
}
