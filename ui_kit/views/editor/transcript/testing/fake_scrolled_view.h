#pragma once

#include "ui_kit/views/editor/transcript/scrolling/scroll_ownership.h"

/// A view that is only numbers.
class FakeScrolledView : public ScrolledView {
 public:
  double at = 0, last = 10'000, high = 600;
  ScrollOwner held = ScrollOwner::None;
  bool aimedAt = false;

  double top() const override { return at; }
  double firstTop() const override { return 0; }
  double lastTop() const override { return last; }
  double height() const override { return high; }
  void showTop(double top) override { at = top; }
  ScrollOwner holder() const override { return held; }
  bool isAimedAt() const override { return aimedAt; }
};
