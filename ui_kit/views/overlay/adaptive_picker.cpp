/*
 * Opens a picker beside its anchor, or as a bottom sheet when the anchor still has no size one
 * frame later. show() opens it at once or waits for that frame, and showAfterFrame() then decides.
 * Popover and sheet differ in their frame, but fill() puts the same view into the slot of either.
 */
#include "ui_kit/views/overlay/adaptive_picker.h"

#include <QQuickWindow>

#include "ui_kit/views/content_box.h"
#include "ui_kit/views/overlay/create_view.h"
#include "ui_kit/views/overlay/modal_host.h"

AdaptivePicker::AdaptivePicker(QObject* parent) : PickerPopover(parent) {
  alignment_ = TopRight;
  offset_ = {0, 4};
}

bool AdaptivePicker::anchorIsLaidOut() const {
  const QQuickItem* beside = anchor();
  return beside && beside->window() && beside->width() > 0 && beside->height() > 0;
}

void AdaptivePicker::show() {
  if (isShown() || waiting_) return;
  if (anchorIsLaidOut()) return PickerPopover::show();
  QQuickWindow* on = window();
  if (!on) return;
  waiting_ = true;  // Its anchor may get its place with the next frame.
  // Queued, so that the slot runs after the signal's emission has returned; single-shot, so that
  // later frames don't call it again.
  connect(on, &QQuickWindow::afterAnimating, this, &AdaptivePicker::showAfterFrame,
          Qt::ConnectionType(Qt::QueuedConnection | Qt::SingleShotConnection));
  // An idle window draws no frame by itself, and the wait would not end.
  on->update();
}

void AdaptivePicker::showAfterFrame() {
  waiting_ = false;
  if (anchorIsLaidOut()) return PickerPopover::show();
  if (anchor()) showSheet();
  // Nothing opened, so whoever waits for the picker's end hears of it here.
  if (!isShown()) Q_EMIT closed();
}

void AdaptivePicker::fill(const QQuickItem* frame) {
  auto* slot = frame->property("slot").value<ContentBox*>();
  slot->setContent(PickerPopover::makeContent(slot));
}

void AdaptivePicker::showSheet() {
  QQuickWindow* on = window();
  if (!on || !content_) return;
  QQmlComponent frame(engineOf(on), viewFile("Kit", "BaseBottomSheet"));
  auto* sheet = ModalHost::open(on, frame, {}, 0, true, ModalHost::Position::Bottom);
  if (!sheet) return;
  adopt(sheet);
  fill(sheet->content());
  Q_EMIT shownChanged();
}

QQuickItem* AdaptivePicker::makeContent(QQuickItem* parent) {
  QQmlComponent frame(engineOf(parent->window()), viewFile("Kit", "PickerPopoverContent"));
  QQuickItem* surface = createView(frame, parent, {{"contentWidth", width_}});
  if (surface) fill(surface);
  return surface;
}
