#pragma once

#include "ui_kit/views/accessible/item_accessible.h"

class VideoTimelineArea;

/// The timeline for screen readers: its pills and clips in view are children with a name, and pressing one
/// does what a click does.
class TimelineAccessible : public ItemAccessible {
 public:
  static void install();
  explicit TimelineAccessible(VideoTimelineArea* timeline);
  ~TimelineAccessible() override;

  VideoTimelineArea& timeline() const;

  QString text(QAccessible::Text kind) const override;
  QAccessible::Role role() const override { return QAccessible::Grouping; }
  QAccessible::State state() const override { return {}; }

 private:
  /// What is painted, then the views inside.
  std::vector<QAccessibleInterface*> children() const override;

  /// Each stands for whatever is painted at its place in the list now.
  mutable std::vector<QAccessible::Id> boxes_;
};
