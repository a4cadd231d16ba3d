#pragma once

#include <QtQml/qqmlregistration.h>

#include "ui_kit/views/buttons/press_area.h"

/// A press area with a button's colours and sizes.
class ButtonArea : public PressArea, protected ButtonStyle {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QString label MEMBER label_ NOTIFY styleChanged)
  /// The name of an icon.
  Q_PROPERTY(QString icon MEMBER icon_ NOTIFY styleChanged)
  Q_PROPERTY(ButtonVariants::Value variant MEMBER variant NOTIFY styleChanged)
  Q_PROPERTY(ButtonSizes::Value size MEMBER buttonSize NOTIFY styleChanged)
  /// Colour families. The first that is set wins: destructive, constructive, ai.
  Q_PROPERTY(bool destructive MEMBER destructive NOTIFY styleChanged)
  Q_PROPERTY(bool constructive MEMBER constructive NOTIFY styleChanged)
  Q_PROPERTY(bool ai MEMBER ai NOTIFY styleChanged)
  Q_PROPERTY(bool aiSecondaryStyle MEMBER aiSecondaryStyle NOTIFY styleChanged)
  /// Replace the colours at rest.
  Q_PROPERTY(QColor foregroundColor MEMBER foregroundColor NOTIFY styleChanged)
  Q_PROPERTY(QColor backgroundColor MEMBER backgroundColor NOTIFY styleChanged)
  /// What the hover colour of a ghost with an icon only starts from.
  Q_PROPERTY(QColor ghostHoverBase MEMBER ghostHoverBase NOTIFY styleChanged)
  Q_PROPERTY(bool noShadow MEMBER noShadow NOTIFY styleChanged)
  /// A small icon and even padding.
  Q_PROPERTY(bool compact MEMBER compact NOTIFY styleChanged)
  /// The button fills the width that it is given.
  Q_PROPERTY(bool fullWidth MEMBER fullWidth NOTIFY styleChanged)
  /// A ghost with icon and label keeps its box.
  Q_PROPERTY(bool ghostChip MEMBER ghostChip NOTIFY styleChanged)
  /// A button with an icon only keeps the height of its size.
  Q_PROPERTY(bool keepFullHeight MEMBER keepFullHeight NOTIFY styleChanged)

  Q_PROPERTY(ButtonLook look READ look NOTIFY lookChanged)
  Q_PROPERTY(ButtonShape shape READ shape NOTIFY shapeChanged)

 public:
  explicit ButtonArea(QQuickItem* parent = nullptr);
  const ButtonLook& look() const { return look_; }
  const ButtonShape& shape() const { return shape_; }

 Q_SIGNALS:
  void styleChanged();
  void lookChanged();
  void shapeChanged();

 protected:
  void componentComplete() override;
  void pointerStateChanged() override { updateLook(); }

 private:
  void updateStyle();
  void updateLook();

  QString label_, icon_;
  ButtonLook look_;
  ButtonShape shape_;
};

/// A press area with the colours of a round icon button.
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
  /// Drawn as if hovered.
  Q_PROPERTY(bool active MEMBER active NOTIFY styleChanged)
  Q_PROPERTY(ButtonLook look READ look NOTIFY lookChanged)

 public:
  explicit IconButtonArea(QQuickItem* parent = nullptr);
  const ButtonLook& look() const { return look_; }

 Q_SIGNALS:
  void styleChanged();
  void lookChanged();

 protected:
  void componentComplete() override;
  void pointerStateChanged() override { updateLook(); }

 private:
  void updateLook();

  QString icon_;
  ButtonLook look_;
};
