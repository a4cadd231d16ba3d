#pragma once

#include <QtQml/qqmlregistration.h>

#include <QQuickItem>

#include "app/state/home/home_imports.h"

namespace ImportDropRegions {
Q_NAMESPACE
QML_NAMED_ELEMENT(ImportDropRegion)
/// Where files hover: nowhere, over the navigation and its list, or over the rest.
enum Value { None, NavColumn, MainContent };
Q_ENUM_NS(Value)
}  // namespace ImportDropRegions

/// Takes files that are dropped on Home. A dialog over it takes them away from it.
class ImportDropTarget : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  /// The navigation with its list.
  Q_PROPERTY(QQuickItem* navColumn MEMBER navColumn_ REQUIRED)
  /// Hovering files are shown a place only while it takes them. They can be dropped in any case, and get an
  /// answer.
  Q_PROPERTY(HomeImports* imports MEMBER imports_ REQUIRED)
  Q_PROPERTY(ImportDropRegions::Value region READ region NOTIFY regionChanged)

 public:
  explicit ImportDropTarget(QQuickItem* parent = nullptr);

  ImportDropRegions::Value region() const { return region_; }

 Q_SIGNALS:
  void regionChanged();

 protected:
  void dragEnterEvent(QDragEnterEvent* event) override;
  void dragMoveEvent(QDragMoveEvent* event) override;
  void dragLeaveEvent(QDragLeaveEvent*) override { setRegion(ImportDropRegions::None); }
  void dropEvent(QDropEvent* event) override;

 private:
  bool isCovered() const;
  void hover(QDropEvent* event);
  void setRegion(ImportDropRegions::Value region);

  QQuickItem* navColumn_ = nullptr;
  HomeImports* imports_ = nullptr;
  ImportDropRegions::Value region_ = ImportDropRegions::None;
};
