/*
 * Draws each glyph at progress 0, 0.4 and 1 and compares the alpha of every pixel: the ends must
 * agree but for small differences, and the middle must differ clearly.
 */
#include "app/views/editor/tools/icons/tab_glyph.h"

#include <gtest/gtest.h>

TEST(TabGlyph, MovesOnceAndEndsWhereItBegan) {
  for (const auto glyph : {TabGlyphs::Sparkle, TabGlyphs::Sliders, TabGlyphs::Aperture,
                           TabGlyphs::SpeakerWaves, TabGlyphs::Headphones}) {
    const auto at = [&](double progress) { return TabGlyphArea::draw(glyph, progress, Qt::white, 96); };
    int changed = 0;
    const QImage begin = at(0), middle = at(0.4), end = at(1);
    for (int y = 0; y < 96; ++y) {
      for (int x = 0; x < 96; ++x) {
        EXPECT_NEAR(qAlpha(begin.pixel(x, y)), qAlpha(end.pixel(x, y)), 8);
        // Counts only a jump of more than half the alpha range, so a faint change at a soft edge
        // isn't taken for movement.
        changed += std::abs(qAlpha(begin.pixel(x, y)) - qAlpha(middle.pixel(x, y))) > 128;
      }
    }
    EXPECT_GT(changed, 20) << glyph;
  }
}
