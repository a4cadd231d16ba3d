#include "app/state/whats_new/whats_new_items.h"

#include <gtest/gtest.h>

TEST(WhatsNewItems, NumbersTheHighlightsOfEachRelease) {
  const ChangelogHighlight cut{"Cut", "b", "cut", "https://site/cut"}, odd{"Odd", "b", "unknown"};
  const auto items = whatsNewItems({{"2.1.0", "", {cut, odd}}, {"2.0.0", "", {{"Plain", "b"}}}});
  EXPECT_EQ(items, QList<WhatsNewItem>({{"2.1.0/0", "Cut", "b", "cut", "https://site/cut"},
                                        {"2.1.0/1", "Odd", "b", "sparkle"},
                                        {"2.0.0/0", "Plain", "b", "sparkle"}}));
}
