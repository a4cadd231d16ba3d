#pragma once

#include <QtQml/qqmlregistration.h>

#include <optional>

#include "ui_kit/views/buttons/press_area.h"
#include "ui_kit/views/icons/orvo_icon.h"
#include "ui_kit/views/progress_spinner/progress_types.h"

/// A round press area with an icon. Like ButtonArea it draws and places everything itself.
class IconButtonArea : public PressArea, protected IconButtonStyle {
  Q_OBJECT
  QML_ELEMENT
  /// The name of an icon.
  Q_PROPERTY(QString icon MEMBER icon_ NOTIFY styleChanged)
  Q_PROPERTY(QColor iconColor MEMBER iconColor NOTIFY styleChanged)
  Q_PROPERTY(QColor backgroundColor MEMBER backgroundColor NOTIFY styleChanged)
  Q_PROPERTY(bool bordered MEMBER bordered NOTIFY styleChanged)
  /// What the hover colour starts from, in place of the background.
  Q_PROPERTY(QColor hoverColor MEMBER hoverBase NOTIFY styleChanged)
  /// Drawn as if hovered; without `activeFill` only the icon is.
  Q_PROPERTY(bool active MEMBER active NOTIFY styleChanged)
  Q_PROPERTY(bool activeFill MEMBER activeFill NOTIFY styleChanged)
  Q_PROPERTY(int diameter MEMBER diameter_ NOTIFY styleChanged)

 public:
  explicit IconButtonArea(QQuickItem* parent = nullptr);

 Q_SIGNALS:
  void styleChanged();

 protected:
  void componentComplete() override;
  void pointerStateChanged() override { updateLook(); }
  void geometryChange(const QRectF& now, const QRectF& before) override;
  void itemChange(ItemChange change, const ItemChangeData& value) override;
  QSGNode* updatePaintNode(QSGNode* node, UpdatePaintNodeData*) override;

  int diameter_ = 24;
  OrvoIconSize iconSize_ = OrvoIconSize::Small;
  ProgressSpinnerSize spinnerSize_ = ProgressSpinnerSize::XxSmall;

 private:
  void updateLook();
  void placeParts();

  QString icon_;
  ButtonLook look_;
  OrvoIcon* iconItem_;
  QQuickItem* spinner_ = nullptr;
};

/// An icon button in one of the sizes that screens use.
class OrvoIconButtonArea : public IconButtonArea {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(OrvoIconButtonSizes::Value size READ size WRITE setSize NOTIFY styleChanged)
  /// Replaces the icon size that belongs to the button's size.
  Q_PROPERTY(OrvoIconSizes::Value iconSize READ iconSize WRITE setIconSize NOTIFY styleChanged)
  /// The button is the handle of something that a surrounding DragHandler moves: it tells no click.
  Q_PROPERTY(bool draggable READ draggable WRITE setDraggable NOTIFY styleChanged)

 public:
  using IconButtonArea::IconButtonArea;

  OrvoIconButtonSize size() const { return size_; }
  void setSize(OrvoIconButtonSize size);
  OrvoIconSize iconSize() const { return iconSize_; }
  void setIconSize(OrvoIconSize size);
  bool draggable() const { return draggable_; }
  void setDraggable(bool draggable);
  void click() override;

 private:
  OrvoIconButtonSize size_ = OrvoIconButtonSize::Inline;
  std::optional<OrvoIconSize> ownIconSize_;
  bool draggable_ = false;
};
