#pragma once

#include <QPointer>
#include <QQuickItem>
#include <QVariant>

/// What popovers, dialogs and sheets have in common. A surface covers the window's overlay layer, holds one
/// content view, gives the focus back to where it was, and ends once, with an answer.
class OverlaySurface : public QQuickItem {
  Q_OBJECT

 public:
  explicit OverlaySurface(QQuickWindow* window);
  ~OverlaySurface() override;

  /// The surface that holds `item`. Null when there is none.
  static OverlaySurface* around(const QQuickItem* item);

  QQuickItem* content() const { return content_; }
  void setContent(QQuickItem* content);
  void close(const QVariant& answer = {});
  /// Whether the content, not the room around it, is at this point of the surface.
  bool holds(const QPointF& point) const;
  /// The surface that has the focus, if that is this one or one that opened after it.
  OverlaySurface* focusedFromHere();
  /// Answers Tab and Shift+Tab: the focus goes round everything on the surface that can be used. False for
  /// other keys, and when there is nothing.
  bool useTab(const QKeyEvent& event);
  /// Answers the arrow keys: the focus goes to what stands beside it, or to the first or the last when
  /// nothing here has it. False for other keys, and when there is nothing.
  bool useArrow(const QKeyEvent& event);

 Q_SIGNALS:
  void closed(const QVariant& answer);

 protected:
  /// Gives the content its size and its place.
  virtual void place() = 0;
  void updatePolish() override { place(); }
  virtual void clickedOutside() = 0;
  /// Whether a press that arrives now is meant for this surface. The second press of the double click that
  /// opened it isn't.
  virtual bool takesPress(const QEvent& press) const;
  // Nothing that happens on a surface reaches the views behind it.
  void mousePressEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent*) override { pressedOutside_ = false; }  // Its first press counted.
  bool childMouseEventFilter(QQuickItem* child, QEvent* event) override;
  void wheelEvent(QWheelEvent*) override {}

 private:
  QList<OverlaySurface*> openedLater() const;
  void giveFocusBack();

  QPointer<QQuickItem> focusedBefore_;
  QPointer<QQuickItem> content_;
  int openingPress_;
  bool pressedOutside_ = false;
  bool closed_ = false;
};
