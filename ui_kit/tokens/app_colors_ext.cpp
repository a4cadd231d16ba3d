/*
 * Works out the colour roles for dark or light from fixed pairs and the active brand palette.
 * forBrightness() stores its colours once, while the brand getters look theirs up at each call.
 * After a change of palette, an older set would mix old accents with new brand colours, so it has
 * to be made again.
 */
#include "ui_kit/tokens/app_colors_ext.h"

#include <algorithm>

#include "ui_kit/tokens/app_colors.h"
#include "ui_kit/tokens/brand_theme_palette.h"

// Lowers the lightness by `amount` and keeps hue, saturation and alpha: 0.5 with 0.06 becomes
// 0.44. A negative amount lightens.
QColor shade(const QColor& color, double amount) {
  float h, s, l, a;
  color.getHslF(&h, &s, &l, &a);
  // Back through 8 bits a channel: QColor keeps 16, and would compare unequal to the same colour from a
  // table.
  return QColor::fromRgba(QColor::fromHslF(h, s, std::clamp(l - float(amount), 0.f, 1.f), a).rgba());
}

AppColorsExt AppColorsExt::forBrightness(bool dark) {
  const BrandThemePalette& palette = BrandThemePalette::active();
  AppColorsExt roles;
  roles.dark = dark;
// Becomes one assignment for each entry of ORVO_FIXED_ROLES, so a role added there is filled in
// here too.
#define X(name, darkValue, lightValue) roles.name = QColor::fromRgba(dark ? darkValue : lightValue);
  ORVO_FIXED_ROLES(X)
#undef X
  roles.accent = QColor::fromRgba(dark ? palette.accentDark : palette.accentLight);
  // The accent has to be set before this and the next two lines, which derive from it.
  roles.accentShade = shade(roles.accent, 0.06);
  roles.accentPressed = shade(roles.accent, 0.1);
  roles.onAccent = BrandThemePalette::accessibleForegroundOn(roles.accent);
  roles.brandTint = QColor::fromRgba(dark ? palette.tintDark : palette.tintLight);
  // In the dark all three tints are the same colour; only light tells them apart.
  roles.brandTintStrong = QColor::fromRgba(dark ? palette.tintDark : palette.tintStrongLight);
  roles.brandSelection = QColor::fromRgba(dark ? palette.tintDark : palette.selectionLight);
  return roles;
}

QColor AppColorsExt::hoverElevation(const QColor& color) const {
  const QColor ladder[] = {bg0, bg1, bg2, bg3, bg4, bg5};
  // Points at the last rung, not past it, so step[1] exists for whatever is found. Both bg5 and a
  // colour that isn't on the ladder give hoverBg.
  const auto* end = std::end(ladder) - 1;
  const auto* step = std::find(std::begin(ladder), end, color);
  return step == end ? hoverBg : step[1];
}

QColor AppColorsExt::brandPrimary() const {
  return dark ? AppColors::brandPrimary() : AppColors::brandPrimaryLight();
}
QColor AppColorsExt::brandSecondary() const {
  return dark ? AppColors::brandSecondary() : AppColors::brandSecondaryLight();
}
QColor AppColorsExt::brandOnSelection() const {
  const BrandThemePalette& palette = BrandThemePalette::active();
  return QColor::fromRgba(dark ? palette.onSelectionDark : palette.onSelectionLight);
}
// This and the next two each climb one step from the one before: with a panelBg equal to bg1 they
// are bg2, bg3 and bg4.
QColor AppColorsExt::segmentedTrackBg() const { return hoverElevation(panelBg); }
QColor AppColorsExt::segmentedSelectedBg() const { return hoverElevation(segmentedTrackBg()); }
QColor AppColorsExt::assistantControlFillPressed() const { return hoverElevation(segmentedSelectedBg()); }
QColor AppColorsExt::sidebarRailRowActive() const { return hoverElevation(dark ? bg2 : bg0); }
QColor AppColorsExt::assistantStroke() const { return dark ? borderDefault : borderSubtle; }
QColor AppColorsExt::warningText() const {
  const QColor orange = QColor::fromRgba(0xFFDF7B00);
  // The orange has a lightness of about 0.44, which becomes 0.27 on light.
  return dark ? orange : shade(orange, 0.17);
}
QColor AppColorsExt::infoText() const { return dark ? info : shade(info, 0.14); }
QColor AppColorsExt::constructiveText() const { return dark ? constructive : shade(constructive, 0.13); }

QConicalGradient AppColorsExt::assistantRingGradient(QPointF center) const {
  const QColor a = QColor::fromRgba(dark ? 0xFF1F2BA2 : 0xFF909AFF),
               b = QColor::fromRgba(dark ? 0xFF8E1E6D : 0xFFEEB9DF),
               c = QColor::fromRgba(dark ? 0xFF235B8D : 0xFF9DD1EB);
  QConicalGradient sweep(center, 0);
  // Subtracting from 1 turns the direction round and puts b at 0.255 and a at 0.515. The ring
  // begins and ends with c, so no seam shows.
  sweep.setStops({{0, c}, {1 - 0.745, b}, {1 - 0.485, a}, {1, c}});  // Qt counts against the clock.
  return sweep;
}
