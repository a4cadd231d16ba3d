/*
 * Computes the radar's picture pixel by pixel in two stages. The ground (track, beam and listener)
 * is kept as an image and drawn again only when a field of Ground differs; the lights go onto a
 * copy of it at each call. Pixels near the orbit are measured once per scale and sorted by angle,
 * so that a light visits just its own stretch. Both stages use the same picture size, which keeps
 * OrbitPixel::place valid as an index into the copy.
 */
#include "ui_kit/views/editor/panels/spatial/spatial_radar_painter.h"

#include <QPainter>
#include <QtMath>
#include <cmath>

#include "ui_kit/views/editor/panels/spatial/spatial_angle.h"

namespace {

using Layout = SpatialRadarLayout;

/// How much of a half plane's blurred edge lies over a point `inside` it.
double edge(double inside, double sigma) { return 0.5 * (1 + std::erf(inside / (sigma * M_SQRT2))); }
/// The same of a line that is `width` wide, at a distance from its middle.
double stroke(double distance, double width, double sigma) {
  return edge(distance + width / 2, sigma) - edge(distance - width / 2, sigma);
}

struct Polar {
  double radius, degrees;
};
Polar polarOf(int x, int y, double scale) {
  // Takes the middle of the pixel in the radar's own units. As `right` comes first in atan2, 0
  // degrees is straight up, 90 right and -90 left.
  const double right = (x + 0.5) / scale - Layout::centre, up = Layout::centre - (y + 0.5) / scale;
  return {std::hypot(right, up), qRadiansToDegrees(std::atan2(right, up))};
}

/// Lays a colour over a pixel with premultiplied alpha.
void lay(QRgb& pixel, const QColor& color, double alpha) {
  const int share = qRound(std::clamp(alpha, 0.0, 1.0) * 255);
  const QRgb over = qPremultiply(qRgba(color.red(), color.green(), color.blue(), share));
  // The pixel below keeps 255 - share parts of 255. White at share 128 over opaque white gives 128
  // + 127 = 255, so nothing darkens.
  const auto mix = [&](int above, int below) { return above + (below * (255 - share) + 127) / 255; };
  pixel = qRgba(mix(qRed(over), qRed(pixel)), mix(qGreen(over), qGreen(pixel)),
                mix(qBlue(over), qBlue(pixel)), mix(qAlpha(over), qAlpha(pixel)));
}

}  // namespace

void SpatialRadarPainter::measure(double scale) {
  orbit_.clear();
  const int width = qCeil(Layout::width * scale), height = qCeil(Layout::height * scale);
  for (int y = 0; y < height; y++) {
    for (int x = 0; x < width; x++) {
      const auto [radius, degrees] = polarOf(x, y, scale);
      const double distance = radius - Layout::orbit;
      if (std::abs(distance) > 15) continue;
      orbit_.push_back(
          {float(degrees), float(stroke(distance, 10, 3.5)), float(stroke(distance, 6, 1.8)), y * width + x});
    }
  }
  std::ranges::sort(orbit_, {}, &OrbitPixel::degrees);
}

void SpatialRadarPainter::paintGround(const Ground& ground) {
  // Has to compare with the old ground_ before that is replaced: a new colour or angle keeps the
  // measured pixels, a new scale doesn't.
  if (ground.scale != ground_.scale || orbit_.empty()) measure(ground.scale);
  ground_ = ground;
  groundPicture_ = QImage(qCeil(Layout::width * ground.scale), qCeil(Layout::height * ground.scale),
                          QImage::Format_ARGB32_Premultiplied);
  groundPicture_.fill(Qt::transparent);
  for (int y = 0; y < groundPicture_.height(); y++) {
    auto* line = reinterpret_cast<QRgb*>(groundPicture_.scanLine(y));
    for (int x = 0; x < groundPicture_.width(); x++) {
      const auto [radius, degrees] = polarOf(x, y, ground.scale);
      const double track = stroke(radius - Layout::orbit, 6, 1) *
                           edge(qDegreesToRadians(83 - std::abs(degrees)) * Layout::orbit, 1);
      if (track > 0.002) lay(line[x], ground.track, track * ground.track.alphaF());
      // Degrees times the radius give a distance along the arc, so the beam's sides are equally
      // soft near the listener and at the orbit.
      const double inBeam = qDegreesToRadians(9 - std::abs(degrees - ground.degrees)) * radius;
      const double beam = edge(inBeam, 4) * edge(Layout::orbit - radius, 4);
      // The beam grows stronger outwards: 0.4 of its opacity up to a fifth of the orbit's radius,
      // 0.7 at three fifths, all of it at the orbit.
      const double rise = std::clamp((radius / Layout::orbit - 0.2) / 0.8, 0.0, 1.0);
      if (beam > 0.002) lay(line[x], ground.color, beam * ground.opacity * (0.4 + 0.6 * rise));
    }
  }
  QPainter painter(&groundPicture_);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.scale(ground.scale, ground.scale);
  painter.setPen(Qt::NoPen);
  painter.setBrush(QColor::fromRgb(ground.isDark ? 0xFF272727 : 0xFFE2E2E5));
  painter.drawEllipse(QPointF(Layout::centre, Layout::centre), 14, 14);
  painter.setPen(ground.isDark ? QColor(255, 255, 255, 26) : QColor::fromRgb(0xFFC4C4CC));
  painter.setBrush(Qt::NoBrush);
  painter.drawEllipse(QPointF(Layout::centre, Layout::centre), 13.5, 13.5);
}

QImage SpatialRadarPainter::paint(const Ground& ground, const std::vector<Light>& lights) {
  if (groundPicture_.isNull() || ground != ground_) paintGround(ground);
  QImage picture = groundPicture_.copy();
  auto* pixels = reinterpret_cast<QRgb*>(picture.bits());
  for (const Light& light : lights) {
    const auto first =
        std::ranges::lower_bound(orbit_, light.degrees - light.reach, {}, &OrbitPixel::degrees);
    // Needs the order by degrees. With a reach of 0 no pixel passes, so the division below never
    // sees it.
    for (auto pixel = first; pixel != orbit_.end() && pixel->degrees < light.degrees + light.reach; ++pixel) {
      const double near = light.opacity * (1 - std::abs(pixel->degrees - light.degrees) / light.reach);
      const double glow = 0.28 * near * pixel->glow, core = 0.85 * near * pixel->core;
      // Joins the two without exceeding 1: 0.2 and 0.5 give 0.6.
      lay(pixels[pixel->place], light.color, glow + core - glow * core);
    }
  }
  return picture;
}
