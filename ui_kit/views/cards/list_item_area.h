#pragma once

#include "ui_kit/views/cards/row_area.h"

/// What a light row of a list shows and where. See BaseListItem.
class ListItemArea : public RowArea {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QString subtitle MEMBER subtitle_ NOTIFY rowChanged)
  /// Shown at the end when it is at least 1 and nothing else stands there.
  Q_PROPERTY(int count MEMBER count_ NOTIFY rowChanged)
  Q_PROPERTY(QColor selectedColor MEMBER selectedColor_ NOTIFY rowChanged)
  /// The surface on which the row lies.
  Q_PROPERTY(QColor baseColor MEMBER baseColor_ NOTIFY rowChanged)
  Q_PROPERTY(int radius MEMBER radius_ NOTIFY rowChanged)
  Q_PROPERTY(bool actionsEnabled MEMBER actionsEnabled_ NOTIFY rowChanged)

  // For the row's own view.
  Q_PROPERTY(QQuickItem* subtitleItem MEMBER subtitleItem_ NOTIFY rowChanged)
  Q_PROPERTY(QQuickItem* countItem MEMBER countItem_ NOTIFY rowChanged)
  Q_PROPERTY(bool showsButton READ showsButton NOTIFY lookChanged)
  Q_PROPERTY(QColor hoverFill READ hoverFill NOTIFY lookChanged)

 public:
  explicit ListItemArea(QQuickItem* parent = nullptr);

  bool showsButton() const { return isActive() && offersMenu(); }
  QColor hoverFill() const;

 protected:
  QColor fill() const override;
  double cornerRadius() const override { return radius_; }
  bool offersMenu() const override { return actionsEnabled_ && RowArea::offersMenu(); }
  void updateParts() override;
  void placeParts() override;

 private:
  QString subtitle_;
  int count_ = 0;
  QColor selectedColor_, baseColor_;
  int radius_ = 8;
  bool actionsEnabled_ = true;
  QQuickItem* subtitleItem_ = nullptr;
  QQuickItem* countItem_ = nullptr;
  QQuickItem* button_ = nullptr;  // Made when the pointer first comes.
};
