/*
 * Puts Cut, Copy, Paste and Select all as a last group below the caller's entries and shows the
 * menu. What is enabled is decided once, from the field's state at opening. The field is reached
 * through property and method names, so a TextEdit and a TextInput both work.
 */
#include "ui_kit/views/inputs/field_menu.h"

#include "ui_kit/views/dialogs/ui_helpers.h"

void FieldMenu::open(QQuickItem* field, QPointF at, ActionGroups groups) {
  // The menu takes the focus, and with it what was selected.
  const int start = field->property("selectionStart").toInt(), end = field->property("selectionEnd").toInt();
  const auto entry = [=](const char* label, const char* method, bool enabled) {
    return ActionItem{.label = QString::fromLatin1(label),
                      .onTap =
                          [=, field = QPointer(field)] {
                            // The field may be destroyed while the menu is open.
                            if (!field) return;
                            // The selection must be back before the method runs, or cut and copy
                            // would find nothing and paste would replace nothing.
                            QMetaObject::invokeMethod(field, "select", Q_ARG(int, start), Q_ARG(int, end));
                            QMetaObject::invokeMethod(field, method);
                            field->forceActiveFocus();
                          },
                      .enabled = enabled};
  };
  const bool hasSelection = !field->property("selectedText").toString().isEmpty();
  groups.push_back({entry("Cut", "cut", hasSelection), entry("Copy", "copy", hasSelection),
                    entry("Paste", "paste", field->property("canPaste").toBool()),
                    entry("Select all", "selectAll", field->property("length").toInt() > 0)});
  UIHelpers::showActionMenu(std::move(groups), QRectF(field->mapToScene(at), QSizeF(1, 1)));
}
