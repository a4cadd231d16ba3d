/*
 * Turns a point in the column of text into a mark to draw and a state index to insert at. Points
 * in the text of a segment that isn't imported look for a gap between words; all others, and those
 * without a gap, take the nearer boundary between segments. Either way the index comes from
 * walking back over the words.
 */
#include "ui_kit/views/editor/transcript/imports/import_drop.h"

#include <algorithm>
#include <cmath>

#include "ui_kit/views/scrolling/edge_step.h"

namespace {

constexpr double thickness = 4, longestMark = 24;

}  // namespace

/// Behind the last unit of the edit that stands before a word.
qint64 ImportDrop::stateIndexBefore(int word) const {
  const ShownTranscript& shown = flow_.transcript();
  // Words with a negative stateIndex have no place in the state and are passed over. If the
  // nearest other word before has 1, the result is 2.
  for (int i = std::min(word, shown.wordCount()) - 1; i >= 0; i--)
    if (const qint64 state = shown.word(i).stateIndex; state >= 0) return state + 1;
  return 0;
}

qint64 ImportDrop::stateIndexAfter(int segment) const {
  const auto& segments = flow_.transcript().segments();
  if (segment < 0 || segments.empty()) return 0;
  return stateIndexBefore(segments[std::min(segment, int(segments.size()) - 1)].words.end);
}

std::optional<DropPlacement> ImportDrop::placementAt(QPointF point) {
  const auto& segments = flow_.transcript().segments();
  if (segments.empty()) return std::nullopt;
  const int at = flow_.segmentAt(point.y());
  const TranscriptFlow::SegmentPlace& place = flow_.segment(at);
  const bool isInText =
      point.x() >= 0 && point.x() < flow_.width() && point.y() >= place.textTop && point.y() < place.bottom;
  const auto gap = isInText && !segments[at].isImported ? flow_.gapAt(point) : std::nullopt;
  if (!gap) return betweenSegments(point.y());
  const double length = std::min(gap->lineHeight, longestMark);
  return DropPlacement{{gap->caret.x() - thickness / 2, gap->caret.y() - length / 2, thickness, length},
                       stateIndexBefore(gap->before)};
}

DropPlacement ImportDrop::betweenSegments(double y) const {
  const double halfGap = flow_.style().gap / 2;
  const int at = flow_.segmentAt(y);
  // The first segment has none before it, so its upper boundary is the column's top.
  const double upper = at == 0 ? 0 : flow_.segment(at - 1).bottom + halfGap;
  const double lower = flow_.segment(at).bottom + halfGap;
  const bool isBelow = std::abs(y - lower) <= std::abs(y - upper);
  // Above the first segment at - 1 is -1, which stateIndexAfter() turns into 0.
  return {{0, (isBelow ? lower : upper) - thickness / 2, flow_.width(), thickness},
          stateIndexAfter(isBelow ? at : at - 1)};
}

double ImportDrop::scrollStep(double y, double viewHeight) {
  constexpr double fastest = 12, zone = 80, lowerInset = 100;  // The transport lies over the lower edge.
  const double step = edgeStep(y, viewHeight - lowerInset, zone, fastest);
  // Downward scrolling begins only 60 above the inset edge, although the zone is 80 deep. In a
  // view of 600 that edge is 500: 440 gives 0, and 450 gives 12 * 30 / 80 = 4.5.
  return step > 0 && y <= viewHeight - lowerInset - 60 ? 0 : step;
}
