#pragma once

#include <QColor>
#include <QPointF>
#include <QString>
#include <vector>

#include "ui_kit/views/selectable/layout/inline_span.h"

/// A stretch of one line in one colour. Offsets count from the line's start.
struct Ink {
  enum Kind : quint8 {
    Band,       ///< behind the text
    WideBand,   ///< the same, reaching a little further to both sides
    Text,       ///< the letters; these stretches never overlap
    Strike,     ///< a line through them
    Underline,  ///< a bar under the band
    Dots,       ///< a row of dots under the band
  };

  int start;
  int end;
  Kind kind;
  QRgb color;
  float shift = 0;  ///< of letters that shake, in pixels

  bool operator==(const Ink&) const = default;
};

/// A span with what is painted in it.
struct SpanLook {
  InlineSpan::Kind kind;
  int offset;
  float width;
  QString label;
  QRgb color;

  bool operator==(const SpanLook&) const = default;
};

/// Everything that a line shows. Two equal looks are the same picture, wherever they stand.
struct LineLook {
  QString text;
  QRgb color = 0;
  std::vector<SpanLook> spans;
  std::vector<Ink> inks;

  bool operator==(const LineLook&) const = default;
};

/// A line on screen: its look, and where its top left corner lies in the viewport.
struct PlacedLine {
  int line = 0;
  QPointF position;
  LineLook look;
  bool pulses = false;  ///< Some of it changes with TranscriptColors::pulse.
};
