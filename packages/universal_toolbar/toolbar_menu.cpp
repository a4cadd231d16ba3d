/*
 * Works on menu data without touching views. Two recursive walks go through nested groups in menu
 * order: one gathers the actions whose accelerators are to be bound, the other writes a text that
 * tells whether the structure has changed. The rest matches and prints accelerators, and takes the
 * access key marks out of labels.
 */
#include "packages/universal_toolbar/toolbar_menu.h"

#include <QKeySequence>

#include "ui_kit/window/pressed_key.h"

namespace {

// An action without a function to run is left out, so its keys aren't bound. The results are
// copies and don't depend on the menus afterwards.
void addBindings(const std::vector<ToolbarMenuGroup>& groups, std::vector<ToolbarAction>& bindings) {
  for (const ToolbarMenuGroup& group : groups)
    for (const ToolbarEntry& entry : group.entries)
      if (const auto* submenu = std::get_if<ToolbarSubmenu>(&entry))
        addBindings(submenu->groups, bindings);
      else if (const auto& action = std::get<ToolbarAction>(entry);
               action.bindAccelerator && action.accelerator && action.onSelected)
        bindings.push_back(action);
}

// Covers labels, order and nesting, but not accelerators or whether an action can be chosen, so an
// open menu survives such changes. An action Open and a submenu Recent holding X give
// "[a:Open;s:Recent([a:X;]);]". Passing both values to one arg() call keeps a "%2" inside a label
// from being replaced.
QString signatureOf(const std::vector<ToolbarMenuGroup>& groups) {
  QString signature;
  for (const ToolbarMenuGroup& group : groups) {
    signature += QLatin1Char('[');
    for (const ToolbarEntry& entry : group.entries)
      if (const auto* submenu = std::get_if<ToolbarSubmenu>(&entry))
        signature += QStringLiteral("s:%1(%2);").arg(submenu->label, signatureOf(submenu->groups));
      else
        signature += QStringLiteral("a:%1;").arg(std::get<ToolbarAction>(entry).label);
    signature += QLatin1Char(']');
  }
  return signature;
}

}  // namespace

bool ToolbarAccelerator::accepts(const QKeyEvent& event) const {
  const Qt::KeyboardModifiers wanted = (control ? Qt::ControlModifier : Qt::NoModifier) |
                                       (shift ? Qt::ShiftModifier : Qt::NoModifier) |
                                       (alt ? Qt::AltModifier : Qt::NoModifier);
  // The second key, where there is one, is an alternative with the same modifiers.
  return event.type() == QEvent::KeyPress &&
         (isKey(event, key, wanted) || (second && isKey(event, *second, wanted)));
}

QString ToolbarAccelerator::display() const {
  QStringList keys;
  if (control) keys << QStringLiteral("Ctrl");
  if (alt) keys << QStringLiteral("Alt");
  if (shift) keys << QStringLiteral("Shift");
  // Control and shift with S give "Ctrl+Shift+S". The second key isn't shown.
  return (keys << QKeySequence(key).toString(QKeySequence::PortableText)).join(QLatin1Char('+'));
}

std::vector<ToolbarAction> toolbarAcceleratorBindings(const ToolbarMenus& menus) {
  std::vector<ToolbarAction> bindings;
  for (const ToolbarMenu& menu : menus) addBindings(menu.groups, bindings);
  return bindings;
}

QString toolbarStructureSignature(const ToolbarMenus& menus) {
  QString signature;
  for (const ToolbarMenu& menu : menus)
    signature += QStringLiteral("m:%1{%2}").arg(menu.label, signatureOf(menu.groups));
  return signature;
}

ToolbarLabel::ToolbarLabel(const QString& marked) {
  for (qsizetype i = 0; i < marked.size(); i++) {
    // "Save &As" becomes "Save As" with access key 5, while "A && B" becomes "A & B" and marks
    // nothing. A single mark at the end stays as text. With several marks the last one counts.
    if (marked[i] == QLatin1Char('&') && i + 1 < marked.size() && marked[++i] != QLatin1Char('&'))
      accessKey = text.size();
    text += marked[i];
  }
}

bool ToolbarLabel::answersTo(const QString& typed) const {
  // The position refers to the text without marks. Case is ignored, so "a" and "A" both answer.
  return accessKey >= 0 && typed.compare(text.mid(accessKey, 1), Qt::CaseInsensitive) == 0;
}

QString ToolbarLabel::styled(bool underlined) const {
  if (accessKey < 0 || !underlined) return text.toHtmlEscaped();
  // The three pieces are escaped separately, because escaping lengthens the text and would shift
  // the position: an ampersand turns into five characters. Escaping the joined text would also
  // spoil the underline tags.
  return text.left(accessKey).toHtmlEscaped() + QStringLiteral("<u>") +
         text.mid(accessKey, 1).toHtmlEscaped() + QStringLiteral("</u>") +
         text.mid(accessKey + 1).toHtmlEscaped();
}
