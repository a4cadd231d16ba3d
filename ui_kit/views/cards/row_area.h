#pragma once

#include <QtQml/qqmlregistration.h>

#include <QPointer>
#include <cmath>
#include <optional>

#include "ui_kit/tokens/text_styles.h"
#include "ui_kit/views/buttons/press_area.h"
#include "ui_kit/views/cards/card_menu.h"
#include "ui_kit/views/cards/row_slot.h"

/// The base of list rows: title, what stands before and after it, fill, and the menu that a right click
/// opens. Like ButtonArea, rows fill and place their parts themselves: lists make them while they scroll.
class RowArea : public PressArea {
  Q_OBJECT
  QML_ANONYMOUS
  // What a row is has signals of its own, so that its looks may depend on it without a binding loop.
  Q_PROPERTY(QString title MEMBER title_ NOTIFY titleChanged)
  Q_PROPERTY(bool isSelected MEMBER isSelected_ NOTIFY selectedChanged)
  Q_PROPERTY(TextStyle titleStyle MEMBER titleStyle_ NOTIFY rowChanged)
  Q_PROPERTY(QColor titleColor MEMBER titleColor_ NOTIFY rowChanged)
  Q_PROPERTY(QQmlListProperty<QObject> leading READ leading CONSTANT)
  Q_PROPERTY(QQmlListProperty<QObject> trailing READ trailing CONSTANT)
  Q_PROPERTY(int padding MEMBER padding_ NOTIFY rowChanged)
  /// Replaces the padding at the left and at the right.
  Q_PROPERTY(int horizontalPadding READ horizontalPadding WRITE setHorizontalPadding NOTIFY rowChanged)
  /// The menu's entries, group by group, or a function that returns them: long lists then make them only for
  /// the row whose menu opens.
  Q_PROPERTY(QJSValue actions READ actions WRITE setActions NOTIFY rowChanged)

  // For the row's own view.
  Q_PROPERTY(QQuickItem* titleItem MEMBER titleItem_ NOTIFY rowChanged)
  Q_PROPERTY(bool underPointer READ isUnderPointer WRITE setUnderPointer NOTIFY activeChanged)
  /// Under the pointer, or its menu is open.
  Q_PROPERTY(bool active READ isActive NOTIFY activeChanged)

 public:
  explicit RowArea(QQuickItem* parent = nullptr);

  QQmlListProperty<QObject> leading() { return leading_.views(); }
  QQmlListProperty<QObject> trailing() { return trailing_.views(); }
  int horizontalPadding() const { return horizontalPadding_.value_or(padding_); }
  void setHorizontalPadding(int padding);
  QJSValue actions() const { return menu_.actions(); }
  void setActions(const QJSValue& actions);
  bool isUnderPointer() const { return underPointer_; }
  void setUnderPointer(bool underPointer);
  bool isActive() const { return underPointer_ || menu_.isShown(); }

  /// Opens the menu, as a right click does.
  Q_INVOKABLE void openMenu();
  /// Opens the menu below its button, or closes it.
  Q_INVOKABLE void toggleMenu(QQuickItem* button) { menu_.toggleBelow(button); }

 Q_SIGNALS:
  void titleChanged();
  void selectedChanged();
  void rowChanged();
  void activeChanged();
  /// Anything that the row's looks depend on, the theme too.
  void lookChanged();
  /// The pointer came or left.
  void hoverChanged(bool active);

 protected:
  virtual QColor fill() const = 0;
  virtual double cornerRadius() const { return 8; }
  virtual bool offersMenu() const { return menu_.isOffered(); }
  /// Gives the parts their texts and colours, and makes those that are needed for the first time.
  virtual void updateParts() = 0;
  /// Places the parts, after it has told `fit` how high they are.
  virtual void placeParts() = 0;

  void refresh();
  void layOut();
  /// Whether the keys stand on it: it is selected in a list that has the focus.
  bool hasKeys() const { return isSelected_ && list_ && list_->hasActiveFocus(); }
  /// One of the row's texts, which are plain Texts with a fixed line height.
  static void write(QQuickItem* text, const QString& content, const TextStyle& style, const QColor& color);
  /// Makes the row as high as its parts need, and remembers where their middle lies.
  void fit(double partsHeight);
  /// Where something of this height begins that stands in the row's middle.
  double topOf(double height) const { return std::round(middle_ - height / 2); }
  void place(QQuickItem* part, double x, QSizeF size) const;
  QColor titleColor() const;

  void componentComplete() override;
  void geometryChange(const QRectF& now, const QRectF& before) override;
  void itemChange(ItemChange change, const ItemChangeData& value) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  QSGNode* updatePaintNode(QSGNode* node, UpdatePaintNodeData*) override;

  QString title_;
  TextStyle titleStyle_;
  QQuickItem* titleItem_ = nullptr;
  bool isSelected_ = false;
  int padding_ = 8;
  RowSlot leading_, trailing_;
  CardMenu menu_;

 private:
  void followList();

  QPointer<QQuickItem> list_;  ///< in which it is selected
  QMetaObject::Connection listFocus_;
  QColor titleColor_;
  std::optional<int> horizontalPadding_;
  bool underPointer_ = false;
  bool layingOut_ = false;
  double middle_ = 0;
};
