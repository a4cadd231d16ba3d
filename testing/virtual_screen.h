#pragma once

#include <QImage>
#include <QProcess>

/// A screen of its own, for native windows that need one wherever the test runs. Other code of this process
/// that opens a display gets this one.
class VirtualScreen {
 public:
  VirtualScreen();
  ~VirtualScreen();
  VirtualScreen(const VirtualScreen&) = delete;
  VirtualScreen& operator=(const VirtualScreen&) = delete;

  /// An empty window, shown.
  unsigned long openWindow(QSize size);
  /// A window of any program that is shown under this title. 0 when there is none.
  unsigned long findWindow(const QByteArray& title) const;
  QImage picture(unsigned long window) const;
  /// As a click on the close button in the window's frame does.
  void askToClose(unsigned long window) const;

 private:
  QProcess server_;
  void* display_ = nullptr;
};
