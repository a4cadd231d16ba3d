#pragma once

#include <QPointer>
#include <QQuickItem>
#include <memory>

/// While it lives, neither pointer, keys nor dropped files reach anything in its window, dialogs included. A
/// field that was typed into is left, so that it keeps its text. It can't be seen until it says something.
class WindowCover : public QQuickItem {
  Q_OBJECT

 public:
  explicit WindowCover(QQuickWindow* window);
  /// Covers the window that the person uses for as long as the result lives, or the window does.
  [[nodiscard]] static std::shared_ptr<void> saying(const QString& title, const QString& message);
  ~WindowCover() override;

  /// Covers the window with a loading screen.
  void say(const QString& title, const QString& message);

 protected:
  bool eventFilter(QObject*, QEvent* event) override;
  void mousePressEvent(QMouseEvent*) override {}
  void wheelEvent(QWheelEvent*) override {}

 private:
  QPointer<QQuickItem> focusedBefore_;
};
