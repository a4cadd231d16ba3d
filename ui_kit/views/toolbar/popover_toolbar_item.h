#pragma once

#include <QtQml/qqmlregistration.h>

#include <QColor>
#include <QObject>
#include <QQmlComponent>

#include "ui_kit/views/buttons/button_types.h"
#include "ui_kit/views/buttons/orvo_shortcut.h"

namespace PopoverToolbarLayouts {
Q_NAMESPACE
QML_NAMED_ELEMENT(PopoverToolbarLayout)
/// A pill of buttons, or a card of rows.
enum Value { Horizontal, Vertical };
Q_ENUM_NS(Value)
}  // namespace PopoverToolbarLayouts
using PopoverToolbarLayout = PopoverToolbarLayouts::Value;

/// One action of a PopoverToolbar.
class PopoverToolbarItem : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// The name of an icon.
  Q_PROPERTY(QString icon MEMBER icon NOTIFY changed)
  Q_PROPERTY(QString label MEMBER label NOTIFY changed)
  /// A short value behind the label.
  Q_PROPERTY(QString value MEMBER value NOTIFY changed)
  Q_PROPERTY(QColor color MEMBER color NOTIFY changed)
  Q_PROPERTY(bool constructive MEMBER constructive NOTIFY changed)
  Q_PROPERTY(ButtonVariants::Value variant MEMBER variant NOTIFY changed)
  Q_PROPERTY(bool compact MEMBER compact NOTIFY changed)
  Q_PROPERTY(bool enabled MEMBER enabled NOTIFY changed)
  Q_PROPERTY(QString tooltip MEMBER tooltip NOTIFY changed)
  Q_PROPERTY(OrvoShortcut keyBinding MEMBER keyBinding NOTIFY changed)
  /// What the tooltip says: the given text, else the label beside its shortcut.
  Q_PROPERTY(QString tooltipText READ tooltipText NOTIFY changed)
  /// The objectName of the item's view.
  Q_PROPERTY(QString key MEMBER key NOTIFY changed)
  /// A panel that stands above the item while `attachmentShown`.
  Q_PROPERTY(QQmlComponent* attachment MEMBER attachment NOTIFY changed)
  Q_PROPERTY(bool attachmentShown MEMBER attachmentShown NOTIFY changed)

 public:
  using QObject::QObject;

  QString tooltipText() const {
    if (!tooltip.isEmpty() || keyBinding.isEmpty() || label == keyBinding.display()) return tooltip;
    return label;
  }

  QString icon, label, value;
  QColor color;
  bool constructive = false;
  ButtonVariant variant = ButtonVariant::Ghost;
  bool compact = false;
  bool enabled = true;
  QString tooltip;
  OrvoShortcut keyBinding;
  QString key;
  QQmlComponent* attachment = nullptr;
  bool attachmentShown = false;

 Q_SIGNALS:
  void triggered();
  void changed();
};
