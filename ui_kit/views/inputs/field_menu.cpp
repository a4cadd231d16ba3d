#include "ui_kit/views/inputs/field_menu.h"

#include "ui_kit/views/dialogs/ui_helpers.h"

void FieldMenu::open(QQuickItem* field, QPointF at, ActionGroups groups) {
  const auto entry = [field](const char* label, const char* method, bool enabled) {
    return ActionItem{.label = QString::fromLatin1(label),
                      .onTap =
                          [field = QPointer(field), method] {
                            if (!field) return;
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
