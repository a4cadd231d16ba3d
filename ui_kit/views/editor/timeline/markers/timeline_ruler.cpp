/*
 * Draws the times and ticks that fall within the item's width, however long the recording is.
 * labels() works out which labels reach into a stretch and where they stand; paint() draws those
 * that aren't covered, and setCovered() uses the same list to find out whether a repaint is due.
 * Times become pixels by time * pixelsPerSecond_ + originX_, and timeAt() goes back.
 */
#include "ui_kit/views/editor/timeline/markers/timeline_ruler.h"

#include <algorithm>
#include <cmath>

#include "ui_kit/theme/theme.h"
#include "ui_kit/tokens/text_styles.h"

namespace {

// From narrow to wide, since tickSteps() takes the first that fits. Each label step is a multiple
// of its tick, so ticks and labels meet.
constexpr TimelineRuler::Steps allSteps[] = {{5, 1},   {10, 2},   {15, 3},  {30, 6},
                                             {60, 12}, {120, 30}, {300, 60}};
constexpr double labelRoom = 128, labelGap = 24, besidePlayhead = 7;

}  // namespace

TimelineRuler::TimelineRuler(QQuickItem* parent) : PictureItem(parent) {
  // The properties are written straight into their members, so this signal is what brings a
  // repaint.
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

void TimelineRuler::setCovered(QPointF covered) {
  if (covered == covered_) return;
  // It reads covered_ when called, so it runs once before the assignment and once after.
  const auto hidden = [this] {
    std::vector<qint64> times;
    for (const Label& label : labels(covered_.x(), covered_.y()))
      if (isCovered(label)) times.push_back(label.time);
    return times;
  };
  const std::vector<qint64> before = hidden();
  covered_ = covered;
  // It moves with the pointer, and labels seldom come or go.
  if (hidden() != before) repaint();
  Q_EMIT coveredChanged();
}

bool TimelineRuler::isCovered(const Label& label) const {
  // Edges that merely touch don't count, and a NaN on either side covers nothing.
  return label.left < covered_.y() && covered_.x() < label.left + label.width;
}

std::vector<TimelineRuler::Label> TimelineRuler::labels(double left, double right) const {
  std::vector<Label> labels;
  // Written as negations so that NaN fails too.
  if (!(pixelsPerSecond_ > 0) || !(durationSeconds_ > 0) ||
      !std::isfinite(pixelsPerSecond_ * durationSeconds_) || !std::isfinite(left + right))
    return labels;
  const QFontMetricsF metrics(TextStyles::instance().bodyRegularS.font);
  const qint64 longest = qint64(std::round(durationSeconds_)) / 60 * 60;
  const double widest = metrics.horizontalAdvance(label(longest));  // All digits are equally wide.
  const int between = tickSteps(pixelsPerSecond_).label;
  // Where the widest label and its gap don't fit into a step, steps are put together: 64 pixels
  // over 300 s at 0.1 give ceil(64 / 30) = 3, a label every 900 s. The upper bound keeps the cast
  // in range.
  const double places = std::ceil((widest + labelGap) / (between * pixelsPerSecond_));
  const qint64 step = between * qint64(std::clamp(places, 1.0, 1e6));
  const double end = durationSeconds_ * pixelsPerSecond_ + originX_;
  const qint64 until = qint64(timeAt(right + widest));
  // Starting at a multiple of the step keeps labels on the same times while scrolling. The widest
  // label is added on both sides for those that reach in from outside.
  for (qint64 time = qint64(timeAt(left - widest)) / step * step; time <= until; time += step) {
    const double middle = double(time) * pixelsPerSecond_ + originX_;
    const double wide = metrics.horizontalAdvance(label(time));
    // The first one stands beside the playhead that rests there, the last one ends with the recording.
    labels.push_back(
        {time, time == 0 ? middle + besidePlayhead : std::min(middle - wide / 2, end - wide), wide});
  }
  return labels;
}

double TimelineRuler::timeAt(double x) const {
  // Needs a scale above zero and a duration that isn't negative; labels() has checked both before
  // this is used.
  return std::clamp((x - originX_) / pixelsPerSecond_, 0.0, durationSeconds_);
}

void TimelineRuler::paint(QPainter& painter) const {
  const std::vector<Label> all = labels(0, width());
  if (all.empty()) return;
  const Steps steps = tickSteps(pixelsPerSecond_);
  if (steps.tick * pixelsPerSecond_ >= 2) {
    QColor color = Theme::instance().textSoft();
    color.setAlphaF(0.4f);
    painter.setRenderHint(QPainter::Antialiasing, false);
    // The first label takes the place of the ticks behind it.
    const double free = all[0].time == 0 ? all[0].left + all[0].width + besidePlayhead : 0;
    // A covered first label still keeps its ticks back, so they stay put while it hides.
    for (auto time = qint64(timeAt(0)) / steps.tick * steps.tick; time <= qint64(timeAt(width()));
         time += steps.tick) {
      const double x = std::floor(double(time) * pixelsPerSecond_ + originX_);
      if (time > 0 && time % steps.label != 0 && x >= free)
        painter.fillRect(QRectF(x, std::floor(height() / 2 - 2), 1, 4), color);
    }
  }
  const QFont font = TextStyles::instance().bodyRegularS.font;
  const QFontMetricsF metrics(font);
  painter.setFont(font);
  painter.setPen(Theme::instance().textSecondary());
  const double baseline = (height() + metrics.ascent() - metrics.descent()) / 2;
  for (const Label& shown : all)
    if (!isCovered(shown)) painter.drawText(QPointF(shown.left, baseline), label(shown.time));
}
