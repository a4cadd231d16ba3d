/*
 * Computes the orb pixel by pixel from a phase and three numbers hashed out of its seed, and
 * decides when it may move. Every change that matters for movement goes through one restart, which
 * leaves the orb still, waiting for the window to draw, or ticking. A tick advances the phase by
 * the time that passed and repaints; a tick out of sight goes back to waiting. Separately, a table
 * shared by the whole process counts generations per key.
 */
#include "ui_kit/views/status/preview_orb.h"

#include <QHash>
#include <QQuickWindow>
#include <cmath>
#include <numbers>

#include "ui_kit/theme/motion.h"

namespace {

QHash<QString, int>& generations() {
  static QHash<QString, int> counts;
  return counts;
}

// The salt gives one text several independent-looking numbers. The arithmetic wraps at 32 bits,
// and the low 16 bits divided by 65535 give 0 to 1, both included.
double hash(const QString& text, quint32 salt) {
  quint32 h = salt ^ 0x811C9DC5u;
  for (const QChar unit : text) h = (h ^ unit.unicode()) * 16777619u;
  h = (h ^ (h >> 13)) * 0x5BD1E995u;
  h ^= h >> 15;
  return (h & 0xFFFF) / 65535.0;
}

}  // namespace

// An unknown key counts as 0 and is not inserted; its first bump returns 1.
int PreviewOrbGenerations::of(const QString& key) { return generations().value(key); }
int PreviewOrbGenerations::bump(const QString& key) { return ++generations()[key]; }

PreviewOrb::PreviewOrb(QQuickItem* parent) : PictureItem(parent) {
  setImplicitSize(24, 24);
  connect(&Motion::instance(), &Motion::changed, this, &PreviewOrb::restart);
}

PreviewOrb::Shape PreviewOrb::shapeOf(const QString& seed) {
  return {hash(seed, 1), hash(seed, 2), hash(seed, 3)};
}

void PreviewOrb::setSeed(const QString& seed) {
  if (seed == seed_) return;
  seed_ = seed;
  shape_ = shapeOf(seed);
  repaint();
  Q_EMIT changed();
}

void PreviewOrb::setActive(bool active) {
  if (active == active_) return;
  active_ = active;
  restart();
  Q_EMIT changed();
}

// Ends both the ticker and the wait first, so that at most one of them is in effect however often
// this is called.
void PreviewOrb::restart() {
  ticker_.stop();
  disconnect(nextFrame_);
  if (!window() || !isVisible() || Motion::instance().reduced()) return;
  if (!isOnScreen()) {
    // Whatever brings it into sight makes the window draw.
    nextFrame_ = connect(window(), &QQuickWindow::afterAnimating, this, [this] {
      if (isOnScreen()) restart();
    });
    return;
  }
  sinceTick_.start();
  ticker_.start(active_ ? 33 : 125, this);
}

// Needs a window. Cuts the orb's rectangle down by the window and by each clipping ancestor; an
// orb merely covered by another item still counts as on screen.
bool PreviewOrb::isOnScreen() const {
  if (!window()->isExposed()) return false;
  QRectF seen = mapRectToScene(boundingRect()) & QRectF(QPointF(), QSizeF(window()->size()));
  for (QQuickItem* around = parentItem(); around && !seen.isEmpty(); around = around->parentItem())
    if (around->clip()) seen &= around->mapRectToScene(around->boundingRect());
  return !seen.isEmpty();
}

void PreviewOrb::timerEvent(QTimerEvent*) {
  if (!isOnScreen()) return restart();
  const double seconds = double(sinceTick_.restart()) / 1000;
  // Measured time keeps the speed even when ticks come late. A turn takes 1.5 s when active and 30
  // s at rest: 33 ms add 0.022, 125 ms about 0.004.
  phase_ = std::fmod(phase_ + seconds / (active_ ? 1.5 : 30), 1.0);
  repaint();
}

void PreviewOrb::itemChange(ItemChange change, const ItemChangeData& value) {
  PictureItem::itemChange(change, value);
  if (change == ItemVisibleHasChanged || change == ItemSceneChange) restart();
}

QImage PreviewOrb::draw(int side, double phase, const Shape& shape) {
  QImage image(side, side, QImage::Format_ARGB32_Premultiplied);
  // The turn enters only through sines and cosines, in whole multiples, so phases 0 and 1 give the
  // same picture. The edge is one pixel's size where the orb's radius is 1: 1/12 for 24 pixels.
  const float turn = float(phase * 2 * std::numbers::pi), edge = 2.f / float(side);
  const QColor first = QColor::fromHsvF(float(shape[0]) * 0.999f, 0.62f, 1.f),
               second =
                   QColor::fromHsvF(float(std::fmod(shape[0] + 0.16 + 0.3 * shape[1], 1.0)), 0.75f, 0.92f),
               depth = QColor::fromHsvF(float(std::fmod(shape[0] + 0.55, 1.0)), 0.8f, 0.45f);
  const float waves = 1.6f + 1.8f * float(shape[2]), tilt = float(shape[1]) * 6.28f;
  for (int y = 0; y < side; y++) {
    auto* line = reinterpret_cast<QRgb*>(image.scanLine(y));
    for (int x = 0; x < side; x++) {
      const float u = (float(x) + 0.5f) * edge - 1, v = (float(y) + 0.5f) * edge - 1,
                  distance = std::hypot(u, v);
      // Smooths the rim over one pixel: a pixel centre at distance 1 is half covered.
      const float cover = std::clamp((1 - distance) / edge + 0.5f, 0.f, 1.f);
      if (cover == 0) {
        line[x] = 0;
        continue;
      }
      // Two bands of colour that drift around each other below a lit surface.
      const float swirl = std::sin(waves * (u * std::cos(turn + tilt) + v * std::sin(turn + tilt)) + turn),
                  drift = std::sin(waves * (v - 0.6f * swirl) - turn + tilt);
      const float mix = 0.5f + 0.5f * drift, deep = 0.55f * std::pow(distance, 3.f) * (0.6f - 0.4f * swirl);
      const float shine = 0.55f * std::exp(-7 * ((u + 0.35f) * (u + 0.35f) + (v + 0.42f) * (v + 0.42f)));
      const auto channel = [&](float a, float b, float c) {
        const float body = (a + (b - a) * mix) * (1 - deep) + c * deep;
        // The image format wants colours premultiplied, hence the factor of cover here as well as
        // in the alpha.
        return int(std::clamp(body + (1 - body) * shine, 0.f, 1.f) * cover * 255 + 0.5f);
      };
      line[x] = qRgba(channel(float(first.redF()), float(second.redF()), float(depth.redF())),
                      channel(float(first.greenF()), float(second.greenF()), float(depth.greenF())),
                      channel(float(first.blueF()), float(second.blueF()), float(depth.blueF())),
                      int(cover * 255 + 0.5f));
    }
  }
  return image;
}
