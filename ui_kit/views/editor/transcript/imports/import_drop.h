#pragma once

#include <QRectF>
#include <optional>

#include "ui_kit/views/selectable/transcript_flow.h"

/// Where something that is dragged over the transcript would land.
struct DropPlacement {
  /// The mark in the column of text: upright between two words, lying between two segments.
  QRectF mark;
  /// What is dropped comes before the unit at this place.
  qint64 stateIndex = 0;

  bool operator==(const DropPlacement&) const = default;
};

/// Finds places for imported sound: between two words, else between two segments.
class ImportDrop {
 public:
  explicit ImportDrop(TranscriptFlow& flow) : flow_(flow) {}

  /// Nothing in an empty transcript.
  std::optional<DropPlacement> placementAt(QPointF point);
  /// The place behind a segment, whatever stands there.
  qint64 stateIndexAfter(int segment) const;

  /// How far the transcript scrolls in 16 ms while something is held at this height of the view.
  static double scrollStep(double y, double viewHeight);

 private:
  qint64 stateIndexBefore(int word) const;
  DropPlacement betweenSegments(double y) const;

  TranscriptFlow& flow_;
};
