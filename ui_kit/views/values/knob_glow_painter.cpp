/*
 * Computes the light around a knob pixel by pixel instead of blurring a picture.
 * KnobGlowPainter::picture chooses strokes for its layer in units of the item's size. Each stroke
 * then becomes two tables, one over the distance from the centre and one over the angle, and drawn
 * multiplies their entries and blends the strokes in list order. Distances are in item pixels; the
 * scale only decides how densely they are sampled.
 */
#include "ui_kit/views/values/knob_glow_painter.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

namespace {

constexpr int turns = 512;  // Places along the ring at which its strength is known.
// The table ends 80 pixels from the centre, and drawn leaves what lies beyond transparent.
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
    // The stroke is the difference of two blurred edges, one at radius - width / 2 and one at
    // radius + width / 2. Each edge is a Gaussian step with blur as its standard deviation.
    for (int i = 0; i < rings; i++)
      result[i] = float(below(i / 8.0 - radius + width / 2) - below(i / 8.0 - radius - width / 2));
    return result;
  }

  std::array<float, turns> along() const {
    std::array<float, turns> result;
    result.fill(1);
    if (turn > 1) return result;
    std::array<float, turns> sharp;
    // The lit part ends in a fade that can't be longer than the lit or the unlit part. For a turn
    // of 0.5 the fade is 2/9 and solid 0.278; for 0.1 all of it fades; for 1 the fade is 0 and the
    // ring is evenly lit, without reaching the divisions below.
    const double fade = std::min({turn, 1 - turn, 2.0 / 9}), solid = turn - fade;
    for (int i = 0; i < turns; i++) {
      const double at = (i + 0.5) / turns, middle = solid + 0.38 * fade;
      // Two straight pieces: from 1 to 0.5 over the first 38% of the fade, then more gently to 0.
      sharp[i] = float(at <= solid   ? 1
                       : at > turn   ? 0
                       : at < middle ? 1 - 0.5 * (at - solid) / (middle - solid)
                                     : 0.5 * (turn - at) / (turn - middle));
    }
    // Converts the blur from pixels to places along the ring. A blur of 1 at radius 29.42 gives
    // about 2.77 places, hence a reach of 9 and a kernel of 19 weights.
    const double sigma = blur / (2 * std::numbers::pi * radius) * turns;
    const int reach = int(std::ceil(3 * sigma));
    std::vector<float> kernel(2 * reach + 1);
    float sum = 0;
    for (int k = -reach; k <= reach; k++)
      sum += kernel[k + reach] = float(std::exp(-k * k / (2 * sigma * sigma)));
    for (int i = 0; i < turns; i++) {
      float value = 0;
      // The index wraps around, so the blur also softens the start at the bottom. Adding turns
      // keeps it from going negative as long as reach is at most turns.
      for (int k = -reach; k <= reach; k++) value += kernel[k + reach] * sharp[(i + k + turns) % turns];
      result[i] = value / sum;
    }
    return result;
  }
};

/// Lays the strokes over each other, the first one lowest.
QImage drawn(QSize size, QPointF centre, double scale, const std::vector<Stroke>& strokes) {
  // Both tables are built once for each stroke, which leaves two lookups and a product for a
  // pixel.
  struct Light {
    std::array<float, rings> across;
    std::array<float, turns> along;
    float red, green, blue, opacity;
  };
  std::vector<Light> lights;
  for (const Stroke& stroke : strokes)
    lights.push_back({stroke.across(), stroke.along(), float(stroke.color.redF()),
                      float(stroke.color.greenF()), float(stroke.color.blueF()),
                      float(stroke.opacity * stroke.color.alphaF())});
  QImage image(size, QImage::Format_ARGB32_Premultiplied);
  image.fill(Qt::transparent);
  for (int y = 0; y < size.height(); y++) {
    auto* line = reinterpret_cast<QRgb*>(image.scanLine(y));
    for (int x = 0; x < size.width(); x++) {
      const float dx = float((x + 0.5) / scale - centre.x()), dy = float((y + 0.5) / scale - centre.y());
      const int ring = int(std::sqrt(dx * dx + dy * dy) * 8);
      // The bounds test must come first, as it guards the lookup in across. An empty list of
      // strokes also ends here and gives a transparent picture.
      if (ring >= rings ||
          std::ranges::none_of(lights, [&](auto& light) { return light.across[ring] > 0.002f; }))
        continue;
      // 0 at the bottom, growing clockwise.
      const float turn = std::atan2(-dx, dy) / float(2 * std::numbers::pi);
      // Straight left of the centre gives 0.25. A tiny negative turn can round to 1 when 1 is
      // added, which would be place 512; the minimum keeps it at 511.
      const int place = std::min(turns - 1, int((turn < 0 ? turn + 1 : turn) * turns));
      float red = 0, green = 0, blue = 0, alpha = 0;
      for (const Light& light : lights) {
        // Colours are summed already multiplied by their alpha, as the image format demands.
        const float over = light.across[ring] * light.along[place] * light.opacity, keep = 1 - over;
        red = red * keep + light.red * over;
        green = green * keep + light.green * over;
        blue = blue * keep + light.blue * over;
        alpha = alpha * keep + over;
      }
      const auto byte = [](float value) { return int(value * 255 + 0.5f); };
      line[x] = qRgba(byte(red), byte(green), byte(blue), byte(alpha));
    }
  }
  return image;
}

}  // namespace

QImage KnobGlowPainter::picture(double scale) const {
  const QRectF bounds = pictureBounds();
  const double side = std::min(width(), height()), unit = side / 96, value = std::clamp(value_, 0.0, 1.0);
  const double ring = radius_ + 3.5 * unit;
  std::vector<Stroke> strokes;
  // A turn of 2 asks for the whole ring, so the track doesn't depend on the value.
  if (layer_ == KnobGlowLayers::Behind) strokes.push_back({ring, 7 * unit, side / 60, trackColor_, 1, 2});
  if (value > 0 && layer_ == KnobGlowLayers::Behind) {
    strokes.push_back({ring + unit, side / 6, 9 * unit, glowColor_, 0.24, value});
    strokes.push_back({ring, 6.5 * unit, unit, glowColor_, 0.85, value});
    strokes.push_back({ring, 3 * unit, unit, Qt::white, 0.28, value});
  }
  if (value > 0 && layer_ == KnobGlowLayers::Spill)
    strokes.push_back({radius_ + unit, side / 16, unit, glowColor_, 0.3, value});
  // The picture starts left of and above the item, so the centre is moved by that margin. For a
  // side of 96 it goes from 48 to 74.67.
  return drawn(QSize(qCeil(bounds.width() * scale), qCeil(bounds.height() * scale)),
               boundingRect().center() - bounds.topLeft(), scale, strokes);
}
