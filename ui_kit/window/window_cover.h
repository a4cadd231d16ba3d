#pragma once

#include <QPointer>
#include <QQuickItem>
#include <memory>

/// While it lives, neither pointer, keys nor dropped files reach anything in its window, dialogs included. A
/// field that was typed into is left, so that it keeps its text. It can't be seen.
class WindowCover : public QQuickItem {
  Q_OBJECT

 public:
  explicit WindowCover(QQuickWindow* window);
  ~WindowCover() override;

  /// Keeps a cover for as long as the result lives, or its window does.
  [[nodiscard]] static std::shared_ptr<void> keep(WindowCover* cover);

 protected:
  bool eventFilter(QObject*, QEvent* event) override;
  void mousePressEvent(QMouseEvent*) override {}
  void wheelEvent(QWheelEvent*) override {}

 private:
  QPointer<QQuickItem> focusedBefore_;
};

/// Gives an item the size of its parent, also when that changes.
void fillParent(QQuickItem* item);
