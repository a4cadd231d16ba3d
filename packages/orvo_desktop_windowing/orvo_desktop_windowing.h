#pragma once

#include <QWindow>
#include <functional>

#include "core/waiting/task.h"

/// What the program does with its main window. The window keeps the system's own frame.
class OrvoDesktopWindowing {
 public:
  /// Whether the window may close now. A question to the user may take its time.
  using MayClose = std::function<Task<bool>()>;

  /// Gives the window its first size, which is also its smallest.
  static void configureMainWindow(QWindow& window);
  /// 1300 by 768, or what of it fits into the room that the work area has within the window's frame. An empty
  /// one says nothing.
  static QSize fittedWindowSize(QSize room);

  static void toggleFullScreen(QWindow& window);
  /// Hears at once whether the window is in full screen, and then every change.
  static void watchFullScreen(QWindow& window, std::function<void(bool)> listener);
  /// As large as the work area, or as it was before. Nothing happens in full screen.
  static void toggleMaximize(QWindow& window);
  /// The system moves the window with the pointer that is down. Nothing happens in full screen.
  static void startWindowDrag(QWindow& window);
  /// Draws the system's title bar dark or light, where the system lets a program choose.
  static void setTitleBarBrightness(QWindow& window, bool dark);

  /// From now on a request to close the window asks first; requests meanwhile change nothing. A question that
  /// fails closes the window.
  static void interceptWindowClose(QWindow& window, MayClose mayClose);
  /// Does what the window's own close button does.
  static void closeWindow(QWindow& window) { window.close(); }
};
