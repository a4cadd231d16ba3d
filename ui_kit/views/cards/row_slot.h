#pragma once

#include <QQmlListProperty>
#include <QQuickItem>
#include <functional>

/// Room for views that a row was given, as large as they are. It is made with the first of them.
class RowSlot {
 public:
  RowSlot(QQuickItem* row, std::function<void()> resized) : row_(row), resized_(std::move(resized)) {}
  RowSlot(const RowSlot&) = delete;

  /// The property of the row that takes the views.
  QQmlListProperty<QObject> views();
  QQuickItem* item() const { return item_; }
  QSizeF size() const { return item_ ? item_->childrenRect().size() : QSizeF(0, 0); }

 private:
  static RowSlot* of(QQmlListProperty<QObject>* list) { return static_cast<RowSlot*>(list->data); }
  QQmlListReference data() const { return QQmlListReference(item_, "data"); }
  void add(QObject* view);

  QQuickItem* row_;
  std::function<void()> resized_;
  QQuickItem* item_ = nullptr;
};
