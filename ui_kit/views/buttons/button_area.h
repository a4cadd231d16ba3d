#pragma once

#include <QtQml/qqmlregistration.h>

#include <QPointer>

#include "ui_kit/views/buttons/press_area.h"

class OrvoIcon;
struct TextStyle;

/// A press area with a button's colours and sizes. It draws the button's box, and makes, fills and places
/// what stands in it: hundreds of buttons are made at once, and every binding of their views would count.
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
  /// It stands on a dark ground in both themes, and has the colours of the dark one.
  Q_PROPERTY(bool darkGround MEMBER darkGround_ NOTIFY styleChanged)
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
  /// A new icon fades in over the old one.
  Q_PROPERTY(bool animateIconChanges MEMBER animateIconChanges_ NOTIFY styleChanged)

  // For the button's own view.
  Q_PROPERTY(ButtonLook look READ look NOTIFY lookChanged)
  Q_PROPERTY(bool plain READ isPlain NOTIFY layoutChanged)
  /// The Text that shows the label.
  Q_PROPERTY(QQuickItem* labelItem MEMBER labelItem_ NOTIFY partsChanged)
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
  void itemChange(ItemChange change, const ItemChangeData& value) override;
  QSGNode* updatePaintNode(QSGNode* node, UpdatePaintNodeData*) override;

 private:
  bool hasGradient() const { return variant == ButtonVariant::AiGradientOutlined; }
  bool isSpinning() const { return loading() && !shape_.plain; }
  const TextStyle& labelStyle() const;
  void updateStyle();
  void updateLook();
  void updateParts();
  void layOut();

  QString label_, icon_;
  ButtonLook look_;
  ButtonShape shape_;
  bool animateIconChanges_ = false, darkGround_ = false;
  QPointer<QQuickItem> labelItem_, trailing_;
  OrvoIcon* iconItem_ = nullptr;
  QQuickItem* extras_ = nullptr;
  int iconPixels_ = 0;
  int leadingX_ = 0, leadingSize_ = 0;
  bool layingOut_ = false;
};
