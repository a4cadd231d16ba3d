#pragma once

#include <vector>

#include "engine/edit/edit_list.h"

namespace engine {

/// Units of one list, from `first` up to `end`, that others have taken the place of in another one.
struct Exchange {
  uint32_t first = 0, end = 0;
  uint32_t newFirst = 0, newEnd = 0;
};

/// Where other words and pauses stand in `next`, in order. What both share costs nothing, and a unit that
/// only changed in its place is in none.
std::vector<Exchange> exchangesBetween(const EditList& list, const EditList& next);

}  // namespace engine
