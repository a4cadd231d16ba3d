/*
 * Checks the ramps at their ends and midway: at 84 of 100, 16 of 32 pixels remain.
 */
#include "ui_kit/views/scrolling/scroll_fade.h"

#include <gtest/gtest.h>

TEST(ScrollFade, FadesOutOverTheLastPixels) {
  EXPECT_EQ(scroll_fade::trailingFadeOpacity(32, 100, 0), 1);
  EXPECT_EQ(scroll_fade::trailingFadeOpacity(32, 100, 84), 0.5);
  EXPECT_EQ(scroll_fade::leadingFadeOpacity(32, 100, 0), 0);
  EXPECT_EQ(scroll_fade::leadingFadeOpacity(32, 0, 16), 0);
}
