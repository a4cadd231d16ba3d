#pragma once

#include <optional>
#include <vector>

/// The titles beside the text, each level with its topic's first line. The one that is read stays at the
/// view's upper edge until the next pushes it away.
struct TopicLabels {
  struct Label {
    int topic = 0;
    double top = 0;  // In the view.

    bool operator==(const Label&) const = default;
  };

  std::vector<Label> labels;
  /// The topic at the view's upper edge.
  std::optional<int> current;

  /// `anchors`: where each topic begins in the content, in ascending order.
  static TopicLabels place(const std::vector<double>& anchors, double offset, double viewHeight,
                           double labelHeight);

  bool operator==(const TopicLabels&) const = default;
};
