#pragma once

#include <set>
#include <span>
#include <unordered_map>
#include <unordered_set>

#include "engine/edit/edit_list.h"

namespace engine {

/// Finds units by their ids. Each list is walked once, however many are wanted; what is found first counts.
class UnitSearch {
 public:
  explicit UnitSearch(std::span<const uint64_t> ids) : missing_(ids.begin(), ids.end()) {}

  /// Whether it has some that no list before it had.
  bool lookIn(const EditList& list) {
    if (missing_.empty()) return false;
    const size_t before = missing_.size();
    const uint64_t lowest = *missing_.begin();
    const uint64_t highest = *missing_.rbegin();
    for (const EditList::Entry& entry : list.entries()) {
      const EditList::Leaf& leaf = *entry.leaf;
      if (leaf.highestId < lowest || leaf.lowestId > highest || !seen_.insert(&leaf).second) continue;
      const auto first = missing_.lower_bound(leaf.lowestId);
      if (first == missing_.end() || *first > leaf.highestId) continue;
      for (const Unit& unit : leaf.units) {
        if (missing_.erase(unit.id) > 0) found_.emplace(unit.id, unit);
      }
    }
    return missing_.size() < before;
  }

  const Unit* find(uint64_t id) const {
    const auto unit = found_.find(id);
    return unit == found_.end() ? nullptr : &unit->second;
  }

 private:
  std::set<uint64_t> missing_;
  std::unordered_map<uint64_t, Unit> found_;
  std::unordered_set<const EditList::Leaf*> seen_;  ///< lists share most of theirs
};

}  // namespace engine
