#include "app/state/whats_new/whats_new_items.h"

#include <gtest/gtest.h>

#include "app/state/whats_new/launch_version_store.h"

TEST(WhatsNewItems, NumbersTheHighlightsOfEachRelease) {
  const ChangelogHighlight cut{"Cut", "b", "cut", "https://site/cut"}, odd{"Odd", "b", "unknown"};
  const auto items = whatsNewItems({{"2.1.0", "", {cut, odd}}, {"2.0.0", "", {{"Plain", "b"}}}});
  EXPECT_EQ(items, QList<WhatsNewItem>({{"2.1.0/0", "Cut", "b", "cut", "https://site/cut"},
                                        {"2.1.0/1", "Odd", "b", "sparkle"},
                                        {"2.0.0/0", "Plain", "b", "sparkle"}}));
}

TEST(LaunchVersion, TellsOfWhatCameSinceTheLastOne) {
  const std::tuple<std::optional<QString>, bool, WhatsNewDecision> cases[] = {
      {{}, false, {}},
      {{}, true, {WhatsNewDecision::Current}},
      {"1.2.0", false, {WhatsNewDecision::Since, "1.2.0"}},
      {"v1.3.0", true, {}},
      {"2.0.0", true, {}}};
  for (const auto& [stored, hasSeenTour, decision] : cases)
    EXPECT_EQ(LaunchVersionStore::decide("1.3.0", stored, hasSeenTour), decision);
}
