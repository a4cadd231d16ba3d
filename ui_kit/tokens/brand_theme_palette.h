#pragma once

#include <QColor>
#include <array>

/// A named set of brand colours. One of the nine is active at a time.
struct BrandThemePalette {
  const char* name;
  QRgb swatch;
  QRgb accentDark, accentLight;
  QRgb secondaryDark, secondaryLight;
  QRgb tintDark, tintLight, tintStrongLight, selectionLight;
  QRgb onSelectionDark, onSelectionLight;

  /// In the order in which the colour setting counts them.
  static const std::array<BrandThemePalette, 9> all;
  /// The palette with this stored name, or null.
  static const BrandThemePalette* named(const QString& name);

  static const BrandThemePalette& active();
  /// Makes one of `all` the active palette. Role sets that were built before keep their colours.
  static void activate(const BrandThemePalette& palette);

  /// A readable colour for text and icons on `color`: nearly white on every palette's accent.
  static QColor accessibleForegroundOn(const QColor& color);
};

/// Between two opaque colours, as WCAG 2.0 defines it: 1 to 21.
double contrast(const QColor& one, const QColor& other);
