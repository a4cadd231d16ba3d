#pragma once

#include <QPainter>

#include "ui_kit/views/selectable/layout/line_look.h"
#include "ui_kit/views/selectable/layout/shaped_line.h"

/// Bands and rules reach this far beyond a line of text.
inline constexpr int lineOverhang = 4;

/// Draws one line with its top left corner at `origin`. `height` is the line's full height.
void paintLine(QPainter& painter, QPointF origin, qreal height, const LineLook& look, const ShapedLine& shape,
               const QFont& labelFont);
