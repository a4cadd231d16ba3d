/*
 * Paints waveform slots as bars that sit on whole pixels. A first pass over the slots gathers
 * ready ones into pixel columns and hands the others to Placeholders, which fills them as runs. A
 * second pass draws the columns, one batch for each run of equal colour. The highlight behind
 * speech is painted separately.
 */
#include "ui_kit/views/waveform/waveform_painting.h"

#include <cmath>

namespace {

// Rows from `top` up to but not including `bottom`, in pixels of the screen.
struct Column {
  int top = 0;
  int bottom = 0;
  QRgb color = 0;
  bool used = false;
};

QColor withOpacity(QColor color, double opacity) {
  color.setAlphaF(float(opacity));
  return color;
}

/// Paints slots that have no bar yet. Neighbours that look alike are filled as one: a shimmering waveform
/// does this for all of its slots in every frame.
class Placeholders {
 public:
  /// The shimmer, if there is one, sweeps over `span` pixels from `begin`.
  Placeholders(QPainter& painter, double height, std::optional<double> phase, double begin, double span)
      : painter_(painter), height_(height), phase_(phase), begin_(begin), span_(span) {}

  void add(double left, double right, QColor color, TimelineWaveformStatus status) {
    // Slots have to come from left to right. 0 to 2 and 2 to 4 with the same look become one
    // rectangle, and the tolerance absorbs rounding.
    if (color != color_ || status != status_ || std::abs(left - right_) > 1e-3) {
      flush();
      left_ = left;
      color_ = color;
      status_ = status;
    }
    right_ = right;
  }
  // Has to be called once more after the last slot. An empty run paints nothing, so the first call
  // from add() is harmless.
  void flush() {
    if (right_ > left_) painter_.fillRect(QRectF(left_, 0, right_ - left_, height_), brush());
    left_ = right_;
  }

 private:
  QBrush brush() const {
    if (status_ == TimelineWaveformStatus::Failed) return withOpacity(color_, 0.04);
    if (!phase_) return withOpacity(color_, 0.07);
    // The band is half the span wide. At phase 0 it ends where the slots begin, at phase 1 it
    // starts where they end, so it enters and leaves unseen.
    const double from = begin_ + (1.5 * *phase_ - 0.5) * span_;
    QLinearGradient shimmer(from, 0, from + 0.5 * span_, 0);
    shimmer.setColorAt(0, withOpacity(color_, 0.07));
    shimmer.setColorAt(0.5, withOpacity(color_, 0.16));
    shimmer.setColorAt(1, withOpacity(color_, 0.07));
    return shimmer;
  }

  QPainter& painter_;
  double height_;
  std::optional<double> phase_;
  double begin_, span_;
  double left_ = 0, right_ = 0;
  QColor color_;
  TimelineWaveformStatus status_ = TimelineWaveformStatus::Ready;
};

}  // namespace

void paintWaveformEnvelope(QPainter& painter, QSizeF size, const std::function<QColor(double)>& colorOf,
                           const WaveformPresentation& presentation,
                           std::span<const TimelineWaveformSlot> slots,
                           const std::function<double(double)>& xOf, double amplitudeScale) {
  if (slots.empty() || size.width() <= 0 || size.height() <= 0) return;
  const double firstX = xOf(slots.front().timelineSeconds);
  // The first two slots set the width for all. A single slot is 1 pixel wide.
  const double gap = slots.size() > 1 ? xOf(slots[1].timelineSeconds) - firstX : 0;
  const double half = gap > 0 ? gap / 2 : 0.5;
  const double begin = firstX - half, span = std::max(xOf(slots.back().timelineSeconds) + half - begin, 1.0);

  // Columns are whole pixels of the view, rows whole pixels of the screen.
  const QTransform device = painter.deviceTransform();
  const double ratio = presentation.devicePixelRatio;
  // On a screen with ratio 2 and no other scaling, `scaleX` is 1 and `scaleY` is 2.
  const double scaleX = std::abs(device.m11()) / ratio, moveX = device.dx() / ratio;
  const double scaleY = std::abs(device.m22()), moveY = device.dy();
  const int middle = qRound(size.height() / 2 * scaleY + moveY);
  const int firstColumn = int(std::floor(moveX)), endColumn = int(std::ceil(size.width() * scaleX + moveX));
  std::vector<Column> columns(std::max(0, endColumn - firstColumn));

  painter.save();
  painter.setRenderHint(QPainter::Antialiasing, false);
  painter.setPen(Qt::NoPen);
  painter.setClipRect(QRectF(QPointF(), size), Qt::IntersectClip);
  Placeholders placeholders(painter, size.height(), presentation.phase, begin, span);
  for (const TimelineWaveformSlot& slot : slots) {
    const double x = xOf(slot.timelineSeconds), left = x - half, right = x + half;
    if (right < 0 || left > size.width()) continue;
    QColor color = colorOf(slot.timelineSeconds);
    if (slot.status != TimelineWaveformStatus::Ready) {
      placeholders.add(left, right, color, slot.status);
      continue;
    }
    // Slots without an entry keep their full colour.
    if (const auto shown = presentation.revealOpacity.find(slot.timelineSeconds);
        shown != presentation.revealOpacity.end())
      color.setAlphaF(float(color.alphaF() * shown->second));
    const auto reach = [amplitudeScale](double amplitude) {
      return std::abs(std::clamp(amplitude * amplitudeScale, -1.0, 1.0));
    };
    // Bars are symmetric: the larger of both reaches counts on either side of the middle.
    const double peak = std::max(reach(slot.minAmplitude), reach(slot.maxAmplitude));
    const int rows = qRound(peak * (size.height() * scaleY - 1) / 2);
    int column = qRound(left * scaleX + moveX), end = qRound(right * scaleX + moveX);
    // A narrow slot can round to nothing: 3.6 to 3.9 gives 4 and 4. It then takes the column of
    // its centre, 3, so no slot in view is lost.
    if (end <= column) end = (column = int(std::floor(x * scaleX + moveX))) + 1;
    for (column = std::max(column, firstColumn); column < std::min(end, endColumn); column++) {
      Column& bar = columns[column - firstColumn];
      // Silence still gets one row.
      const int top = middle - rows, bottom = middle + std::max(rows, 1);
      // Slots that share a column join their ranges, so a short peak survives zooming out. The
      // colour is that of the last one.
      bar = {bar.used ? std::min(bar.top, top) : top, bar.used ? std::max(bar.bottom, bottom) : bottom,
             color.rgba(), true};
    }
  }
  placeholders.flush();

  std::vector<QRectF> bars;
  bars.reserve(columns.size());
  QRgb color = 0;
  const auto draw = [&] {
    painter.setBrush(QColor::fromRgba(color));
    painter.drawRects(bars.data(), int(bars.size()));
    bars.clear();
  };
  for (int i = 0; i < int(columns.size()); i++) {
    const Column& bar = columns[i];
    if (!bar.used || qAlpha(bar.color) == 0) continue;
    // A new colour ends the batch, since one brush serves the whole call.
    if (bar.color != color && !bars.empty()) draw();
    color = bar.color;
    // Takes whole pixels back to the painter's coordinates, undoing the scale and shift from
    // above.
    bars.emplace_back((firstColumn + i - moveX) / scaleX, (bar.top - moveY) / scaleY, 1 / scaleX,
                      (bar.bottom - bar.top) / scaleY);
  }
  // The last batch has no colour change after it.
  draw();
  painter.restore();
}

void paintWaveformHighlight(QPainter& painter, QRectF area, QColor color, bool muted) {
  if (area.width() <= 0 || area.height() <= 0) return;
  // An area 104 high loses 6 pixels above and below. The limit of half the height keeps a low one
  // from turning inside out.
  const double inset = std::min(area.height() / 2, 6.0);
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(Qt::NoPen);
  painter.setBrush(withOpacity(color, muted ? 0.08 : 0.22));
  painter.drawRoundedRect(area.adjusted(0, inset, 0, -inset), 4, 4);
  painter.restore();
}
