#include "ui_kit/views/icons/orvo_icon.h"

#include <gtest/gtest.h>

TEST(OrvoIcon, ScalesTheLinesOfADrawing) {
  const std::pair<const char*, const char*> cases[] = {
      {"<g stroke-width=\"2\"></g>", "<g stroke-width=\"3\"></g>"},
      {"<path stroke=\"#000\" d=\"M0 0\"/>", "<path stroke=\"#000\" d=\"M0 0\" stroke-width=\"1.5\"/>"},
      {"<circle stroke=\"#000\" r=\"1\"></circle>",
       "<circle stroke=\"#000\" r=\"1\" stroke-width=\"1.5\"></circle>"},
      {"<path stroke=\"none\" d=\"M0 0\"/>", "<path stroke=\"none\" d=\"M0 0\"/>"},
      {"<path d=\"M0 0\"/>", "<path d=\"M0 0\"/>"}};
  for (const auto& [drawing, scaled] : cases) EXPECT_EQ(OrvoIcon::withScaledStrokes(drawing, 1.5), scaled);
}

TEST(OrvoIcon, IsFoundByNameAndByTheAssetsPath) {
  const QImage byName = OrvoIcon::picture("audio_wave", 1, 24);
  EXPECT_FALSE(byName.isNull());
  EXPECT_EQ(OrvoIcon::picture("assets/icons/icon_audio_wave.svg", 1, 24), byName);
  EXPECT_EQ(OrvoIcon::picture("assets/icons/audio_wave.svg", 1, 24), byName);
  EXPECT_TRUE(OrvoIcon::picture("no_such_icon", 1, 24).isNull());
}
