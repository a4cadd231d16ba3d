/*
 * Remembers which word a resting pointer is on, and where on it. Until the reading time from
 * keep() is over, meant() moves a press to that word's present place.
 */
#include "ui_kit/views/selectable/pointed_word.h"

#include <QLineF>

namespace {
constexpr double kTremor = 8;
}  // namespace

void PointedWord::keep(QPointF place, QPointF point) {
  place_ = place;
  if (flow_.lines().empty()) return;
  const int word = flow_.rendered().wordAt(flow_.characterAt(point));
  unit_ = flow_.transcript().word(word).unitId;
  grip_ = point - flow_.wordRect(word).topLeft();
  reading_.begin();
}

void PointedWord::follow(QPointF place) {
  if (QLineF(place_, place).length() > kTremor) forget();
}

QPointF PointedWord::meant(QPointF point) {
  const auto word = unit_ && !reading_.isOver() ? flow_.transcript().wordOfUnit(*unit_) : std::nullopt;
  if (!word) return point;
  reading_.begin();  // So does the second press of a double click.
  // Gripped at x 105 when its left edge was at 100, a word now at 160 gives 165.
  return flow_.wordRect(*word).topLeft() + grip_;
}
