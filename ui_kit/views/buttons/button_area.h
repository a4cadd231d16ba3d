#pragma once

#include <QtQml/qqmlregistration.h>

#include <QPointer>

#include "ui_kit/views/buttons/press_area.h"

/// A press area with a button's colours and sizes. It lays out its icon, its label and what stands behind
/// them.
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
  /// Replaces the icon size that belongs to the button's size.
  Q_PROPERTY(int iconPixels READ iconPixels WRITE setIconPixels NOTIFY layoutChanged)
  /// A view behind the label.
  Q_PROPERTY(QQuickItem* trailing READ trailing WRITE setTrailing NOTIFY layoutChanged)

  // For the button's own view.
  Q_PROPERTY(ButtonLook look READ look NOTIFY lookChanged)
  Q_PROPERTY(bool plain READ isPlain NOTIFY layoutChanged)
  Q_PROPERTY(QQuickItem* labelItem MEMBER labelItem_ NOTIFY partsChanged)
  Q_PROPERTY(QQuickItem* iconItem MEMBER iconItem_ NOTIFY partsChanged)
  /// Where the icon, or the spinner in its place, begins, and the side of its box.
  Q_PROPERTY(int leadingX READ leadingX NOTIFY layoutChanged)
  Q_PROPERTY(int leadingSize READ leadingSize NOTIFY layoutChanged)

 public:
  explicit ButtonArea(QQuickItem* parent = nullptr);
  const ButtonLook& look() const { return look_; }
  int iconPixels() const { return iconPixels_ > 0 ? iconPixels_ : shape_.iconSize; }
  void setIconPixels(int pixels);
  QQuickItem* trailing() const { return trailing_; }
  void setTrailing(QQuickItem* trailing);
  bool isPlain() const { return shape_.plain; }
  int leadingX() const { return leadingX_; }
  int leadingSize() const { return leadingSize_; }

 Q_SIGNALS:
  void styleChanged();
  void lookChanged();
  void layoutChanged();
  void partsChanged();

 protected:
  void componentComplete() override;
  void pointerStateChanged() override { updateLook(); }
  void geometryChange(const QRectF& now, const QRectF& before) override;

 private:
  void updateStyle();
  void updateLook();
  void layOut();

  QString label_, icon_;
  ButtonLook look_;
  ButtonShape shape_;
  QPointer<QQuickItem> labelItem_, iconItem_, trailing_;
  int iconPixels_ = 0;
  int leadingX_ = 0, leadingSize_ = 0;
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
