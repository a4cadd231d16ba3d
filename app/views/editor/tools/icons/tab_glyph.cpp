/*
 * Draws five line icons, each animated by a single number. `draw` makes a transparent square
 * image, scales the painter so that shapes can be given on a grid of 24 by 24 units, sets one
 * round pen and hands over to the function of the chosen glyph. Those functions derive their
 * movement from sine waves or a full turn that are back at their start when progress reaches 1, so
 * both ends show the same picture. The item passes its properties to `draw` whenever it needs a
 * picture, and repaints when one of them changes.
 */
#include "app/views/editor/tools/icons/tab_glyph.h"

#include <QPainter>
#include <QPainterPath>
#include <QTransform>
#include <array>
#include <cmath>
#include <numbers>

namespace {

constexpr double kPi = std::numbers::pi;

/// Rises from 0 to 1 at half time and falls back.
double swell(double progress) { return std::clamp(std::sin(kPi * progress), 0.0, 1.0); }

/// The line grows with the path.
void drawAbout(QPainter& painter, QPointF centre, double scale, double radians, const QPainterPath& path) {
  painter.save();
  // The painter applies these to the path from the last to the first: `centre` is moved to the
  // origin, the path is scaled and turned there, and then moved back. In another order the shape
  // would wander off instead of growing in its place.
  painter.translate(centre);
  painter.rotate(radians * 180 / kPi);
  painter.scale(scale, scale);
  painter.translate(-centre);
  painter.drawPath(path);
  painter.restore();
}

// ---- The assistant

struct StarPoint {
  double x, y;
  bool endsFlank = false;  ///< A straight line leads to it; all others lie on a rounded corner.
};
// The points follow the outline in order, and `star` joins each with the one before. A tip has
// five points and the corner between two tips three, which makes 4 * 5 + 4 * 3 = 32; eight of them
// end a flank.
constexpr std::array kStar = std::to_array<StarPoint>(
    {{10.5541, 14.453, true}, {10.188, 13.812},   {9.5469, 13.4459},  {5.2471, 12.3371, true},
     {5.0632, 12.2112},       {4.9923, 12},       {5.0632, 11.7887},  {5.2471, 11.6629},
     {9.5469, 10.5534, true}, {10.1878, 10.1875}, {10.5541, 9.5469},  {11.6629, 5.2471, true},
     {11.7885, 5.0623},       {12.0003, 4.9911},  {12.2121, 5.0623},  {12.3378, 5.2471},
     {13.4459, 9.5469, true}, {13.812, 10.188},   {14.453, 10.5541},  {18.7529, 11.6622, true},
     {18.9385, 11.7877},      {19.0101, 12},      {18.9385, 12.2123}, {18.7529, 12.3378},
     {14.453, 13.4459, true}, {13.812, 13.812},   {13.4459, 14.453},  {12.3371, 18.7529, true},
     {12.2114, 18.9376},      {11.9996, 19.0089}, {11.7878, 18.9376}, {11.6622, 18.7529}});

QPainterPath star() {
  // Indices wrap round, so the point after the last is point 0. Callers add `kStar.size() - 1` to
  // get the point before, as subtracting 1 from an unsigned 0 would not give it.
  const auto point = [](size_t i) { return QPointF(kStar[i % kStar.size()].x, kStar[i % kStar.size()].y); };
  const auto isFlank = [](size_t to) { return kStar[to % kStar.size()].endsFlank; };
  // A flank goes on straight into its corner; within the corner the curve runs along its neighbours.
  const auto direction = [&](size_t i) {
    // Point 1 for example lies within a corner, so its direction is that from point 0 to point 2:
    // about (-1.007, -1.007), or (-0.71, -0.71) at length 1.
    const QPointF along = isFlank(i)       ? point(i) - point(i + kStar.size() - 1)
                          : isFlank(i + 1) ? point(i + 1) - point(i)
                                           : point(i + 1) - point(i + kStar.size() - 1);
    return along / std::hypot(along.x(), along.y());
  };
  QPainterPath path(point(0));
  // Goes up to 32, which is point 0 again. That one ends a flank, so the last round draws the
  // straight line from point 31 back to the start.
  for (size_t i = 1; i <= kStar.size(); ++i) {
    if (isFlank(i)) {
      path.lineTo(point(i));
      continue;
    }
    const QPointF chord = point(i) - point(i - 1);
    // With control points a third of the chord away, points in a row would be joined by a straight
    // line; the bend comes from the directions alone.
    const double reach = std::hypot(chord.x(), chord.y()) / 3;
    path.cubicTo(point(i - 1) + direction(i - 1) * reach, point(i) - direction(i) * reach, point(i));
  }
  path.closeSubpath();
  return path;
}

QPainterPath plus(QPointF centre, double half) {
  QPainterPath path(centre - QPointF(0, half));
  path.lineTo(centre + QPointF(0, half));
  path.moveTo(centre - QPointF(half, 0));
  path.lineTo(centre + QPointF(half, 0));
  return path;
}

void paintSparkle(QPainter& painter, double progress) {
  constexpr QPointF large(17.607, 7.0939), small(6.393, 16.2052);
  // At half time the large plus has 1.35 times its size and is turned by 0.5 radians; the small
  // one has 1.55 times its size and is turned by 0.8 the other way.
  const double e = swell(progress);
  painter.drawPath(star());
  drawAbout(painter, large, 1 + 0.35 * e, 0.5 * e, plus(large, 1.4021));
  drawAbout(painter, small, 1 + 0.55 * e, -0.8 * e, plus(small, 0.7007));
}

// ---- The mixer

void paintSliders(QPainter& painter, double progress) {
  // Three half waves under one swell, so the knobs go out, across to the other side and out again.
  // At half time the swing is -3.4, which puts the upper knob at 2.6 and the lower one at 21.4.
  const double swing = 3.4 * swell(progress) * std::sin(3 * kPi * progress);
  painter.drawLine(QPointF(9, 7), QPointF(20, 7));
  painter.drawLine(QPointF(4, 17), QPointF(15, 17));
  painter.drawEllipse(QPointF(6 + swing, 7), 3, 3);
  painter.drawEllipse(QPointF(18 - swing, 17), 3, 3);
}

// ---- The macros

void paintAperture(QPainter& painter, double progress) {
  constexpr QPointF centre(12, 13), hand(-3.53906, 3.54);
  constexpr QPointF dots[] = {{18.451, 6.548},  {5.549, 19.452}, {21.125, 13}, {2.875, 13},
                              {18.451, 19.452}, {5.549, 6.548},  {12, 3.875}};
  painter.drawEllipse(centre, 5, 5);
  // The hand is a vector from the centre, so it is turned about the origin before the centre is
  // added.
  painter.drawLine(centre, centre + QTransform().rotateRadians(2 * kPi * progress).map(hand));
  // The brush has to take the colour before the pen is dropped, because it is read from the pen.
  painter.setBrush(painter.pen().color());
  painter.setPen(Qt::NoPen);
  for (int i = 0; i < int(std::size(dots)); ++i) {
    // The index shifts the wave, so the dots don't grow in step. The bracket stays between 0.2 and
    // 1; a dot is therefore never smaller than its 0.85 at rest and at most 0.85 * 1.6 = 1.36.
    const double breath = 0.6 * swell(progress) * (0.6 + 0.4 * std::sin(i + 3 * kPi * progress));
    painter.drawEllipse(dots[i], 0.85 * (1 + breath), 0.85 * (1 + breath));
  }
}

// ---- The repair effects

void paintSpeakerWaves(QPainter& painter, double progress) {
  constexpr QPointF centre(11.5, 12);
  QPainterPath speaker(QPointF(9.49805, 14.0001));
  speaker.lineTo(11.998, 16.0001);
  speaker.lineTo(11.998, 7.9751);
  speaker.lineTo(9.49805, 10.0001);
  speaker.lineTo(7.99805, 10.0001);
  speaker.cubicTo(7.44605, 10.0001, 6.99805, 10.4481, 6.99805, 11.0001);
  speaker.lineTo(6.99805, 13.0001);
  speaker.cubicTo(6.99805, 13.5521, 7.44605, 14.0001, 7.99805, 14.0001);
  speaker.closeSubpath();
  painter.drawPath(speaker);
  QPainterPath ring(QPointF(14.9712, 3.5342));
  ring.cubicTo(11.4182, 2.2872, 7.24925, 3.3062, 4.74825, 6.6622);
  ring.cubicTo(2.41725, 9.7912, 2.41725, 14.2102, 4.74825, 17.3392);
  ring.cubicTo(7.24825, 20.6942, 11.4173, 21.7132, 14.9703, 20.4662);
  painter.drawPath(ring);
  QPainterPath inner(QPointF(14.9727, 8));
  inner.cubicTo(16.1967, 8.911, 16.9997, 10.357, 16.9997, 12);
  inner.cubicTo(16.9997, 13.643, 16.1957, 15.089, 14.9727, 16);
  drawAbout(painter, centre, 1 + 0.14 * swell(progress), 0, inner);
  QPainterPath outer(QPointF(18.3633, 18.3642));
  outer.cubicTo(21.8783, 14.8492, 21.8783, 9.15123, 18.3633, 5.63623);
  // The outer wave sets off at 0.18 and has the remaining 0.82 for its own half wave. It is
  // largest at 0.59, where `later` is 0.5, and so trails the inner one.
  const double later = std::clamp((progress - 0.18) / 0.82, 0.0, 1.0);
  drawAbout(painter, centre, 1 + 0.14 * std::sin(kPi * later), 0, outer);
}

// ---- The places of the speakers

void paintHeadphones(QPainter& painter, double progress) {
  QPainterPath band(QPointF(12, 3));
  band.cubicTo(7.048, 3, 2.996, 7.052, 2.996, 12.004);
  band.lineTo(2.996, 14.315);
  QPainterPath cup(QPointF(6.453, 21));
  cup.lineTo(4.996, 21);
  cup.cubicTo(3.891, 21, 2.996, 20.105, 2.996, 19);
  cup.lineTo(2.996, 14.314);
  cup.lineTo(6.453, 14.314);
  cup.cubicTo(7.005, 14.314, 7.453, 14.762, 7.453, 15.314);
  cup.lineTo(7.453, 20);
  cup.cubicTo(7.453, 20.552, 7.006, 21, 6.453, 21);
  cup.closeSubpath();
  const double sway = 0.14 * swell(progress) * std::sin(2 * kPi * progress);
  for (const double side : {1.0, -1.0}) {
    // The second round mirrors the left half at x = 12: x becomes 24 - x, so 2.996 lands at
    // 21.004.
    const QTransform mirrored(side, 0, 0, 1, side < 0 ? 24 : 0, 0);
    painter.drawPath(mirrored.map(band));
    // One cup grows while the other shrinks, and at half time they change roles.
    drawAbout(painter, mirrored.map(QPointF(5.225, 17.657)), 1 + side * sway, 0, mirrored.map(cup));
  }
}

}  // namespace

TabGlyphArea::TabGlyphArea(QQuickItem* parent) : PictureItem(parent) {
  setImplicitSize(16, 16);
  connect(this, &TabGlyphArea::changed, this, [this] { repaint(); });
}

QImage TabGlyphArea::draw(TabGlyphs::Value glyph, double progress, const QColor& color, int side) {
  QImage image(side, side, QImage::Format_ARGB32_Premultiplied);
  image.fill(Qt::transparent);
  QPainter painter(&image);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.scale(side / 24.0, side / 24.0);
  painter.setPen(QPen(color, 1.5, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
  // The glyph is the index, so the functions must stand in the order of `TabGlyphs::Value`, and a
  // new value needs its function at the same place.
  constexpr void (*painters[])(QPainter&, double) = {paintSparkle, paintSliders, paintAperture,
                                                     paintSpeakerWaves, paintHeadphones};
  painters[glyph](painter, progress);
  return image;
}

QImage TabGlyphArea::picture(double scale) const {
  // The shorter side counts, in device pixels: 16 by 16 at a scale of 2 gives an image of 32.
  return draw(glyph_, progress_, color_, int(std::lround(std::min(width(), height()) * scale)));
}
