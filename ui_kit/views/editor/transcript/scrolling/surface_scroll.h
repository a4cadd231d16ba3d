/*
 * Lets ScrollOwnership scroll a TranscriptSurface by translating between heights in the column of
 * text and offsets on the surface. It keeps no state of its own, so every answer is the surface's
 * present one, and the surface must outlive it.
 */
#pragma once

#include <algorithm>

#include "ui_kit/views/editor/transcript/scrolling/scroll_ownership.h"
#include "ui_kit/views/selectable/transcript_surface.h"

/// The transcript's surface as those see it who scroll it.
class SurfaceScroll : public ScrolledView {
 public:
  explicit SurfaceScroll(TranscriptSurface& surface) : surface_(surface) {}

  double top() const override { return surface_.columnY(0); }
  // If the column begins 16 below the start of the content, the view's first top is -16.
  double firstTop() const override { return -surface_.offsetOf(0); }
  double lastTop() const override {
    // Content shorter than the view leaves no way to go: both ends are the same.
    return firstTop() + std::max(0., surface_.contentHeight() - surface_.height());
  }
  double height() const override { return surface_.height(); }
  void showTop(double top) override {
    surface_.scrollTo(surface_.offsetOf(top), TranscriptSurface::ScrolledBy::View);
  }
  ScrollOwner holder() const override {
    // A held button outranks typing, so it is asked first.
    const TextUse& use = *surface_.use();
    return use.isHeld() ? ScrollOwner::User : use.isEdited() ? ScrollOwner::Keys : ScrollOwner::None;
  }
  bool isAimedAt() const override { return surface_.use()->isAimedAt(); }

 private:
  TranscriptSurface& surface_;
};
