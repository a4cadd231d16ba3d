/*
 * Checks the static functions of OrvoIcon without a window: the scaling of lines on short SVG
 * texts, the weight of the whole set at two sizes, and the lookup by name or path.
 */
#include "ui_kit/views/icons/orvo_icon.h"

#include <gtest/gtest.h>

TEST(OrvoIcon, ScalesTheLinesOfADrawing) {
  // With a scale of 1.5 a written width of 2 becomes 3, and a stroked shape without a width gets
  // 1.5. Shapes without a stroke stay as they are.
  const std::pair<const char*, const char*> cases[] = {
      {"<g stroke-width=\"2\"></g>", "<g stroke-width=\"3\"></g>"},
      {"<path stroke=\"#000\" d=\"M0 0\"/>", "<path stroke=\"#000\" d=\"M0 0\" stroke-width=\"1.5\"/>"},
      {"<circle stroke=\"#000\" r=\"1\"></circle>",
       "<circle stroke=\"#000\" r=\"1\" stroke-width=\"1.5\"></circle>"},
      {"<path stroke=\"none\" d=\"M0 0\"/>", "<path stroke=\"none\" d=\"M0 0\"/>"},
      {"<path d=\"M0 0\"/>", "<path d=\"M0 0\"/>"}};
  for (const auto& [drawing, scaled] : cases) EXPECT_EQ(OrvoIcon::withScaledStrokes(drawing, 1.5), scaled);
}

TEST(OrvoIcon, EveryDrawingHasTheSameWeightSmallAsLarge) {
  // The mean coverage from 0 to 1. Dividing by the area makes 16 and 56 pixels comparable.
  const auto ink = [](const QString& name, int side) {
    const QImage image = OrvoIcon::picture(name, 1, side);
    double sum = 0;
    for (int y = 0; y < image.height(); y++)
      for (int x = 0; x < image.width(); x++) sum += qAlpha(image.pixel(x, y)) / 255.;
    return sum / (side * side);
  };
  // Without this the loop would pass on an empty list.
  ASSERT_GE(OrvoIcon::names().size(), 110);
  for (const QString& name : OrvoIcon::names())
    EXPECT_NEAR(ink(name, 16) / ink(name, 56), 1, 0.1) << name.toStdString();
}

TEST(OrvoIcon, IsFoundByNameAndByTheAssetsPath) {
  const QImage byName = OrvoIcon::picture("audio_wave", 1, 24);
  EXPECT_FALSE(byName.isNull());
  EXPECT_EQ(OrvoIcon::picture("assets/icons/icon_audio_wave.svg", 1, 24), byName);
  EXPECT_EQ(OrvoIcon::picture("assets/icons/audio_wave.svg", 1, 24), byName);
  EXPECT_TRUE(OrvoIcon::picture("no_such_icon", 1, 24).isNull());
}
