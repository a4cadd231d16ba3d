/*
 * Works out the gain of a volume line at a given time and edits the line's points. Gains are
 * factors, with 1 for a line without points, and the points must be in order of time. The edits
 * take a list by value and return the changed one, still in order. Two helpers find the stretches
 * of speech in an activity list and write a gain as decibels.
 */
#include "ui_kit/views/waveform/preparation/volume_envelope.h"

#include <algorithm>
#include <cmath>

namespace {

// Callers make sure that `to` is later than `from`, or this would divide by zero. Smooth eases in
// and out: a quarter of the way in time is 0.25² × 2.5, about 0.16 of the way in gain.
double between(const OrvoVolumePoint& from, const OrvoVolumePoint& to, double time) {
  double u = (time - from.time) / (to.time - from.time);
  if (from.curve == OrvoVolumeCurves::Smooth) u = u * u * (3 - 2 * u);
  return from.gain + (to.gain - from.gain) * u;
}

constexpr auto isEarlier = [](const OrvoVolumePoint& point, double time) { return point.time < time; };

}  // namespace

double envelopeGainAt(const OrvoVolumePoints& points, double time) {
  if (points.isEmpty()) return 1;
  if (time <= points.first().time) return points.first().gain;
  if (time >= points.last().time) return points.last().gain;
  // The checks above put `time` strictly between the first and the last point, so `next` is never
  // the end and has a point before it.
  const auto next = std::lower_bound(points.begin() + 1, points.end(), time, isEarlier);
  return between(*(next - 1), *next, time);
}

// Remembers where the last call stopped, so rising times pass over the points once in all. An
// earlier time starts again from the first point.
double EnvelopeWalk::gainAt(double time) {
  if (points_.isEmpty()) return 1;
  if (time < last_) next_ = 0;
  last_ = time;
  while (next_ < points_.size() && points_[next_].time < time) next_++;
  if (next_ == 0) return points_.first().gain;
  if (next_ == points_.size() || time >= points_.last().time) return points_.last().gain;
  return between(points_[next_ - 1], points_[next_], time);
}

OrvoVolumePoints withPoint(OrvoVolumePoints points, OrvoVolumePoint point) {
  // Points closer than 1 ms give way to the new one: at 2.0004 it replaces one at 2.0.
  points.removeIf([&](const OrvoVolumePoint& other) { return std::abs(other.time - point.time) < 0.001; });
  points.insert(std::lower_bound(points.begin(), points.end(), point.time, isEarlier), point);
  return points;
}

std::optional<OrvoVolumePoints> withPointMoved(OrvoVolumePoints points, qsizetype index,
                                               OrvoVolumePoint wanted, double duration) {
  // A microsecond is kept to each neighbour, so times stay distinct and in order. Between points
  // at 1 and 3, a wish for 5 ends at 2.999999.
  const double earliest = index == 0 ? 0 : points[index - 1].time + 0.000001;
  const double latest = index == points.size() - 1 ? duration : points[index + 1].time - 0.000001;
  if (earliest > latest) return std::nullopt;
  points[index] = {points[index].curve, std::clamp(wanted.time, earliest, latest), wanted.gain};
  return points;
}

OrvoVolumePoints withStretchAt(OrvoVolumePoints points, double time, double level) {
  if (points.isEmpty()) return {{OrvoVolumeCurves::Linear, time, level}};
  const auto later =
      std::upper_bound(points.begin(), points.end(), time,
                       [](double at, const OrvoVolumePoint& point) { return at < point.time; });
  // Before the first point or after the last, only that one point moves; otherwise both neighbours
  // do, by the same amount.
  const auto first = later == points.begin() ? later : later - 1;
  const auto end = later == points.end() ? later : later + 1;
  const auto [lowest, highest] = std::minmax_element(
      first, end, [](const OrvoVolumePoint& a, const OrvoVolumePoint& b) { return a.gain < b.gain; });
  // Keeps gains from 0 to 2. With 0.5 and 1.5 around the middle of a linear stretch, a level of
  // 1.8 asks for 0.8 but gets 0.5. The max() keeps the upper limit from falling below the lower
  // when a gain is already above 2.
  const double change = std::clamp(level - envelopeGainAt(points, time), -lowest->gain,
                                   std::max(-lowest->gain, 2 - highest->gain));
  for (auto point = first; point != end; point++) point->gain += change;
  return points;
}

std::vector<TimeRange> preparationActivityBlocks(const QList<double>& activity, TimeRange span) {
  std::vector<TimeRange> blocks;
  if (activity.isEmpty() || span.isEmpty()) return blocks;
  const double threshold = std::pow(10, -1.6);  // -32 dB
  const double from = span.start.count(), step = span.length().count() / double(activity.size());
  for (qsizetype i = 0; i < activity.size(); i++) {
    // Written this way round so that NaN is skipped as well.
    if (!(activity[i] >= threshold)) continue;
    const Seconds start(std::floor((from + double(i) * step) / 0.5) * 0.5);
    const Seconds end(std::ceil((from + double(i + 1) * step) / 0.5) * 0.5 + 0.5);
    // Ends are rounded outwards to half seconds, with half a second added after. With one value
    // per second from 0, loud values 2 and 4 give 2 to 3.5 and 4 to 5.5, which join into 2 to 5.5.
    if (!blocks.empty() && start <= blocks.back().end + Seconds(0.5))
      blocks.back().end = std::max(blocks.back().end, end);
    else
      blocks.push_back({start, end});
  }
  return blocks;
}

QString gainText(double gain) {
  if (!(gain > 0)) return QStringLiteral("-∞ dB");
  // What would round to zero becomes plain 0, so no sign stands before "0.0". A gain of 2 gives
  // "+6.0 dB".
  const double decibels = 20 * std::log10(gain), shown = std::abs(decibels) < 0.05 ? 0 : decibels;
  return (shown > 0 ? QStringLiteral("+") : QString()) + QString::number(shown, 'f', 1) +
         QStringLiteral(" dB");
}
