#pragma once

#include <QtQml/qqmlregistration.h>

#include <QPointer>
#include <QQuickItem>

#include "ui_kit/window/key_router.h"

/// Where Tab leads: everything in a view that keys can use, in its order. Fields and sliders, and buttons
/// too, though a click gives them no focus. A text and a list that is walked with the arrow keys are one stop
/// each. Menu bars are passed by, as they have keys of their own, and so is what says `isPassedByTab`.
namespace TabStops {

QList<QQuickItem*> in(const QQuickItem& view);
/// The place of the stop that has the focus, or of the one around what has it. -1 for none.
qsizetype focused(const QList<QQuickItem*>& stops);
/// Shows that it has the focus, and scrolls it into sight.
void giveFocus(QQuickItem* stop, Qt::FocusReason reason);
/// Answers Tab and Shift+Tab: the focus goes round the view. False for other keys, and when there is nothing.
bool useTab(const QQuickItem& view, const QKeyEvent& event);

}  // namespace TabStops

/// Keeps Tab in what has the focus together. There Enter and Space are for the button that has it.
class TabRound : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT

 public:
  TabRound() { setFlag(ItemIsFocusScope); }

 protected:
  void itemChange(ItemChange change, const ItemChangeData& value) override;

 private:
  bool useKey(const QKeyEvent& key);

  KeyRouter::Registration keys_;
};

/// Tab on the pages of a window. Escape leads back to where one came from, and so does a click on something
/// else: the next key is none for a button that was left.
class TabWalk : public QObject {
  Q_OBJECT

 public:
  explicit TabWalk(QQuickWindow* window);

 private:
  bool step(const QKeyEvent& key);
  bool leave();

  QQuickWindow* window_;
  QPointer<QQuickItem> stop_;  ///< To which the walk has led,
  QPointer<QQuickItem> from_;  ///< and what had the focus before it.
  KeyRouter::Registration tab_, escape_;
};
