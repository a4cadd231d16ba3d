#pragma once

#include <QColor>
#include <QString>
#include <array>
#include <utility>

/// Brand colours that every screen shares. The active palette sets them.
/// Reading one before any palette was activated throws std::logic_error.
class AppColors {
 public:
  static QColor brandPrimary();
  static QColor brandSecondary();
  static QColor brandPrimaryLight();
  static QColor brandSecondaryLight();

  /// The two ends, from top to bottom, of the gradient in music clips. They keep the palette that was active
  /// when they were first read.
  static QColor musicClipGradientStart();
  static QColor musicClipGradientEnd();

  /// The eight identity colours of speakers with their names, in the order of the hues.
  static const std::array<std::pair<QRgb, QString>, 8>& speakerColorNames();

 private:
  friend struct BrandThemePalette;
  static void setBrandColors(QColor primary, QColor secondary, QColor primaryLight, QColor secondaryLight);
};
