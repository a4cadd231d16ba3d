#pragma once

#include <QtQml/qqmlregistration.h>

#include <QQuickItem>
#include <memory>
#include <optional>

#include "ui_kit/views/menus/action_item.h"

/// Opens questions, dialogs and menus in the window that the person uses, without knowing it. A dialog first
/// closes the popovers and menus that are open.
class UIHelpers : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  /// Opens a menu below `anchor`. Nothing happens when the anchor has no place on screen.
  static void showActionMenu(ActionGroups groups, QQuickItem* anchor, std::function<void()> onClosed = {});
  /// The same at a place in window coordinates.
  static void showActionMenu(ActionGroups groups, QRectF target, std::function<void()> onClosed = {});

  /// For the views inside: closes the dialog, sheet or popover that holds `view`.
  Q_INVOKABLE static void close(QQuickItem* view, const QVariant& answer = {});
};
