#pragma once

#include <QQuickItem>

/// Sliders and knobs for screen readers. Name and description are those of their `Accessible` properties, the
/// value and its range stand in `value` (or `currentValue`, where the slider has a scale of its own),
/// `minimumValue`, `maximumValue` and `stepSize`, and `stepBy` changes it. What Qt leaves out is that one
/// can't be used now.
namespace SliderAccessible {
/// Each calls it when it is made.
void install(QQuickItem& slider);
}  // namespace SliderAccessible
