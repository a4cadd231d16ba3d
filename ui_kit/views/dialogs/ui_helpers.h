#pragma once

#include <QtQml/qqmlregistration.h>

#include <QQuickItem>
#include <memory>
#include <optional>

#include "core/waiting/cancellation.h"
#include "core/waiting/task.h"
#include "ui_kit/views/menus/action_item.h"
#include "ui_kit/views/overlay/picker_popover.h"

/// A question with "Cancel" and one other button.
struct Confirmation {
  QString title = {};
  QString description = {};
  QString actionText = {};
  bool isDestructive = false;
  QString cancelText = QStringLiteral("Cancel");
  /// Takes the question back; the answer is then no.
  Cancellation retract = {};
};

/// One button of a question with several.
template <class Answer>
struct ConfirmationAction {
  QString label = {};
  Answer value = {};
  /// Enter chooses the first primary one.
  bool isPrimary = false;
  bool isDestructive = false;
};

struct TextQuestion {
  QString title = {};
  QString label = {};
  QString initialValue = {};
  QString actionText = QStringLiteral("Save");
  bool isDestructive = false;
};

/// Opens questions, dialogs and menus in the window that the person uses, without knowing it. A dialog first
/// closes the popovers and menus that are open.
///
///   if (!co_await UIHelpers::showConfirmBottomSheet({.title = "Empty the trash?", .actionText = "Empty"}))
///   co_return;
class UIHelpers : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  /// Whether the person said yes. Leaving the question is no, and so is a program without a window.
  static Task<bool> showConfirmBottomSheet(Confirmation question);

  /// The value of the chosen button; nothing when the question was left or taken back. One that isn't
  /// dismissible has to be answered.
  template <class Answer>
  static Task<std::optional<Answer>> showConfirmActions(QString title, QString description,
                                                        std::vector<ConfirmationAction<Answer>> actions,
                                                        bool dismissible = true, Cancellation retract = {}) {
    QVariantList buttons;
    for (const auto& action : actions)
      buttons << button(action.label, action.isPrimary, action.isDestructive);
    const int chosen = co_await askForButton(title, description, buttons, dismissible, retract);
    if (chosen < 0) co_return std::nullopt;
    co_return actions[size_t(chosen)].value;
  }

  /// The text without blanks at its ends, never empty; nothing when the question was left.
  static Task<std::optional<QString>> showTextInputModal(TextQuestion question);

  /// Shows any view as a dialog and returns what it closed itself with. `view` as from viewFile().
  static Task<QVariant> showAdaptiveModal(QUrl view, QVariantMap properties, double width,
                                          bool dismissible = true, Cancellation retract = {});

  /// Opens a menu below `anchor`. Nothing happens when the anchor has no place on screen.
  static void showActionMenu(ActionGroups groups, QQuickItem* anchor, std::function<void()> onClosed = {});
  /// Opens a menu below a place in window coordinates.
  static void showActionMenu(ActionGroups groups, QRectF target, std::function<void()> onClosed = {});

  /// Opens a view, as from viewFile(), as a picker below `anchor`. It closes itself with close().
  static void showAdaptivePicker(const QUrl& view, QVariantMap properties, QQuickItem* anchor, double width,
                                 PickerPopover::Alignment alignment = PickerPopover::TopRight,
                                 std::function<void()> onClosed = {});
  /// Opens a view above a point in the window of `context`. The popover is gone once it has closed.
  static PickerPopover* showAnchoredPopoverAtPoint(
      const QUrl& view, QVariantMap properties, QQuickItem* context, QPointF point, bool tapRegion = false,
      double maximumWidth = std::numeric_limits<double>::infinity());

  static void showErrorSnackBar(const QString& message);

  /// For the views inside: closes the dialog, sheet or popover that holds `view`.
  Q_INVOKABLE static void close(QQuickItem* view, const QVariant& answer = {});

  /// For tests of what asks: answers in place of a person while the result lives. The function gets a
  /// question's title and gives the label of a button or the text to enter; nothing leaves the question.
  using Answers = std::function<std::optional<QString>(const QString& title)>;
  [[nodiscard]] static std::shared_ptr<void> answerWith(Answers answers);

 private:
  static QVariantMap button(const QString& label, bool primary, bool destructive);
  static Task<int> askForButton(QString title, QString description, QVariantList buttons, bool dismissible,
                                Cancellation retract);
};
