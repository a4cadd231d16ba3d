/*
 * Numbers up to nine menu entries, shows the numbers while Ctrl is held and triggers an entry on
 * Ctrl with its digit. An object is in mounted() and listens for keys while it is visible in a
 * window and has actions. Several can be mounted at once, so handleKey() first asks listener()
 * whether this one is to act. The hold_ timer delays the numbers; releasing Ctrl, a change of the
 * window's activity or a newer arrival hides them.
 */
#include "ui_kit/views/onboarding/menu_index_keys.h"

#include <QKeyEvent>
#include <algorithm>

#include "ui_kit/views/overlay/modal_host.h"
#include "ui_kit/window/window_services.h"

namespace {

constexpr int holdTime = 300, mostNumbers = 9;

/// Everything on a screen now, the newest last.
QList<MenuIndexKeys*>& mounted() {
  static QList<MenuIndexKeys*> list;
  return list;
}

// Walks from the last surface back. If the item's own surface comes first, no dialog lies over it;
// if a visible ModalHost does, it is covered. An item outside the overlay is behind any visible
// dialog.
bool isBehindDialog(const QQuickItem* item) {
  const QList<QQuickItem*> surfaces = WindowServices::of(item->window()).overlay->childItems();
  for (auto surface = surfaces.rbegin(); surface != surfaces.rend(); surface++) {
    if ((*surface)->isAncestorOf(item)) return false;
    if (qobject_cast<ModalHost*>(*surface) && (*surface)->isVisible()) return true;
  }
  return false;
}

/// The newest that no dialog covers. A toolbar may come up behind a dialog that is already open.
const MenuIndexKeys* listener() {
  const auto found = std::find_if_not(mounted().rbegin(), mounted().rend(), isBehindDialog);
  return found == mounted().rend() ? nullptr : *found;
}

}  // namespace

MenuIndexKeys::MenuIndexKeys(QQuickItem* parent) : QQuickItem(parent) {
  hold_.setSingleShot(true);
  hold_.setInterval(holdTime);
  connect(&hold_, &QTimer::timeout, this, [this] { setShowing(true); });
}

void MenuIndexKeys::setActions(const QList<bool>& actions) {
  if (actions == actions_) return;
  actions_ = actions;
  mountOrUnmount();
  Q_EMIT actionsChanged();
  Q_EMIT numbersChanged();
}

// The list holds plain pointers, so this one must leave before it dangles.
MenuIndexKeys::~MenuIndexKeys() { mounted().removeOne(this); }

void MenuIndexKeys::itemChange(ItemChange change, const ItemChangeData& value) {
  QQuickItem::itemChange(change, value);
  if (change == ItemSceneChange || change == ItemVisibleHasChanged) mountOrUnmount();
}

void MenuIndexKeys::mountOrUnmount() {
  const bool onScreen = window() && isVisible() && !actions_.isEmpty();
  // keys_ also tells whether this is mounted, which makes repeated calls harmless.
  if (onScreen == (keys_ != nullptr)) return;
  if (!onScreen) {
    keys_.reset();
    // window() may be null by now, so the window it was connected to is kept in window_.
    disconnect(window_, nullptr, this, nullptr);
    mounted().removeOne(this);
    return hideNumbers();
  }
  // They no longer hear that Ctrl is released.
  for (MenuIndexKeys* older : QList(mounted())) older->hideNumbers();
  // The end of the list is where listener() starts to look.
  mounted().append(this);
  window_ = window();
  keys_ = WindowServices::of(window()).keys->addEarly(
      [this](const QKeyEvent& event, bool typing) { return handleKey(event, typing); });
  // The release of a key that was held while the person went to another window never arrives.
  connect(window(), &QWindow::activeChanged, this, &MenuIndexKeys::hideNumbers);
}

void MenuIndexKeys::hideNumbers() {
  hold_.stop();
  setShowing(false);
}

// Indices of the first nine true actions: true, false, true gives 0 and 2, so the digit 2 triggers
// index 2.
QList<int> MenuIndexKeys::numbered() const {
  QList<int> indices;
  for (int i = 0; i < actions_.size() && indices.size() < mostNumbers; i++)
    if (actions_[i]) indices << i;
  return indices;
}

QList<int> MenuIndexKeys::numbers() const {
  // One number per action, where 0 means none: true, false, true gives 1, 0, 2 while showing.
  QList<int> numbers(actions_.size(), 0);
  if (!showing_) return numbers;
  const QList<int> indices = numbered();
  for (int i = 0; i < indices.size(); i++) numbers[indices[i]] = i + 1;
  return numbers;
}

void MenuIndexKeys::setShowing(bool showing) {
  if (showing == showing_) return;
  showing_ = showing;
  Q_EMIT numbersChanged();
}

bool MenuIndexKeys::handleKey(const QKeyEvent& event, bool typing) {
  // Repeats of a held Ctrl would restart the timer and could keep it from running out.
  if (event.isAutoRepeat() || listener() != this) return false;
  if (event.key() == Qt::Key_Control) {
    event.type() == QEvent::KeyPress ? hold_.start() : hideNumbers();
    return false;
  }
  if (event.type() != QEvent::KeyPress) return false;
  // A shortcut typed quickly, such as Ctrl+C, ends the wait before the numbers come up.
  hold_.stop();
  const bool isDigit = event.key() >= Qt::Key_1 && event.key() <= Qt::Key_9;
  // The modifiers must be Ctrl and nothing else, so Ctrl+Shift with a digit is left to others.
  if (!isDigit || typing || event.modifiers() != Qt::ControlModifier) {
    setShowing(false);
    return false;
  }
  const QList<int> indices = numbered();
  const int place = event.key() - Qt::Key_1;
  // With three numbered entries, Ctrl+5 isn't used up here.
  if (place >= indices.size()) return false;
  setShowing(false);
  Q_EMIT triggered(indices[place]);  // It may close, and delete, the menu.
  return true;
}
