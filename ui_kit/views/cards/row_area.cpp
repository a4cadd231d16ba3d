/*
 * Runs what list rows have in common: updating, layout, the menu, selection and the mouse. Changes
 * of properties, menu or theme end in refresh, which calls the subclass's updateParts and
 * placeParts, asks for a repaint and then emits lookChanged. Nothing of this happens before the
 * component is complete, when componentComplete does it once for all properties set until then. A
 * change of size, or of a part beside the title, only lays out again.
 */
#include "ui_kit/views/cards/row_area.h"

#include "ui_kit/theme/theme.h"
#include "ui_kit/views/rounded_box.h"
#include "ui_kit/window/speech.h"

RowArea::RowArea(QQuickItem* parent)
    : PressArea(parent), leading_(this, [this] { layOut(); }), trailing_(this, [this] { layOut(); }) {
  // Without this flag Qt Quick never calls updatePaintNode.
  setFlag(ItemHasContents);
  setAcceptedMouseButtons(Qt::LeftButton | Qt::RightButton);
  for (const auto changed :
       {&RowArea::titleChanged, &RowArea::selectedChanged, &RowArea::rowChanged, &RowArea::activeChanged})
    connect(this, changed, this, &RowArea::refresh);
  // Also where the keys of a list choose it, which then has no focus of its own.
  connect(this, &RowArea::selectedChanged, this, [this] {
    // componentComplete looks for the list itself, once the row has its parents.
    if (!isComponentComplete()) return;
    followList();
    if (isSelected_) Speech::tellFocus(this);
  });
  connect(&menu_, &CardMenu::shownChanged, this, &RowArea::activeChanged);
  connect(&Theme::instance(), &Theme::changed, this, &RowArea::refresh);
}

void RowArea::setHorizontalPadding(int padding) {
  horizontalPadding_ = padding;
  Q_EMIT rowChanged();
}

void RowArea::setActions(const QJSValue& actions) {
  menu_.setActions(actions);
  Q_EMIT rowChanged();
}

void RowArea::openMenu() {
  if (isUsable() && offersMenu()) menu_.openAt(this, mapToScene(boundingRect().center()));
}

void RowArea::setUnderPointer(bool underPointer) {
  if (underPointer == underPointer_) return;
  underPointer_ = underPointer;
  Q_EMIT activeChanged();
  // Carries isActive, not the pointer's state: when the pointer leaves a row with an open menu,
  // this still says true.
  Q_EMIT hoverChanged(isActive());
}

QColor RowArea::titleColor() const {
  return titleColor_.isValid() ? titleColor_ : Theme::instance().textPrimary();
}

void RowArea::refresh() {
  if (!isComponentComplete()) return;
  updateParts();
  layOut();
  update();
  Q_EMIT lookChanged();
}

void RowArea::layOut() {
  if (!isComponentComplete() || layingOut_) return;
  layingOut_ = true;  // What is placed may change its size.
  placeParts();
  layingOut_ = false;
}

void RowArea::fit(double partsHeight) {
  setImplicitHeight(partsHeight + 2 * padding_);
  // Uses the real height, which differs from the implicit one where the row was given its own.
  // Parts 20 high with padding 8 ask for 36 and start at 8, but in a row set to 48 they start at
  // 14.
  middle_ = height() / 2;
}

void RowArea::write(QQuickItem* text, const QString& content, const TextStyle& style, const QColor& color) {
  text->setProperty("font", style.font);
  text->setProperty("lineHeight", style.lineHeight);
  text->setProperty("color", color);
  text->setProperty("text", content);
}

void RowArea::place(QQuickItem* part, double x, QSizeF size) const {
  if (!part) return;
  part->setSize(size);
  part->setPosition({x, topOf(size.height())});
}

void RowArea::followList() {
  // The old connection goes first, so selecting a row again doesn't announce it twice. Only a
  // selected row listens to its list.
  disconnect(listFocus_);
  list_ = isSelected_ ? parentItem() : nullptr;
  while (list_ && !list_->inherits("QQuickItemView")) list_ = list_->parentItem();
  if (!list_) return;
  listFocus_ = connect(list_, &QQuickItem::activeFocusChanged, this, [this](bool hasFocus) {
    if (hasFocus) Speech::tellFocus(this);
    update();
  });
}

void RowArea::componentComplete() {
  PressArea::componentComplete();
  followList();
  refresh();
}

void RowArea::geometryChange(const QRectF& now, const QRectF& before) {
  PressArea::geometryChange(now, before);
  // A mere move, as in scrolling, needs no new layout.
  if (now.size() != before.size()) layOut();
}

void RowArea::itemChange(ItemChange change, const ItemChangeData& value) {
  PressArea::itemChange(change, value);
  if (change == ItemDevicePixelRatioHasChanged) update();
}

void RowArea::mousePressEvent(QMouseEvent* event) {
  if (event->button() == Qt::LeftButton) return PressArea::mousePressEvent(event);
  // A press that isn't accepted goes on to the items behind, and its release doesn't come here.
  // That is why mouseReleaseEvent opens the menu without asking again whether there is one.
  event->setAccepted(isUsable() && offersMenu());
}

void RowArea::mouseMoveEvent(QMouseEvent* event) {
  if (event->buttons() & Qt::LeftButton) PressArea::mouseMoveEvent(event);
}

void RowArea::mouseReleaseEvent(QMouseEvent* event) {
  if (event->button() == Qt::LeftButton) return PressArea::mouseReleaseEvent(event);
  // Letting go outside the row opens nothing.
  if (contains(event->position())) menu_.openAt(this, event->scenePosition());
}

QSGNode* RowArea::updatePaintNode(QSGNode* node, UpdatePaintNodeData*) {
  // The ring marks the selected row while its list has the focus, which is why followList repaints
  // on focus changes.
  const QColor ring = hasKeys() ? Theme::instance().textSecondary() : QColor(Qt::transparent);
  return RoundedBox{.radius = cornerRadius(), .fill = fill(), .border = ring}.node(window(), node,
                                                                                   boundingRect());
}
