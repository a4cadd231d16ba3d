#include "ui_kit/views/values/knob_glow_painter.h"

#include <array>
#include <cmath>
#include <numbers>

namespace {

constexpr int turns = 512;  // Places along the ring at which its strength is known.
constexpr int rings = 640;  // Distances from the centre, an eighth of a pixel apart.

/// A stroke along a circle, blurred. Its strength is one factor across the stroke times one along it, so no
/// picture has to be blurred.
struct Stroke {
  double radius, width, blur;
  QColor color;
  double opacity;
  double turn;  // The part of the circle that is lit, from the bottom clockwise. Above 1: the whole ring.

  std::array<float, rings> across() const {
    std::array<float, rings> result;
    const auto below = [this](double distance) {
      return 0.5 * std::erfc(-distance / blur / std::numbers::sqrt2);
    };
    for (int i = 0; i < rings; i++)
      result[i] = float(below(i / 8.0 - radius + width / 2) - below(i / 8.0 - radius - width / 2));
    return result;
  }

  std::array<float, turns> along() const {
    std::array<float, turns> result;
    result.fill(1);
    if (turn > 1) return result;
    std::array<float, turns> sharp;
    const double fade = std::min({turn, 1 - turn, 2.0 / 9}), solid = turn - fade;
    for (int i = 0; i < turns; i++) {
      const double at = (i + 0.5) / turns, middle = solid + 0.38 * fade;
      sharp[i] = float(at <= solid   ? 1
                       : at > turn   ? 0
                       : at < middle ? 1 - 0.5 * (at - solid) / (middle - solid)
                                     : 0.5 * (turn - at) / (turn - middle));
    }
    const double sigma = blur / (2 * std::numbers::pi * radius) * turns;
    const int reach = int(std::ceil(3 * sigma));
    std::vector<float> kernel(2 * reach + 1);
    float sum = 0;
    for (int k = -reach; k <= reach; k++)
      sum += kernel[k + reach] = float(std::exp(-k * k / (2 * sigma * sigma)));
    for (int i = 0; i < turns; i++) {
      float value = 0;
      for (int k = -reach; k <= reach; k++) value += kernel[k + reach] * sharp[(i + k + turns) % turns];
      result[i] = value / sum;
    }
    return result;
  }
};

void lay(QImage& image, QPointF centre, double scale, const Stroke& stroke) {
  const auto across = stroke.across();
  const auto along = stroke.along();
  const float red = float(stroke.color.redF()), green = float(stroke.color.greenF()),
              blue = float(stroke.color.blueF()), opacity = float(stroke.opacity * stroke.color.alphaF());
  for (int y = 0; y < image.height(); y++) {
    auto* line = reinterpret_cast<QRgb*>(image.scanLine(y));
    for (int x = 0; x < image.width(); x++) {
      const double dx = (x + 0.5) / scale - centre.x(), dy = (y + 0.5) / scale - centre.y();
      const int ring = int(std::hypot(dx, dy) * 8);
      if (ring >= rings || across[ring] < 0.002f) continue;
      // 0 at the bottom, growing clockwise.
      const double turn = std::atan2(-dx, dy) / (2 * std::numbers::pi);
      const float alpha =
          across[ring] * along[std::min(turns - 1, int((turn < 0 ? turn + 1 : turn) * turns))] * opacity;
      const float keep = 1 - alpha;
      const auto mix = [&](int under, float over) {
        return int(float(under) * keep + over * alpha * 255 + 0.5f);
      };
      const QRgb under = line[x];
      line[x] = qRgba(mix(qRed(under), red), mix(qGreen(under), green), mix(qBlue(under), blue),
                      mix(qAlpha(under), 1));
    }
  }
}

}  // namespace

QImage KnobGlowPainter::picture(double scale) const {
  const QRectF bounds = pictureBounds();
  QImage image((bounds.size() * scale).toSize(), QImage::Format_ARGB32_Premultiplied);
  image.fill(Qt::transparent);
  const double side = std::min(width(), height()), unit = side / 96, value = std::clamp(value_, 0.0, 1.0);
  const QPointF centre = boundingRect().center() - bounds.topLeft();
  const auto light = [&](double radius, double width, double blur, const QColor& color, double opacity) {
    if (value > 0) lay(image, centre, scale, {radius, width, blur, color, opacity, value});
  };
  if (layer_ == KnobGlowLayers::Spill) {
    light(radius_ + unit, side / 16, unit, glowColor_, 0.3);
    return image;
  }
  const double ring = radius_ + 3.5 * unit;
  lay(image, centre, scale, {ring, 7 * unit, side / 60, trackColor_, 1, 2});
  light(ring + unit, side / 6, 9 * unit, glowColor_, 0.24);
  light(ring, 6.5 * unit, unit, glowColor_, 0.85);
  light(ring, 3 * unit, unit, Qt::white, 0.28);
  return image;
}
