/*
 * Checks the selection rules on the list ABCDE, where each letter is the id of one item. Strings
 * such as "CD" are split into ids, which keeps the order of a selection visible in the expected
 * values.
 */
#include "app/state/selection/multi_selection.h"

#include <gtest/gtest.h>

#include "testing/print_text.h"

namespace {
struct Item {
  QString id;
};
std::vector<Item> items(const QString& ids) {
  std::vector<Item> result;
  for (const QChar id : ids) result.push_back({QString(id)});
  return result;
}
QStringList letters(const QString& ids) {
  QStringList result;
  for (const QChar id : ids) result << QString(id);
  return result;
}
}  // namespace

TEST(MultiSelection, FollowsControlAndShiftClicks) {
  // In the last row the anchor isn't in the list, so Shift adds the target alone instead of a
  // range.
  const struct {
    bool additive;
    const char *before, *anchor, *target, *after;
  } cases[] = {{true, "", "B", "D", "D"},     {false, "", "B", "D", "CD"},  {false, "", "B", "A", "A"},
               {false, "", "B", "B", ""},     {false, "CD", "B", "C", "D"}, {true, "CD", "B", "E", "CDE"},
               {false, "D", "B", "E", "DCE"}, {false, "", "gone", "D", "D"}};
  for (const auto& c : cases)
    EXPECT_EQ(MultiSelection::toggle(c.additive, letters(c.before), letters("ABCDE"), c.anchor, c.target),
              letters(c.after))
        << c.before << c.target;
  EXPECT_EQ(MultiSelection::pruneToVisible(letters("AB"), letters("BC")), letters("B"));
}

TEST(MultiSelection, AMenuOnTheSelectionConcernsAllOfIt) {
  const auto targets = [](const char* pool, const char* target) {
    QString ids;
    const auto found =
        MultiSelection::bulkTargets(letters("DC"), items(pool), std::optional(Item{"B"}), target);
    if (found)
      for (const Item& item : *found) ids += item.id;
    return ids;
  };
  // The selected B comes first, then D and C in the order they were added, not in that of the
  // list.
  EXPECT_EQ(targets("ABCDE", "C"), "BDC");
  // D is missing from the pool and is left out without spoiling the rest.
  EXPECT_EQ(targets("ABCE", "B"), "BC");
  EXPECT_EQ(targets("ABCDE", "E"), "");
}

TEST(MultiSelection, AfterADeletionTheNextItemIsSelected) {
  // Removing B and D leaves ACE with the gap at 1, hence C. X matches nothing, so the first item
  // is chosen.
  const std::pair<const char*, const char*> cases[] = {{"C", "D"},    {"E", "D"}, {"BD", "C"},
                                                       {"ABCDE", ""}, {"X", "A"}, {"", ""}};
  for (const auto& [removed, next] : cases) {
    const QStringList ids = letters(removed);
    EXPECT_EQ(nextSelectionAfterRemoving(letters("ABCDE"), QSet<QString>(ids.begin(), ids.end())), next)
        << removed;
  }
}
