/*
 * Checks the knob's keys through the values it tells, and the glow painter through single pixels
 * of its picture.
 */
#include <gtest/gtest.h>

#include "testing/view_driver.h"
#include "ui_kit/views/values/knob_glow_painter.h"

// 0.554 counts as 0.55, so Right gives 0.56 and Down 0.55. Up at the end is still told, as 1. The
// handler sets the value, or the steps wouldn't build on each other.
TEST(ControlKnob, KeysStepItAndTakeItToItsEnds) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    ControlKnob {
      id: knob
      property string told
      value: 0.554; focus: true
      onChanged: value => { told += value + " "; knob.value = value }
    })");
  for (const Qt::Key key : {Qt::Key_Right, Qt::Key_Down, Qt::Key_End, Qt::Key_Up, Qt::Key_Home})
    view.key(key);
  EXPECT_EQ(view.root()->property("told"), "0.56 0.55 1 1 0 ");
}

TEST(KnobGlowPainter, LightsTheRingClockwiseFromTheBottom) {
  KnobGlowPainter glow;
  glow.setSize({72, 72});
  glow.setProperty("glowColor", QColor(Qt::blue));
  glow.setProperty("trackColor", QColor(Qt::red));
  // On the ring, at the left and at the right.
  const auto lit = [&](double value) {
    glow.setProperty("value", value);
    const QImage image = glow.picture(1);
    const auto isBlue = [&](int dx) {
      const QRgb pixel = image.pixel(image.rect().center() + QPoint(dx, 0));
      return qBlue(pixel) > qRed(pixel);
    };
    // The centre of a 72 pixel wide rectangle rounds down to 35, so -28 and 29 give the columns 7
    // and 64, equally far from the edges.
    return std::pair(isBlue(-28), isBlue(29));
  };
  EXPECT_EQ(lit(0), std::pair(false, false));
  EXPECT_EQ(lit(0.5), std::pair(true, false));
  EXPECT_EQ(lit(1), std::pair(true, true));
}
