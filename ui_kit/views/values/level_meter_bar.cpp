/*
 * Shows a level as a coloured bar on a rail, with a mark at the held peak. Rail, full gradient and
 * marks are painted into one texture, which is redrawn when the width, theme or pixel ratio
 * changes; a new level just picks other rectangles of it. setLevel feeds the PeakHold and starts a
 * timer while the peak is above the level. The timer lets the peak sink and asks for frames, and
 * updatePaintNode turns the current state into the three image nodes.
 */
#include "ui_kit/views/values/level_meter_bar.h"

#include <QPainter>
#include <QQuickWindow>
#include <QSGImageNode>
#include <memory>

#include "ui_kit/theme/theme.h"
#include "ui_kit/views/picture_item.h"

namespace {

constexpr int barHeight = 4, marks = 64;

/// The side of a cell that holds one mark, in whole pixels of the screen.
double cellOf(double scale) { return std::ceil(6 * scale) / scale; }

struct Stop {
  double at;
  QColor color;
};
const std::array<Stop, 3> stops = {Stop{0, QColor::fromRgba(0xFF30A763)},
                                   Stop{0.732, QColor::fromRgba(0xFFFC8732)},
                                   Stop{1, QColor::fromRgba(0xFFE54248)}};

/// Rail, full gradient bar and one mark for each shade, drawn once. Levels only move cut-outs of it.
struct MeterNode : QSGNode {
  explicit MeterNode(QQuickWindow* window) {
    for (auto** part : {&rail, &fill, &mark}) {
      *part = window->createImageNode();
      appendChildNode(*part);
    }
  }
  // The target is in item units but the source in texture pixels, so from and shown are scaled
  // here.
  void cut(QSGImageNode* node, QRectF shown, QPointF from) const {
    node->setRect(shown.translated(pixelNudge));
    node->setSourceRect(QRectF(from * scale, shown.size() * scale));
  }

  // Owned here, because image nodes don't own their texture by default.
  std::unique_ptr<QSGTexture> texture;
  double scale = 1;
  QSGImageNode *rail = nullptr, *fill = nullptr, *mark = nullptr;
};

QImage parts(double width, double scale, const QColor& rail) {
  const double cell = cellOf(scale);
  // Three rows: rail, gradient, marks. A narrow bar still needs room for 64 cells, which is 384
  // pixels at scale 1. Cells of whole screen pixels keep the cut-outs on pixel borders.
  const QSizeF size(std::max(width, marks * cell), 3 * cell);
  QImage image((size * scale).toSize(), QImage::Format_ARGB32_Premultiplied);
  image.fill(Qt::transparent);
  QPainter painter(&image);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(Qt::NoPen);
  painter.scale(scale, scale);
  painter.setBrush(rail);
  painter.drawRoundedRect(QRectF(0, 0, width, barHeight), 2, 2);
  QLinearGradient gradient(0, 0, width, 0);
  for (const Stop& stop : stops) gradient.setColorAt(stop.at, stop.color);
  painter.setBrush(gradient);
  painter.drawRoundedRect(QRectF(0, cell, width, barHeight), 2, 2);
  for (int i = 0; i < marks; i++) {
    painter.setBrush(LevelMeterBar::colorAt(double(i) / (marks - 1)));
    painter.drawRoundedRect(QRectF(i * cell, 2 * cell, barHeight, barHeight), 1, 1);
  }
  return image;
}

}  // namespace

LevelMeterBar::LevelMeterBar(QQuickItem* parent) : QQuickItem(parent) {
  setFlag(ItemHasContents);
  setImplicitHeight(barHeight);
  connect(&Theme::instance(), &Theme::changed, this, &LevelMeterBar::redrawRail);
}

QColor LevelMeterBar::colorAt(double fraction) {
  // Halfway to the middle stop, at 0.366, t is 0.5 and red becomes (48 + 252) / 2 = 150. The clamp
  // holds fractions outside 0 to 1 at the end colours.
  const Stop& from = fraction < stops[1].at ? stops[0] : stops[1];
  const Stop& to = fraction < stops[1].at ? stops[1] : stops[2];
  const double t = std::clamp((fraction - from.at) / (to.at - from.at), 0.0, 1.0);
  const auto mix = [t](int a, int b) { return qRound(a + (b - a) * t); };
  return {mix(from.color.red(), to.color.red()), mix(from.color.green(), to.color.green()),
          mix(from.color.blue(), to.color.blue())};
}

void LevelMeterBar::setLevel(double level) {
  // Compared as optionals, since NaN differs from itself: a repeated "no signal" ends at the
  // return below.
  const auto before = hold_.level();
  hold_.feed(std::isnan(level) ? std::nullopt : std::optional(level));
  if (hold_.level() == before) return;
  if (!hold_.isSinking()) {
    ticker_.stop();
  } else if (!ticker_.isActive()) {
    // Started just when the ticker was idle, so that resting time doesn't count as sinking.
    // Restarting a running ticker with each frame's level could keep its 33 ms from ever passing.
    sinceTick_.start();
    ticker_.start(33, this);
  }
  update();
  Q_EMIT levelChanged();
}

void LevelMeterBar::timerEvent(QTimerEvent*) {
  // Uses the time that really passed, so late ticks don't slow the peak down.
  hold_.advance(double(sinceTick_.restart()) / 1000);
  if (!hold_.isSinking()) ticker_.stop();
  // Redraws once the mark is half a pixel from where it was drawn, or when it comes to rest. At a
  // width of 100 it sinks about 0.28 pixels per tick, so roughly every second tick draws.
  if (!ticker_.isActive() || std::abs(hold_.peak() - drawnPeak_) * width() >= 0.5) update();
}

QSGNode* LevelMeterBar::updatePaintNode(QSGNode* old, UpdatePaintNodeData*) {
  auto* node = static_cast<MeterNode*>(old);
  if (width() < 1) {
    delete node;
    railStale_ = true;
    return nullptr;
  }
  if (!node) {
    node = new MeterNode(window());
    // A fresh node has no texture yet, whatever the flag said before.
    railStale_ = true;
  }
  if (railStale_) {
    railStale_ = false;
    node->scale = window()->effectiveDevicePixelRatio();
    std::unique_ptr<QSGTexture> next(
        window()->createTextureFromImage(parts(width(), node->scale, Theme::instance().bg4())));
    // The nodes get the new texture before the move below destroys the old one; the other way
    // round they would point to freed memory.
    for (auto* part : {node->rail, node->fill, node->mark}) part->setTexture(next.get());
    node->texture = std::move(next);
    node->cut(node->rail, QRectF(0, 0, width(), barHeight), {0, 0});
  }
  drawnPeak_ = hold_.peak();
  const double cell = cellOf(node->scale);
  node->cut(node->fill, QRectF(0, 0, hold_.level().value_or(0) * width(), barHeight), {0, cell});
  // Keeps the mark inside the bar: at a peak of 1 and a width of 200 it starts at 196.
  const double left = std::clamp(drawnPeak_ * width(), 0.0, std::max(0.0, width() - barHeight));
  const QSizeF mark = drawnPeak_ > 0 ? QSizeF(barHeight, barHeight) : QSizeF();
  // A peak of 0.5 rounds to shade 32 of 0 to 63.
  node->cut(node->mark, QRectF({left, 0}, mark), {qRound(drawnPeak_ * (marks - 1)) * cell, 2 * cell});
  return node;
}

void LevelMeterBar::redrawRail() {
  railStale_ = true;
  update();
}

void LevelMeterBar::geometryChange(const QRectF& now, const QRectF& before) {
  QQuickItem::geometryChange(now, before);
  if (now.width() != before.width()) redrawRail();
}

void LevelMeterBar::itemChange(ItemChange change, const ItemChangeData& value) {
  QQuickItem::itemChange(change, value);
  if (change == ItemDevicePixelRatioHasChanged) redrawRail();
}
