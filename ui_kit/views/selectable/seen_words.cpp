/*
 * Maps a press to the word that stood there before the flow moved. keep(), which has to come
 * before the move, stores a layout of the lines in sight; forgetOld() drops those whose reading
 * time is over; meant() tries the rest from the oldest on and falls back to the point itself.
 */
#include "ui_kit/views/selectable/seen_words.h"

#include <algorithm>

namespace {

/// The point of a rectangle that is nearest to another point.
QPointF nearestIn(const QRectF& place, QPointF point) {
  return {std::clamp(point.x(), place.left(), place.right()),
          std::clamp(point.y(), place.top(), place.bottom())};
}

}  // namespace

void SeenWords::keep(QPointF view, double height, bool isAskedFor) {
  forgetOld();
  if (flow_.lines().empty()) return;
  Layout& layout = layouts_.emplace_back(clock_, flow_.transcript(), isAskedFor);
  layout.view = view;
  const int last = flow_.rendered().wordAt(flow_.lineEnd(flow_.lineAt(view.y() + height)) - 1);
  for (int word = flow_.rendered().wordAt(flow_.lines()[flow_.lineAt(view.y())].start); word <= last; word++)
    layout.words.push_back({flow_.transcript().word(word).unitId, flow_.wordRect(word)});
}

void SeenWords::forgetOld() {
  // Who has aimed at what came last has also seen what came before.
  const auto seen =
      std::ranges::find_if(layouts_.rbegin(), layouts_.rend(), &ReadingTime::isOver, &Layout::reading);
  // With layouts A, B and C, and B the newest that is over, base() points at C: A and B go. When
  // none is over it equals begin(), and nothing goes.
  layouts_.erase(layouts_.begin(), seen.base());
}

QPointF SeenWords::meant(QPointF hand, QPointF view) {
  const QPointF there = hand + view;
  if (layouts_.empty() || flow_.lines().empty()) return there;
  const TranscriptSegment& segment = flow_.transcript().segments()[flow_.segmentAt(there.y())];
  const int word =
      segment.isImported ? segment.words.start : flow_.rendered().wordAt(flow_.characterAt(there));
  const UnitId now = flow_.transcript().word(word).unitId;
  for (const Layout& layout : layouts_)
    if (const auto place = meantIn(layout, hand, there, now)) return *place;
  return there;
}

/// `there`: what it points at, and `now`: the word there. Nothing where it means no word that was seen.
std::optional<QPointF> SeenWords::meantIn(const Layout& layout, QPointF hand, QPointF there, UnitId now) {
  // A word that the old transcript lacks came with the edit asked for, so the press means that
  // word.
  if (layout.isAskedFor && !layout.transcript.wordOfUnit(now)) return {};
  const QPointF point = hand + layout.view;
  const auto distance = [&](const Word& word) {
    const QPointF way = point - nearestIn(word.place, point);
    // Height counts before breadth: a word on the pointer's own line beats a nearer one on the
    // next line.
    return std::pair(std::abs(way.y()), std::abs(way.x()));
  };
  const Word& seen = *std::ranges::min_element(layout.words, {}, distance);
  const auto [above, beside] = distance(seen);
  if (std::max(above, beside) > flow_.style().lineHeight / 2) return {};
  const auto word = flow_.transcript().wordOfUnit(seen.unit);
  if (!word) return {};
  const QRectF place = flow_.wordRect(*word);
  const QPointF moved = place.topLeft() + point - seen.place.topLeft();
  // A word that has become narrower still catches the press, at its edge.
  return moved == there ? there : nearestIn(place, moved);
}
