#include "ui_kit/tokens/speaker_palette.h"

#include <QHash>

#include "ui_kit/tokens/app_colors_ext.h"
#include "ui_kit/tokens/brand_theme_palette.h"

// clang-format off
const std::array<SpeakerHue, 8> SpeakerPalette::hues = {{
    {0xFFB571D6, {0xFFA34DCC, 0xFF4A3057, 0xFFB571D6}, {0xFFB571D6, 0xFFDAB8EB, 0xFF622E7A}},
    {0xFFDD72BE, {0xFFD44FAE, 0xFF552046, 0xFFDD72BE}, {0xFFDD72BE, 0xFFEEB9DF, 0xFF7F2F68}},
    {0xFFBE8B7B, {0xFFCA7054, 0xFF4A3028, 0xFFB5705A}, {0xFFB5705A, 0xFFE9CABB, 0xFF5E3A2E}},
    {0xFFE59533, {0xFFFC8732, 0xFF5B3F1E, 0xFFE59533}, {0xFFE59533, 0xFFF2CA99, 0xFF864A00}},
    {0xFFF6E26E, {0xFFF0CE0E, 0xFF4A431C, 0xFFF6E26E}, {0xFFF7D047, 0xFFF9EB9F, 0xFFF0CE0E}},
    {0xFF59B982, {0xFF30A763, 0xFF134328, 0xFF59B982}, {0xFF59B982, 0xFFACDCC1, 0xFF1D643B}},
    {0xFF54ADA4, {0xFF29988D, 0xFF143B37, 0xFF54ADA4}, {0xFF54ADA4, 0xFFA9D6D1, 0xFF195B55}},
    {0xFF3BA4D7, {0xFF0A8DCD, 0xFF0A3951, 0xFF3BA4D7}, {0xFF3BA4D7, 0xFF9DD1EB, 0xFF06557B}},
}};
// clang-format on

namespace {

constexpr int yellowHue = 4;

const QHash<QRgb, int>& hueOfKnownColors() {
  static const QHash<QRgb, int> indices = [] {
    QHash<QRgb, int> result;
    for (int i = 0; i < int(SpeakerPalette::hues.size()); i++) {
      const SpeakerHue& hue = SpeakerPalette::hues[i];
      for (const QRgb color : {hue.identity, hue.dark.stroke, hue.dark.fill, hue.dark.text, hue.light.stroke,
                               hue.light.fill, hue.light.text})
        result.insert(color, i);
    }
    return result;
  }();
  return indices;
}

}  // namespace

int SpeakerPalette::indexForColor(const QColor& color) {
  if (const auto known = hueOfKnownColors().constFind(color.rgba()); known != hueOfKnownColors().cend())
    return *known;
  int best = 0, bestDistance = 1 << 30;
  for (int i = 0; i < int(hues.size()); i++) {
    const int red = color.red() - qRed(hues[i].identity), green = color.green() - qGreen(hues[i].identity),
              blue = color.blue() - qBlue(hues[i].identity);
    const int distance = red * red + green * green + blue * blue;
    if (distance >= bestDistance) continue;
    best = i;
    bestDistance = distance;
  }
  return best;
}

QColor SpeakerPalette::canonicalIdentityColor(const QColor& color) {
  return QColor::fromRgba(hueForIdentityColor(color).identity);
}

QColor SpeakerPalette::avatarTextForIdentityColor(bool dark, const QColor& color) {
  const int index = indexForColor(color);
  if (dark) return QColor::fromRgba(hues[index].dark.fill);
  return QColor::fromRgba(index == yellowHue ? 0xFF6F5F00 : hues[index].light.text);
}

QColor SpeakerPalette::nameOn(const QColor& background, const QColor& color) {
  QColor name = color;
  for (int step = 1; background.lightness() > 127 && contrast(name, background) < 4.5; step++)
    name = shade(color, step / 100.0);
  return name;
}
