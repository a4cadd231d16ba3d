/*
 * Tests that the model's signals are enough to keep a copy of its rows in step. A follower applies
 * each signal to its own list, which the tests then compare with the list that was assigned.
 * Random edits, one long move and rows with shared keys are tried in turn.
 */
#include "ui_kit/data/keyed_list_model.h"

#include <gtest/gtest.h>

#include <random>

namespace {

struct NumberRow {
  int number = 0, content = 0;
  int key() const { return number; }
  bool operator==(const NumberRow&) const = default;
};

/// Knows only what the model announces, as a view does.
struct Follower {
  // The lambdas refer to this follower, but the connections last as long as the model. The model
  // must not announce anything once the follower is gone.
  explicit Follower(KeyedListModel<NumberRow>& model) {
    QObject::connect(&model, &QAbstractItemModel::rowsInserted, &model, [&](auto, int first, int last) {
      // Reads the new rows from the model during the signal, so the model must already hold them
      // at these positions.
      rows.insert(rows.begin() + first, model.rows().begin() + first, model.rows().begin() + last + 1);
    });
    QObject::connect(&model, &QAbstractItemModel::rowsRemoved, &model, [&](auto, int first, int last) {
      rows.erase(rows.begin() + first, rows.begin() + last + 1);
    });
    QObject::connect(&model, &QAbstractItemModel::rowsMoved, &model, [&](auto, int from, int, auto, int to) {
      // Takes one row per signal and ignores the end of the moved range.
      const NumberRow moved = rows[from];
      rows.erase(rows.begin() + from);
      // Qt gives the target as it was before the row left. Row 0 of three that goes to the end
      // comes with `to` 3, and after the erase belongs at 2.
      rows.insert(rows.begin() + to - (to > from), moved);
      moves++;
    });
    QObject::connect(&model, &QAbstractItemModel::dataChanged, &model,
                     [&](const QModelIndex& first, const QModelIndex& last) {
                       for (int i = first.row(); i <= last.row(); i++) rows[i] = model.rows()[i], changes++;
                     });
  }
  std::vector<NumberRow> rows;
  int changes = 0, moves = 0;
};

}  // namespace

TEST(KeyedListModel, AnnouncesEveryChangeAsItIs) {
  // The fixed seed repeats the same edits in each run, so the round number in a failure can be
  // reproduced.
  std::mt19937 random(1);
  KeyedListModel<NumberRow> model;
  Follower follower(model);
  std::vector<NumberRow> next;
  int newest = 0;
  for (int round = 0; round < 500; round++) {
    for (int change = 0; change < 1 + int(random() % 3); change++) {
      const size_t at = next.empty() ? 0 : random() % next.size();
      // Cut off at the list's end. For an empty list both `at` and `count` are 0, so erasing does
      // nothing and inserting adds one row.
      const size_t count = std::min<size_t>(random() % 4, next.size() - at);
      switch (random() % 4) {
        case 0:
          for (size_t i = 0; i < 1 + count; i++) next.insert(next.begin() + at, {++newest, 0});
          break;
        case 1:
          next.erase(next.begin() + at, next.begin() + at + count);
          break;
        case 2:
          if (!next.empty()) next[at].content++;
          break;
        case 3:
          if (!next.empty()) std::swap(next[at], next.front());
      }
    }
    model.assign(next);
    ASSERT_EQ(model.rows(), next) << round;
    ASSERT_EQ(follower.rows, next) << round;
  }
  // The new row in front shifts all others, yet only the one whose content differs may be
  // announced as changed.
  follower.changes = 0;
  next[next.size() / 2].content++;
  next.insert(next.begin(), {++newest, 0});
  model.assign(next);
  EXPECT_EQ(follower.changes, 1);
}

TEST(KeyedListModel, ARowThatSinksThroughTheListIsOneMove) {
  std::vector<NumberRow> next;
  for (int i = 0; i < 1000; i++) next.push_back({i, 0});
  KeyedListModel<NumberRow> model;
  Follower follower(model);
  model.assign(next);
  // Row 0 goes to the end and the other 999 slide up by one, which must not be announced as 999
  // moves.
  std::rotate(next.begin(), next.begin() + 1, next.end());
  model.assign(next);
  EXPECT_EQ(follower.rows, next);
  EXPECT_EQ(follower.moves, 1);
}

TEST(KeyedListModel, ShowsRowsThatShareAKey) {
  KeyedListModel<NumberRow> model;
  Follower follower(model);
  for (const std::vector<NumberRow>& next :
       {std::vector<NumberRow>{{1}, {2}, {3}}, {{2}, {2, 1}, {1}, {1, 1}}, {{1}, {3}, {2}}}) {
    model.assign(next);
    EXPECT_EQ(follower.rows, next);
  }
}
