#pragma once

#include <QBrush>
#include <QColor>

/// Every role whose dark and light value never changes.
// clang-format off
#define ORVO_FIXED_ROLES(X) \
  X(bg0,                 0xFF121212, 0xFFFEFEFE) \
  X(bg1,                 0xFF181818, 0xFFF9F9F9) \
  X(bg2,                 0xFF1F1F1F, 0xFFF4F4F4) \
  X(bg3,                 0xFF272727, 0xFFF0F0F0) \
  X(bg4,                 0xFF303030, 0xFFEAE9E9) \
  X(bg5,                 0xFF393939, 0xFFDFDFDF) \
  X(bg6,                 0xFF424246, 0xFFD4D4D8) \
  X(scrim,               0xCC000000, 0xCCFFFFFF) \
  X(hoverBg,             0xFF1F1F1F, 0xFFF4F4F4) \
  X(textPrimary,         0xFFE8E8EC, 0xFF121212) \
  X(textSecondary,       0xFFA3A4A8, 0xFF767676) \
  X(textSoft,            0xFFD4D4D8, 0xFF303030) \
  X(textTertiary,        0xFF767676, 0xFFA3A4A8) \
  X(textDisabled,        0xFF767676, 0xFFA3A4A8) \
  X(iconPrimary,         0xFFF4F4F4, 0xFF1F1F1F) \
  X(iconSecondary,       0xFFA3A4A8, 0xFF767676) \
  X(iconDisabled,        0xFF767676, 0xFFA3A4A8) \
  X(borderDefault,       0xFF303030, 0xFFD4D4D8) \
  X(borderSubtle,        0xFF1F1F1F, 0xFFEBEBEB) \
  X(processingHighlight, 0xFF4F5AC5, 0xFF909AFF) \
  X(struckText,          0xFFE8E8EC, 0xFF37373D) \
  X(editHighlight,       0xFF2B3068, 0xFFC4C9FF) \
  X(info,                0xFF0A8DCD, 0xFF0A8DCD) \
  X(revoicedUnderline,   0xFF7380FF, 0xFF4F5AC5) \
  X(struckTextStrong,    0xFFD4D4D8, 0xFF303030) \
  X(editBandBg,          0xFF272727, 0xFFF0F0F0) \
  X(panelBg,             0xFF181818, 0xFFF9F9F9) \
  X(constructive,        0xFF30A763, 0xFF30A763) \
  X(constructiveHover,   0xFF2B9A5B, 0xFF2B9A5B) \
  X(constructivePressed, 0xFF278C53, 0xFF278C53)

/// Roles that the palette gives when the set is built.
#define ORVO_PALETTE_ROLES(X) \
  X(brandTint) X(brandTintStrong) X(brandSelection) X(accent) X(accentShade) X(accentPressed) X(onAccent)

/// Roles that follow from others at every read; the first three also follow the active palette.
#define ORVO_DERIVED_ROLES(X) \
  X(brandPrimary) X(brandSecondary) X(brandOnSelection) X(segmentedTrackBg) X(segmentedSelectedBg) \
  X(assistantControlFillPressed) X(sidebarRailRowActive) X(assistantStroke) X(warningText) X(infoText) \
  X(constructiveText)
// clang-format on

/// The colour roles of one brightness. A plain value: build a new one to change it.
struct AppColorsExt {
  bool dark = true;
#define X(name, darkValue, lightValue) QColor name;
  ORVO_FIXED_ROLES(X)
#undef X
#define X(name) QColor name;
  ORVO_PALETTE_ROLES(X)
#undef X

  /// The roles of one brightness with the palette that is active now.
  static AppColorsExt forBrightness(bool dark);

  /// The next colour up the surface ladder from bg0 to bg5; hoverBg for any other.
  QColor hoverElevation(const QColor& color) const;

#define X(name) QColor name() const;
  ORVO_DERIVED_ROLES(X)
#undef X

  /// The ring around the assistant's controls: a sweep about `center`, clockwise from the right.
  QConicalGradient assistantRingGradient(QPointF center) const;

  bool operator==(const AppColorsExt&) const = default;
};

/// The same colour with its HSL lightness lowered by `amount`.
QColor shade(const QColor& color, double amount);
