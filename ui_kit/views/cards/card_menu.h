#pragma once

#include <QJSValue>
#include <QObject>
#include <QQuickItem>

class ActionPopover;

/// The menu of a row in a long list: its entries and its popover are made when it opens.
class CardMenu : public QObject {
  Q_OBJECT

 public:
  /// The entries as an ActionPopover takes them, or a function that returns them.
  QJSValue actions() const { return actions_; }
  void setActions(const QJSValue& actions) { actions_ = actions; }
  /// Whether there are entries. A function is taken at its word.
  bool isOffered() const;
  bool isShown() const;

  /// Opens below the menu's button, or closes again.
  void toggleBelow(QQuickItem* button);
  /// Opens at a place in the window.
  void openAt(QQuickItem* card, QPointF place);

 Q_SIGNALS:
  void shownChanged();

 private:
  ActionPopover* popover();
  void fill();

  QJSValue actions_;
  ActionPopover* popover_ = nullptr;
};
