/*
 * Turns a drag into a range and hands it to the delegate, which holds the one that shows. `begin`
 * sets the anchor and `extendTo` spans from it either way. `owned` compares our range with the
 * shown one each time, so a choice made elsewhere ends our claim without a notice.
 */
#include "ui_kit/views/editor/timeline/range/range_selection.h"

#include <cmath>

namespace {

constexpr Seconds shortest{0.01};

/// Whoever publishes a range may round it to milliseconds.
bool isSame(const TimeRange& one, const TimeRange& other) {
  const auto milliseconds = [](Seconds time) { return std::round(time.count() * 1000); };
  return milliseconds(one.start) == milliseconds(other.start) &&
         milliseconds(one.end) == milliseconds(other.end);
}

}  // namespace

void RangeSelection::begin(Seconds anchor) {
  clear();
  anchor_ = anchor;
}

void RangeSelection::extendTo(Seconds time) {
  if (!anchor_) return;
  const TimeRange range{std::min(*anchor_, time), std::max(*anchor_, time)};
  // Too short a range changes nothing: the last longer one stays chosen.
  if (range.length() < shortest) return;
  owned_ = range;
  delegate_.selectRange(range);
}

std::optional<TimeRange> RangeSelection::owned() const {
  const auto& shown = delegate_.selectedRange().value();
  return owned_ && shown && isSame(*owned_, *shown) ? owned_ : std::nullopt;
}

void RangeSelection::clear() {
  // Asked before the reset, after which `owned` is empty. A range chosen elsewhere stays.
  const bool isShown = owned().has_value();
  owned_.reset();
  if (isShown) delegate_.selectRange(std::nullopt);
}

Task<EditResult> RangeSelection::deleteOwned() {
  const auto range = owned();
  if (!range) co_return EditResult::NothingToDo;
  clear();
  co_return co_await delegate_.cutTimeRange(*range);
}
