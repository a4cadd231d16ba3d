#pragma once

#include <algorithm>
#include <vector>

/// The items from `start` to `end` of a list give way to others, this many.
struct Patch {
  size_t start;
  size_t end;
  size_t count;
};

/// A list with all its patches, in one go. `fresh` holds the new items of one patch after the other.
/// move(item, patches) puts an old one that stands behind this many patches into its new place.
template <class List, class Move>
List patched(const List& list, const std::vector<Patch>& patches, const List& fresh, Move move) {
  auto size = list.size() + fresh.size();
  for (const Patch& patch : patches) size -= patch.end - patch.start;
  List result;
  result.resize(size);
  auto to = result.begin();
  auto next = fresh.begin();
  size_t at = 0;
  size_t behind = 0;
  const auto keepUntil = [&](size_t end) {
    to = std::transform(list.begin() + at, list.begin() + end, to,
                        [&](const auto& item) { return move(item, behind); });
  };
  for (const Patch& patch : patches) {
    keepUntil(patch.start);
    to = std::copy_n(next, patch.count, to);
    next += patch.count;
    at = patch.end;
    ++behind;
  }
  keepUntil(list.size());
  return result;
}
