#pragma once

#include "ui_kit/views/editor/model/timeline_delegate.h"

/// The range that is dragged on the timeline. Every view shows the range that was chosen last, here or in the
/// transcript: this one is ours only while that is still the one we chose.
class RangeSelection {
 public:
  explicit RangeSelection(TimelineDelegate& delegate) : delegate_(delegate) {}

  /// A drag begins here; what was chosen before is gone.
  void begin(Seconds anchor);
  void extendTo(Seconds time);
  void end() { anchor_.reset(); }
  bool isDragging() const { return anchor_.has_value(); }

  /// Our range, if it is the one that shows.
  std::optional<TimeRange> owned() const;
  void clear();
  /// Cuts our range out of the edit. It is no longer chosen when that begins.
  Task<EditResult> deleteOwned();

 private:
  TimelineDelegate& delegate_;
  std::optional<Seconds> anchor_;
  std::optional<TimeRange> owned_;
};
