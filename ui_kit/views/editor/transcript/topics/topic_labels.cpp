#include "ui_kit/views/editor/transcript/topics/topic_labels.h"

#include <algorithm>

namespace {

constexpr double inset = 16;  // Where the label of the topic that is read stands.
constexpr double slack = 2;   // A jump that ends this far off still counts.
constexpr double gap = 12;    // Between two labels.

}  // namespace

TopicLabels TopicLabels::place(const std::vector<double>& anchors, double offset, double viewHeight,
                               double labelHeight) {
  const auto after = std::ranges::upper_bound(anchors, offset + inset + slack);
  const int first = std::max(0, int(after - anchors.begin()) - 1);

  TopicLabels shown;
  for (int i = first; i < int(anchors.size()) && anchors[i] - offset <= viewHeight + labelHeight; i++)
    shown.labels.push_back({i, anchors[i] - offset});
  if (shown.labels.empty()) return shown;

  Label& top = shown.labels.front();
  if (top.top <= inset + slack) {
    top.top = inset;
    shown.current = top.topic;
  }
  for (size_t i = shown.labels.size() - 1; i > 0; i--)
    shown.labels[i - 1].top = std::min(shown.labels[i - 1].top, shown.labels[i].top - labelHeight - gap);
  return shown;
}
