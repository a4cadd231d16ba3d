/*
 * Turns questions into awaited results and opens menus and pickers that free themselves. The
 * questions first ask answersForTests and otherwise go through showAdaptiveModal(), which waits
 * until the host's closed() signal brings a value. An invalid QVariant stands for a question that
 * was left or never shown, and each caller translates it into its own no. Menus, pickers and
 * popovers have no result to wait for: showOnce() ties their lifetime to closed(). Views inside
 * end either kind with close().
 */
#include "ui_kit/views/dialogs/ui_helpers.h"

#include <QQuickWindow>

#include "core/waiting/shared_result.h"
#include "ui_kit/views/menus/action_popover.h"
#include "ui_kit/views/overlay/adaptive_picker.h"
#include "ui_kit/views/overlay/create_view.h"
#include "ui_kit/views/overlay/modal_host.h"
#include "ui_kit/views/toasts/orvo_toast.h"
#include "ui_kit/window/window_services.h"

namespace {

// Weak, so that the answers end by themselves when the test lets go of the pointer that
// answerWith() returned.
std::weak_ptr<UIHelpers::Answers> answersForTests;

constexpr double dialogWidth = 375;

/// Shows a popover that nobody else keeps.
void showOnce(PickerPopover* popover, std::function<void()> onClosed) {
  QObject::connect(popover, &PickerPopover::closed, popover, [popover, onClosed = std::move(onClosed)] {
    // Deletion waits for the event loop, since the popover is still emitting this signal.
    popover->deleteLater();
    if (onClosed) onClosed();
  });
  popover->show();
}

void openMenu(ActionPopover* menu, ActionGroups groups, std::function<void()> onClosed) {
  menu->setGroups(std::move(groups));
  showOnce(menu, std::move(onClosed));
  // A menu that didn't come up may never emit closed(), which showOnce() relies on to free it.
  // Asking twice for deletion does no harm.
  if (!menu->isShown()) menu->deleteLater();
}

}  // namespace

std::shared_ptr<void> UIHelpers::answerWith(Answers answers) {
  auto kept = std::make_shared<Answers>(std::move(answers));
  answersForTests = kept;
  return kept;
}

Task<QVariant> UIHelpers::showAdaptiveModal(QUrl view, QVariantMap properties, double width, bool dismissible,
                                            Cancellation retract) {
  QQuickWindow* window = WindowServices::currentWindow();
  QQmlEngine* engine = window ? engineOf(window) : nullptr;
  // Without a window or engine, or with a question already taken back, the caller gets the same
  // invalid value as from one that was left.
  if (!engine || retract.isCancelled()) co_return QVariant();
  QQmlComponent component(engine, view);
  // The host may be destroyed during the wait, and the QPointer then turns null for the cancel
  // callback below.
  QPointer<ModalHost> host = ModalHost::open(window, component, properties, width, dismissible);
  if (!host) co_return QVariant();
  SharedResult<QVariant> answer;
  // The lambda's copy and the one awaited below share one result, so set() here lets the coroutine
  // go on.
  QObject::connect(host, &OverlaySurface::closed, [answer](const QVariant& value) { answer.set(value); });
  // Held in a local across the wait, so that the registration lasts as long as the question does.
  const auto registration = retract.onCancel([host] {
    if (host) host->close();
  });
  co_return co_await answer;
}

Task<bool> UIHelpers::showConfirmBottomSheet(Confirmation question) {
  // No label at all compares unequal to the button's text, so it gives false.
  if (const auto answers = answersForTests.lock())
    co_return (*answers)(question.title) == question.actionText;
  const QVariantMap properties{{"title", question.title},
                               {"description", question.description},
                               {"actionText", question.actionText},
                               {"cancelText", question.cancelText},
                               {"destructive", question.isDestructive}};
  const QVariant answer = co_await showAdaptiveModal(viewFile("Kit", "ConfirmationModal"), properties,
                                                     dialogWidth, true, question.retract);
  co_return answer.toBool();
}

QVariantMap UIHelpers::button(const QString& label, bool primary, bool destructive) {
  return {{"label", label}, {"primary", primary}, {"destructive", destructive}};
}

Task<int> UIHelpers::askForButton(QString title, QString description, QVariantList buttons, bool dismissible,
                                  Cancellation retract) {
  if (const auto answers = answersForTests.lock()) {
    const auto label = (*answers)(title);
    for (int i = 0; i < buttons.size(); i++)
      if (label && buttons[i].toMap()["label"] == *label) co_return i;
    // A label that no button has counts as leaving the question, just as no label does.
    co_return -1;
  }
  const QVariantMap properties{
      {"title", title}, {"description", description}, {"actions", buttons}, {"dismissible", dismissible}};
  const QVariant answer = co_await showAdaptiveModal(viewFile("Kit", "ConfirmationModal"), properties,
                                                     dialogWidth, dismissible, retract);
  // toInt() of an invalid value is 0, which would be the first button, hence the check and the -1.
  co_return answer.isValid() ? answer.toInt() : -1;
}

Task<std::optional<QString>> UIHelpers::showTextInputModal(TextQuestion question) {
  if (const auto answers = answersForTests.lock()) co_return (*answers)(question.title);
  const QVariantMap properties{{"title", question.title},
                               {"label", question.label},
                               {"initialValue", question.initialValue},
                               {"actionText", question.actionText},
                               {"destructive", question.isDestructive}};
  const QVariant answer =
      co_await showAdaptiveModal(viewFile("Kit", "TextInputModal"), properties, dialogWidth);
  // Tells a question that was left from an empty text, since toString() gives an empty string for
  // both.
  if (!answer.isValid()) co_return std::nullopt;
  co_return answer.toString();
}

void UIHelpers::showActionMenu(ActionGroups groups, QQuickItem* anchor, std::function<void()> onClosed) {
  if (!anchor || !anchor->window()) return;
  auto* menu = new ActionPopover;
  menu->setAnchor(anchor);
  openMenu(menu, std::move(groups), std::move(onClosed));
}

void UIHelpers::showActionMenu(ActionGroups groups, QRectF target, std::function<void()> onClosed) {
  auto* menu = new ActionPopover;
  menu->setTargetRect(target);
  openMenu(menu, std::move(groups), std::move(onClosed));
}

void UIHelpers::showAdaptivePicker(const QUrl& view, QVariantMap properties, QQuickItem* anchor, double width,
                                   PickerPopover::Alignment alignment, std::function<void()> onClosed) {
  if (!anchor || !WindowServices::currentWindow()) return;
  auto* picker = new AdaptivePicker;
  picker->setAnchor(anchor);
  picker->setAlignment(alignment);
  picker->setWidth(width);
  // It may stay open after a choice, and whoever has chosen goes on with what lies behind it.
  picker->setProperty("tapRegion", true);
  picker->setContent(view, std::move(properties));
  showOnce(picker, std::move(onClosed));
}

PickerPopover* UIHelpers::showAnchoredPopoverAtPoint(const QUrl& view, QVariantMap properties,
                                                     QQuickItem* context, QPointF point, bool tapRegion,
                                                     double maximumWidth) {
  auto* popover = new PickerPopover;
  popover->setAnchor(context);
  // A rectangle without size makes the point itself the target, and the offset shifts the popover
  // up by 8.
  popover->setTargetRect({point, QSizeF()});
  popover->setProperty("offset", QPointF(0, -8));
  popover->setProperty("minimumWidth", 0);
  popover->setProperty("maximumWidth", maximumWidth);
  popover->setProperty("tapRegion", tapRegion);
  popover->setContent(view, std::move(properties));
  showOnce(popover, {});
  return popover;
}

void UIHelpers::showErrorSnackBar(const QString& message) {
  OrvoToast::show(message, {.type = OrvoToastType::Error});
}

void UIHelpers::close(QQuickItem* view, const QVariant& answer) {
  // A view that lies in no surface is left alone.
  if (OverlaySurface* surface = OverlaySurface::around(view)) surface->close(answer);
}
