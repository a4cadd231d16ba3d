#pragma once

#include <QAccessibleObject>
#include <memory>
#include <vector>

class VideoTimelineArea;

/// The timeline for screen readers: its pills and clips in view are children with a name, and pressing one
/// does what a click does.
class TimelineAccessible : public QAccessibleObject {
 public:
  static void install();
  explicit TimelineAccessible(VideoTimelineArea* timeline);
  ~TimelineAccessible() override;

  VideoTimelineArea& timeline() const;

  QAccessibleInterface* parent() const override;
  int childCount() const override;
  QAccessibleInterface* child(int index) const override;
  int indexOfChild(const QAccessibleInterface* child) const override;
  QString text(QAccessible::Text kind) const override;
  QRect rect() const override;
  QAccessible::Role role() const override { return QAccessible::Grouping; }
  QAccessible::State state() const override { return {}; }

 private:
  /// The views inside that have a name of their own.
  std::vector<QAccessibleInterface*> views() const;

  /// Each stands for whatever is painted at its place in the list now.
  mutable std::vector<QAccessible::Id> boxes_;
};
