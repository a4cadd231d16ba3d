#pragma once

#include "ui_kit/views/cards/row_area.h"

class OrvoIcon;

/// What a card of a list shows and where. See BaseCard.
class CardArea : public RowArea {
  Q_OBJECT
  QML_ELEMENT
  /// The keyboard's place or the current item: drawn like a selection.
  Q_PROPERTY(bool isHighlighted MEMBER isHighlighted_ NOTIFY highlightedChanged)
  /// A selected card shows a check in place of a fill.
  Q_PROPERTY(bool selectionMode MEMBER selectionMode_ NOTIFY selectionModeChanged)
  Q_PROPERTY(bool isDeleted MEMBER isDeleted_ NOTIFY deletedChanged)
  Q_PROPERTY(int titleMaxLines MEMBER titleMaxLines_ NOTIFY rowChanged)
  /// Its matches are marked in the title, which then is one line.
  Q_PROPERTY(QString searchQuery MEMBER searchQuery_ NOTIFY rowChanged)
  Q_PROPERTY(QQmlListProperty<QObject> subtitle READ subtitle CONSTANT)
  /// A menu button of the caller's own, made and shown when the pointer comes.
  Q_PROPERTY(QQmlComponent* hoverMenu MEMBER hoverMenu_ NOTIFY rowChanged)
  /// The surface on which the card lies.
  Q_PROPERTY(QColor backgroundColor MEMBER backgroundColor_ NOTIFY rowChanged)
  Q_PROPERTY(bool showActionsButton MEMBER showActionsButton_ NOTIFY rowChanged)

  // For the buttons that show under the pointer.
  Q_PROPERTY(bool offersButton READ offersButton NOTIFY rowChanged)
  Q_PROPERTY(QColor fill READ fill NOTIFY lookChanged)

 public:
  explicit CardArea(QQuickItem* parent = nullptr);

  QQmlListProperty<QObject> subtitle() { return subtitle_.views(); }
  bool offersButton() const { return showActionsButton_ && offersMenu(); }
  QColor fill() const override;

 Q_SIGNALS:
  void highlightedChanged();
  void selectionModeChanged();
  void deletedChanged();

 protected:
  void updateParts() override;
  void placeParts() override;

 private:
  int titleMaxLines_ = 1;
  QString searchQuery_;
  RowSlot subtitle_;
  QQmlComponent* hoverMenu_ = nullptr;
  bool isHighlighted_ = false, selectionMode_ = false, isDeleted_ = false, showActionsButton_ = false;
  QColor backgroundColor_;

  // Made when they are first needed.
  OrvoIcon* check_ = nullptr;
  QQuickItem* match_ = nullptr;
  QQuickItem* deletedTag_ = nullptr;
  QQuickItem* buttons_ = nullptr;
};
