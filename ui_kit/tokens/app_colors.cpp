/*
 * Holds the brand colours for the whole process and refuses to hand out the two main ones before
 * they are set. The light variants fall back to their main colour, so a palette may leave them
 * out.
 */
#include "ui_kit/tokens/app_colors.h"

#include <stdexcept>

#include "ui_kit/tokens/speaker_palette.h"

namespace {

// A QColor starts out invalid, which is how configured() recognises one that was never set.
struct BrandColors {
  QColor primary, secondary, primaryLight, secondaryLight;
} brand;

QColor configured(const QColor& color, const char* name) {
  if (color.isValid()) return color;
  throw std::logic_error(std::string("AppColors.") + name +
                         " is not configured. Call AppColors.configureBrandColors() in project main().");
}

QColor faded(QColor color) {
  color.setAlphaF(0.4f);
  return color;
}

}  // namespace

void AppColors::setBrandColors(QColor primary, QColor secondary, QColor primaryLight, QColor secondaryLight) {
  brand = {primary, secondary, primaryLight, secondaryLight};
}

QColor AppColors::brandPrimary() { return configured(brand.primary, "brandPrimary"); }
QColor AppColors::brandSecondary() { return configured(brand.secondary, "brandSecondary"); }
QColor AppColors::brandPrimaryLight() {
  return brand.primaryLight.isValid() ? brand.primaryLight : brandPrimary();
}
QColor AppColors::brandSecondaryLight() {
  return brand.secondaryLight.isValid() ? brand.secondaryLight : brandSecondary();
}

QColor AppColors::musicClipGradientStart() {
  // If brandPrimary() throws, the static stays uninitialised and the next call tries again. After
  // one success the colour no longer changes.
  static const QColor color = faded(brandPrimary());
  return color;
}
QColor AppColors::musicClipGradientEnd() {
  static const QColor color = faded(brandSecondary());
  return color;
}

const std::array<std::pair<QRgb, QString>, 8>& AppColors::speakerColorNames() {
  static const std::array<std::pair<QRgb, QString>, 8> names = [] {
    // Paired with the hues by position alone, so a change in the order of SpeakerPalette::hues
    // needs the same change here.
    const char* const words[] = {"Purple", "Pink", "Brown", "Orange", "Yellow", "Green", "Teal", "Blue"};
    std::array<std::pair<QRgb, QString>, 8> result;
    for (size_t i = 0; i < result.size(); i++)
      result[i] = {SpeakerPalette::hues[i].identity, QLatin1String(words[i])};
    return result;
  }();
  return names;
}
