#pragma once

#include <QColor>
#include <QImage>
#include <vector>

/// Draws the radar: the orbit, a beam towards one speaker, the listener, and a light on the orbit for each
/// speaker. The soft edges are computed, not blurred, so that lights can change with every frame.
class SpatialRadarPainter {
 public:
  struct Light {
    double degrees = 0;  ///< Where on the orbit, 0 straight ahead.
    QColor color;
    double reach = 0;  ///< Degrees to each side at which it has faded.
    double opacity = 1;
  };
  struct Ground {
    double scale = 1;  ///< Pixels of the picture in one of the radar's.
    bool isDark = true;
    QColor track;
    /// The beam.
    double degrees = 0;
    QColor color;
    double opacity = 0;

    bool operator==(const Ground&) const = default;
  };

  QImage paint(const Ground& ground, const std::vector<Light>& lights);

 private:
  /// A pixel near the orbit, and how much of a light's glow and core it takes.
  struct OrbitPixel {
    float degrees, glow, core;
    int place;
  };
  void measure(double scale);
  void paintGround(const Ground& ground);

  Ground ground_;
  QImage groundPicture_;
  std::vector<OrbitPixel> orbit_;  ///< From left to right.
};
