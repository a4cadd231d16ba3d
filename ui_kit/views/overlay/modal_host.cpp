/*
 * Shows a view as a dialog in the middle of a window or as a sheet at its bottom, over a dimmed
 * background. open() makes the host first and the content inside it, then places the content and
 * moves the focus in. What the host holds in the window while open, its overlay handle and key
 * registrations, is given up on `closed`. Escape and a click outside go through leave(), where the
 * content may have its say, while close() ends the dialog directly.
 */
#include "ui_kit/views/overlay/modal_host.h"

#include <QKeyEvent>
#include <QPropertyAnimation>
#include <QQuickWindow>
#include <QSGRectangleNode>
#include <algorithm>
#include <cmath>

#include "ui_kit/theme/motion.h"
#include "ui_kit/views/buttons/press_area.h"
#include "ui_kit/views/overlay/create_view.h"
#include "ui_kit/views/scrolling/scroll_thumb_area.h"
#include "ui_kit/window/window_services.h"

namespace {

/// Where a button lies that destroys something, in the scene. Null without one.
QRectF destructiveButton(const QQuickItem* item) {
  if (qobject_cast<const PressArea*>(item) && item->property("destructive").toBool())
    return item->mapRectToScene(item->boundingRect());
  for (const QQuickItem* child : item->childItems())
    if (const QRectF found = destructiveButton(child); !found.isNull()) return found;
  return {};
}

}  // namespace

ModalHost::ModalHost(QQuickWindow* window, double width, bool dismissible, Position position)
    : OverlaySurface(window), width_(width), dismissible_(dismissible), position_(position) {
  setFlag(ItemHasContents);
  // Closing all popovers and menus leaves a dialog open.
  handle_ = OverlayManager::instance().push([] {});
  KeyRouter* keys = WindowServices::of(window).keys;
  wall_ = keys->addWall();
  keys_ = keys->addEarly([this](const QKeyEvent& event, bool) { return keepFocus(event); });
  if (!Motion::instance().reduced()) {
    auto* fade = new QPropertyAnimation(this, "opacity", this);
    fade->setStartValue(0.);
    fade->setEndValue(1.);
    fade->setDuration(150);
    fade->start(QAbstractAnimation::DeleteWhenStopped);
  }
  // These end with the closing and not with the destruction, which close() puts off to a later
  // turn of the event loop.
  lettingGo_ = connect(this, &OverlaySurface::closed, this, [this] {
    handle_.reset();
    wall_.reset();
    keys_.reset();
  });
}

// A surface that is destroyed while open says "closed" only after these members have gone. Whoever waits for
// the answer still hears it.
ModalHost::~ModalHost() { disconnect(lettingGo_); }

ModalHost* ModalHost::open(QQuickWindow* window, QQmlComponent& component, const QVariantMap& properties,
                           double width, bool dismissible, Position position) {
  // Comes before the constructor, which remembers the item that has the focus at that moment as
  // the one to return to.
  OverlayManager::instance().dismissAll();
  auto* host = new ModalHost(window, width, dismissible, position);
  QQuickItem* content = createView(component, host, properties);
  if (!content) {
    host->close();
    return nullptr;
  }
  // Must come before setContent(), whose placing already needs the last click to move the
  // destructive button away from it.
  if (content->property("isQuestion").toBool()) host->giveTimeToRead();
  host->setContent(content);
  if (const QVariant barrier = content->property("barrier"); barrier.isValid())
    host->barrier_ = barrier.toDouble();
  // The content gets the focus within the host unless something inside has already claimed it. A
  // focus scope gets it in any case and passes it on to its own focused item.
  if (content->isFocusScope() || !host->scopedFocusItem()) content->setFocus(true);
  host->forceActiveFocus(Qt::PopupFocusReason);
  return host;
}

void ModalHost::closeAll(QQuickWindow* window) {
  const QList<QQuickItem*> open = WindowServices::of(window).overlay->childItems();
  for (qsizetype i = open.size(); i-- > 0;)  // The newest first: each gives the focus to the one below.
    if (auto* host = qobject_cast<ModalHost*>(open[i]); host && host->dismissible_) host->close();
}

void ModalHost::giveTimeToRead() {
  reading_.begin();
  lastClick_ = WindowServices::of(window()).presses->lastPlace();
}

void ModalHost::evadeLastClick() {
  constexpr int around = 16;
  const QRectF button = destructiveButton(content());
  if (!lastClick_ || button.isNull() ||
      !button.adjusted(-around, -around, around, around).contains(*lastClick_))
    return;
  // With a button from y 300 to 340 and a click at 320, the content rises by 340 + 16 - 320 = 36.
  // The button then ends at 304, 16 above the click. At the top of the window the content stops,
  // even if that is not far enough.
  const double up = std::ceil(button.bottom() + around - lastClick_->y());
  content()->setY(std::max(0., content()->y() - up));  // Below that button there is nothing, or "Cancel".
}

bool ModalHost::takesPress(const QEvent& press) const {
  return reading_.isOver() && OverlaySurface::takesPress(press);
}

void ModalHost::place() {
  if (!content()) return;
  if (position_ == Position::Bottom) {
    // In a window 700 high a sheet gets at most 630. One that wants 800 starts at y 70.
    const double high = std::min(content()->implicitHeight(), 0.9 * height());
    content()->setSize({width(), high});
    content()->setPosition({0, height() - high});
    return;
  }
  // Leaves 24 on either side: in a window 1000 wide the content gets at most 952. The width is set
  // before the height is read, since wrapped text gets its height from its width.
  content()->setWidth(std::min(width_ > 0 ? width_ : content()->implicitWidth(), std::max(0., width() - 48)));
  content()->setHeight(std::min(std::ceil(content()->implicitHeight()), std::max(0., height() - 48)));
  content()->setPosition(
      {qRound((width() - content()->width()) / 2) * 1., qRound((height() - content()->height()) / 2) * 1.});
  // The position was just set anew from the centre, so repeated placing doesn't add one shift to
  // another.
  evadeLastClick();
}

bool ModalHost::keepFocus(const QKeyEvent& event) {
  // The focus may also be in a surface that opened after this dialog, and then that one handles
  // Tab.
  OverlaySurface* focused = focusedFromHere();
  if (!focused) {  // A view behind the dialog has asked for it.
    focused = this;
    forceActiveFocus(Qt::PopupFocusReason);
  }
  return focused->useTab(event) || event.key() == Qt::Key_Tab || event.key() == Qt::Key_Backtab;
}

void ModalHost::keyPressEvent(QKeyEvent* event) {
  if (event->key() == Qt::Key_Escape && dismissible_) return leave();
  event->setAccepted(scroll(event->key()));
}

bool ModalHost::scroll(int key) {
  // Home and End ask for a distance longer than content is likely to be, so that the view stops at
  // its end.
  constexpr int whole = 1 << 24;
  const int page = int(height() / 2);
  const QMap<int, int> distances = {{Qt::Key_Up, WheelScrolling::notch},
                                    {Qt::Key_Down, -WheelScrolling::notch},
                                    {Qt::Key_PageUp, page},
                                    {Qt::Key_PageDown, -page},
                                    {Qt::Key_Home, whole},
                                    {Qt::Key_End, -whole}};
  const QPoint distance(0, distances.value(key));
  // A key that is not in the map gives 0.
  if (distance.isNull()) return false;
  for (QQuickItem* view : findChildren<QQuickItem*>()) {
    if (!view->inherits("QQuickFlickable") || !view->isVisible()) continue;
    QWheelEvent wheel({}, {}, distance, {}, Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase, false);
    QCoreApplication::sendEvent(view, &wheel);
    // A view that doesn't accept the wheel event leaves it to the next one found.
    if (wheel.isAccepted()) return true;
  }
  return false;
}

void ModalHost::clickedOutside() {
  if (dismissible_) leave();
}

void ModalHost::leave() {
  // A content with leave() is only told; the dialog stays open until something calls close().
  if (!content() || content()->metaObject()->indexOfMethod("leave()") < 0) return close();
  QMetaObject::invokeMethod(content(), "leave");
}

QSGNode* ModalHost::updatePaintNode(QSGNode* old, UpdatePaintNodeData*) {
  auto* node = static_cast<QSGRectangleNode*>(old);
  // The node of the last frame is used again; there is none on the first call.
  if (!node) node = window()->createRectangleNode();
  node->setRect(boundingRect());
  node->setColor(QColor::fromRgbF(0, 0, 0, float(barrier_)));
  return node;
}
