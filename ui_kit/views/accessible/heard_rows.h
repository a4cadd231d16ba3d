#pragma once

#include <QtQml/qqmlregistration.h>

#include <QPointer>
#include <QQuickItem>

/// Stands in a ListView: who hears its rows finds them in the order in which they are seen. The view itself
/// adds new ones at the end, wherever they stand.
class HeardRows : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QQuickItem* view READ view WRITE setView NOTIFY viewChanged REQUIRED)

 public:
  explicit HeardRows(QObject* parent = nullptr);

  QQuickItem* view() const { return view_; }
  void setView(QQuickItem* view);

 Q_SIGNALS:
  void viewChanged();

 private:
  void watch();
  void sortSoon();
  void sort();

  QPointer<QQuickItem> view_;
  QPointer<QQuickItem> rows_;  ///< that holds them
  bool sortsSoon_ = false;
};
