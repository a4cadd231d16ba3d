#pragma once

#include <QtQml/qqmlregistration.h>

#include <QJSValue>
#include <QObject>
#include <QQuickItem>

class ActionPopover;

/// The menu of a row in a long list: its entries and its popover are made when it opens.
class CardMenu : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// The entries as an ActionPopover takes them, or a function that returns them.
  Q_PROPERTY(QJSValue actions READ actions WRITE setActions NOTIFY actionsChanged)
  Q_PROPERTY(bool offered READ isOffered NOTIFY actionsChanged)
  Q_PROPERTY(bool shown READ isShown NOTIFY shownChanged)

 public:
  QJSValue actions() const { return actions_; }
  void setActions(const QJSValue& actions);
  /// Whether there are entries. A function is taken at its word.
  bool isOffered() const;
  bool isShown() const;

  /// Opens below the menu's button, or closes again.
  Q_INVOKABLE void toggleBelow(QQuickItem* button);
  /// Opens at a place in the window.
  Q_INVOKABLE void openAt(QQuickItem* card, QPointF place);

 Q_SIGNALS:
  void actionsChanged();
  void shownChanged();

 private:
  ActionPopover* popover();
  void fill();

  QJSValue actions_;
  ActionPopover* popover_ = nullptr;
};
