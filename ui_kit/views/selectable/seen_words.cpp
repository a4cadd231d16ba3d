#include "ui_kit/views/selectable/seen_words.h"

#include <QLineF>
#include <algorithm>

namespace {

constexpr double kTremor = 8;

/// The point of a rectangle that is nearest to another point.
QPointF nearestIn(const QRectF& place, QPointF point) {
  return {std::clamp(point.x(), place.left(), place.right()),
          std::clamp(point.y(), place.top(), place.bottom())};
}

}  // namespace

void SeenWords::keep(QPointF hand, QPointF view, double height) {
  forget();
  hand_ = hand;
  view_ = view;
  if (flow_.lines().empty()) return;
  const int last = flow_.rendered().wordAt(flow_.lineEnd(flow_.lineAt(view.y() + height)) - 1);
  for (int word = flow_.rendered().wordAt(flow_.lines()[flow_.lineAt(view.y())].start); word <= last; word++)
    words_.push_back({flow_.transcript().word(word).unitId, flow_.wordRect(word)});
  reading_.begin();
}

void SeenWords::follow(QPointF hand) {
  if (QLineF(hand_, hand).length() > kTremor) forget();
}

void SeenWords::press() {
  if (reading_.isOver()) return;
  reading_.begin();
  reading_.setAimedAt(true);
}

QPointF SeenWords::meant(QPointF hand, QPointF view) {
  if (words_.empty() || reading_.isOver()) return hand + view;
  const QPointF point = hand + view_;
  const auto distance = [&](const Word& word) {
    const QPointF way = point - nearestIn(word.place, point);
    return std::pair(std::abs(way.y()), std::abs(way.x()));
  };
  const Word& seen = *std::ranges::min_element(words_, {}, distance);
  const auto word = flow_.transcript().wordOfUnit(seen.unit);
  if (!word) return hand + view;
  const QRectF place = flow_.wordRect(*word);
  return nearestIn(place, place.topLeft() + point - seen.place.topLeft());
}
