#pragma once

#include "ui_kit/window/window_cover.h"

/// Covers a window while something ends that may take long. It can't be seen until it says something.
class LoadingCover : public WindowCover {
  Q_OBJECT

 public:
  using WindowCover::WindowCover;
  /// Covers the window that the person uses for as long as the result lives, or the window does.
  [[nodiscard]] static std::shared_ptr<void> saying(const QString& title, const QString& message);

  /// Shows a loading screen over the whole window.
  void say(const QString& title, const QString& message);
};
