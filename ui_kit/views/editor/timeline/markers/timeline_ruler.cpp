#include "ui_kit/views/editor/timeline/markers/timeline_ruler.h"

#include <algorithm>
#include <cmath>

#include "ui_kit/theme/theme.h"
#include "ui_kit/tokens/text_styles.h"

namespace {

constexpr TimelineRuler::Steps allSteps[] = {{5, 1},   {10, 2},   {15, 3},  {30, 6},
                                             {60, 12}, {120, 30}, {300, 60}};
constexpr double labelRoom = 128, labelGap = 24, besidePlayhead = 7;

}  // namespace

TimelineRuler::TimelineRuler(QQuickItem* parent) : PictureItem(parent) {
  connect(this, &TimelineRuler::changed, this, &TimelineRuler::repaint);
  connect(&Theme::instance(), &Theme::changed, this, &TimelineRuler::repaint);
}

void TimelineRuler::show(double pixelsPerSecond, Seconds duration, double originX) {
  if (pixelsPerSecond == pixelsPerSecond_ && duration.count() == durationSeconds_ && originX == originX_)
    return;
  pixelsPerSecond_ = pixelsPerSecond;
  durationSeconds_ = duration.count();
  originX_ = originX;
  Q_EMIT changed();
}

TimelineRuler::Steps TimelineRuler::tickSteps(double pixelsPerSecond) {
  for (const Steps& steps : allSteps)
    if (steps.label >= labelRoom / pixelsPerSecond) return steps;
  return std::end(allSteps)[-1];
}

QString TimelineRuler::label(qint64 seconds) {
  return QStringLiteral("%1:%2").arg(seconds / 60).arg(seconds % 60, 2, 10, QLatin1Char('0'));
}

void TimelineRuler::paint(QPainter& painter) const {
  if (!(pixelsPerSecond_ > 0) || !(durationSeconds_ > 0) ||
      !std::isfinite(pixelsPerSecond_ * durationSeconds_))
    return;
  const Steps steps = tickSteps(pixelsPerSecond_);
  const QFont font = TextStyles::instance().bodyRegularS.font;
  const QFontMetricsF metrics(font);
  const qint64 longest = qint64(std::round(durationSeconds_)) / 60 * 60;
  const double widest = metrics.horizontalAdvance(label(longest));  // All digits are equally wide.
  const auto timeAt = [&](double x) {
    return std::clamp((x - originX_) / pixelsPerSecond_, 0.0, durationSeconds_);
  };
  const double from = timeAt(-widest), until = timeAt(width() + widest);

  if (steps.tick * pixelsPerSecond_ >= 2) {
    QColor color = Theme::instance().textSoft();
    color.setAlphaF(0.4f);
    painter.setRenderHint(QPainter::Antialiasing, false);
    for (auto time = qint64(from) / steps.tick * steps.tick; time <= qint64(until); time += steps.tick)
      if (time > 0 && time % steps.label != 0)
        painter.fillRect(QRectF(std::floor(double(time) * pixelsPerSecond_ + originX_),
                                std::floor(height() / 2 - 2), 1, 4),
                         color);
  }

  const double places = std::ceil((widest + labelGap) / (steps.label * pixelsPerSecond_));
  const qint64 step = steps.label * qint64(std::clamp(places, 1.0, 1e6));
  const double baseline = (height() + metrics.ascent() - metrics.descent()) / 2;
  painter.setFont(font);
  painter.setPen(Theme::instance().textSecondary());
  const double end = durationSeconds_ * pixelsPerSecond_ + originX_;
  for (qint64 time = qint64(from) / step * step; time <= qint64(until); time += step) {
    const QString text = label(time);
    const double middle = double(time) * pixelsPerSecond_ + originX_, wide = metrics.horizontalAdvance(text);
    // The first one stands beside the playhead that rests there, the last one ends with the recording.
    const double left = time == 0 ? middle + besidePlayhead : std::min(middle - wide / 2, end - wide);
    painter.drawText(QPointF(left, baseline), text);
  }
}
