#pragma once

#include <algorithm>
#include <vector>

/// The items from `start` to `end` of a list give way to others, this many.
struct Patch {
  size_t start;
  size_t end;
  size_t count;
};

/// Changes a list at several places in one go. `fresh` holds the new items of one patch after the other.
/// move(item, patches) puts an old one that stands behind this many patches into its new place.
///
/// The list's memory stays: to get new memory from the system takes longer than all the rest.
template <class List, class Move>
void applyPatches(List& list, const std::vector<Patch>& patches, const List& fresh, Move move) {
  const size_t size = list.size();
  const auto keptBehind = [&](size_t patch) {
    return (patch + 1 < patches.size() ? patches[patch + 1].start : size) - patches[patch].end;
  };
  if (patches.empty()) return;
  // What is kept closes up first, then it makes room from the end on.
  size_t kept = patches.front().start;
  for (size_t i = 0; i < patches.size(); ++i) {
    const auto from = list.begin() + patches[i].end;
    std::transform(from, from + keptBehind(i), list.begin() + kept,
                   [&](const auto& item) { return move(item, i + 1); });
    kept += keptBehind(i);
  }
  list.resize(kept + fresh.size());
  auto to = list.end();
  auto next = fresh.end();
  for (size_t i = patches.size(); i-- > 0;) {
    const auto end = list.begin() + kept;
    to = std::move_backward(end - keptBehind(i), end, to);
    kept -= keptBehind(i);
    to = std::copy_backward(next - patches[i].count, next, to);
    next -= patches[i].count;
  }
}
