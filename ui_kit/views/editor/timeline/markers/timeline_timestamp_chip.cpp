/*
 * Paints a timestamp on a rounded plate that is sized for its text. setSeconds() updates the text
 * and the implicit size and asks for the repaint, so paint() just draws what is stored.
 */
#include "ui_kit/views/editor/timeline/markers/timeline_timestamp_chip.h"

#include <cmath>

#include "ui_kit/theme/theme.h"
#include "ui_kit/tokens/text_styles.h"
#include "ui_kit/views/waveform/timeline_timestamp.h"

namespace {

constexpr double chipHeight = 14, padding = 4, radius = 2;

const QFont& chipFont() { return TextStyles::instance().bodyRegularXS.font; }

}  // namespace

TimelineTimestampChip::TimelineTimestampChip(QQuickItem* parent) : PictureItem(parent) {
  connect(&Theme::instance(), &Theme::changed, this, &TimelineTimestampChip::repaint);
  setSeconds(0);
}

void TimelineTimestampChip::setSeconds(double seconds) {
  const QString text = timelineTimestamp(seconds);
  // The text decides, not the number: a move too small to show leaves seconds() as it was and
  // sends no signal.
  if (text == text_) return;
  seconds_ = seconds;
  text_ = text;
  // Rounded up, a text of 41.3 pixels gives 42 + 8 = 50.
  setImplicitSize(std::ceil(QFontMetricsF(chipFont()).horizontalAdvance(text_)) + 2 * padding, chipHeight);
  repaint();
  Q_EMIT secondsChanged();
}

void TimelineTimestampChip::paint(QPainter& painter) const {
  const Theme& theme = Theme::instance();
  painter.setPen(Qt::NoPen);
  painter.setBrush(theme.bg0());
  painter.drawRoundedRect(boundingRect(), radius, radius);
  const QFontMetricsF metrics(chipFont());
  painter.setFont(chipFont());
  painter.setPen(theme.textPrimary());
  painter.drawText(QPointF(padding, (chipHeight + metrics.ascent() - metrics.descent()) / 2), text_);
}
