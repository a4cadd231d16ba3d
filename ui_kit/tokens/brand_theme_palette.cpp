#include "ui_kit/tokens/brand_theme_palette.h"

#include <algorithm>
#include <cmath>

#include "ui_kit/tokens/app_colors.h"

// clang-format off
const std::array<BrandThemePalette, 9> BrandThemePalette::all = {{
    {"blue",   0xFF3C89E6, 0xFF3C89E6, 0xFF3C89E6, 0xFF3379CC, 0xFF2F6FC0, 0xFF26384E, 0xFFE5F0FB, 0xFFCFE2F9, 0xFFBFDCF1, 0xFF3C89E6, 0xFF2C7FE4},
    {"green",  0xFF30A763, 0xFF30A763, 0xFF30A763, 0xFF278C53, 0xFF278C53, 0xFF134328, 0xFFACDCC1, 0xFFACDCC1, 0xFFACDCC1, 0xFF30A763, 0xFF26854F},
    {"red",    0xFFE54248, 0xFFE54248, 0xFFE54248, 0xFFCF3A3F, 0xFFCF3A3F, 0xFF542325, 0xFFF5C0C2, 0xFFF5C0C2, 0xFFF5C0C2, 0xFFE54248, 0xFFE01F26},
    {"purple", 0xFF8B4095, 0xFF8B4095, 0xFF8B4095, 0xFF773780, 0xFF773780, 0xFF432047, 0xFFE1C6E5, 0xFFE1C6E5, 0xFFE1C6E5, 0xFFAA53B5, 0xFF8B4095},
    {"orange", 0xFFF08830, 0xFFF08830, 0xFFF08830, 0xFFEE7813, 0xFFEE7813, 0xFF57351E, 0xFFFBD9C1, 0xFFFBD9C1, 0xFFFBD9C1, 0xFFF08830, 0xFFC8630E},
    {"pink",   0xFFD44FAE, 0xFFD44FAE, 0xFFD44FAE, 0xFFBE459B, 0xFFBE459B, 0xFF552046, 0xFFEEB9DF, 0xFFEEB9DF, 0xFFEEB9DF, 0xFFD44FAE, 0xFFC33099},
    {"yellow", 0xFFEBA900, 0xFFEBA900, 0xFFEBA900, 0xFFCC9300, 0xFFCC9300, 0xFF4A3915, 0xFFF9E7A6, 0xFFF9E7A6, 0xFFF9E7A6, 0xFFEBA900, 0xFFAD7C00},
    {"cyan",   0xFF159AAE, 0xFF159AAE, 0xFF159AAE, 0xFF118090, 0xFF118090, 0xFF0F3A42, 0xFFA9DCE4, 0xFFA9DCE4, 0xFFA9DCE4, 0xFF159AAE, 0xFF117B8B},
    {"grey",   0xFF767676, 0xFF767676, 0xFF767676, 0xFF606060, 0xFF606060, 0xFF303030, 0xFFE2E2E5, 0xFFD4D4D8, 0xFFE2E2E5, 0xFF797979, 0xFF767676},
}};
// clang-format on

namespace {

const BrandThemePalette* activePalette = &BrandThemePalette::all[0];

/// Relative luminance as WCAG 2.0 defines it.
double luminance(const QColor& color) {
  const auto linear = [](double channel) {
    return channel <= 0.03928 ? channel / 12.92 : std::pow((channel + 0.055) / 1.055, 2.4);
  };
  return 0.2126 * linear(color.redF()) + 0.7152 * linear(color.greenF()) + 0.0722 * linear(color.blueF());
}

}  // namespace

double contrast(const QColor& one, const QColor& other) {
  const auto [darker, lighter] = std::minmax({luminance(one), luminance(other)});
  return (lighter + 0.05) / (darker + 0.05);
}

const BrandThemePalette* BrandThemePalette::named(const QString& name) {
  const auto found = std::find_if(all.begin(), all.end(),
                                  [&](const auto& palette) { return name == QLatin1String(palette.name); });
  return found == all.end() ? nullptr : &*found;
}

const BrandThemePalette& BrandThemePalette::active() { return *activePalette; }

void BrandThemePalette::activate(const BrandThemePalette& palette) {
  activePalette = named(QLatin1String(palette.name));
  Q_ASSERT(activePalette);
  AppColors::setBrandColors(QColor::fromRgba(palette.accentDark), QColor::fromRgba(palette.secondaryDark),
                            QColor::fromRgba(palette.accentLight), QColor::fromRgba(palette.secondaryLight));
}

QColor BrandThemePalette::accessibleForegroundOn(const QColor& color) {
  const QColor light = QColor::fromRgba(0xFFFEFEFE), dark = QColor::fromRgba(0xFF121212);
  const bool isAccent = std::any_of(all.begin(), all.end(), [&](const auto& palette) {
    return color.rgba() == palette.accentDark || color.rgba() == palette.accentLight;
  });
  return isAccent || contrast(color, light) >= 3 ? light : dark;
}
