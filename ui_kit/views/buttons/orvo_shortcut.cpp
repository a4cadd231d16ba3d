/*
 * Splits a shortcut's display text into modifier flags and a key label, and lists the key names
 * again from them.
 */
#include "ui_kit/views/buttons/orvo_shortcut.h"

QStringList OrvoShortcut::keys() const {
  QStringList names;
  if (isEmpty()) return names;
  if (primary) names << QStringLiteral("Ctrl");
  if (alt) names << QStringLiteral("Alt");
  if (shift) names << QStringLiteral("Shift");
  return names << (label.size() == 1 ? label.toUpper() : label);
}

OrvoShortcut OrvoShortcuts::of(const QString& display) {
  OrvoShortcut shortcut{display};
  const auto take = [&shortcut](QLatin1String modifier) {
    const bool present = shortcut.label.startsWith(modifier) && shortcut.label.size() > modifier.size();
    if (present) shortcut.label.remove(0, modifier.size());
    return present;
  };
  // Modifiers are taken in this order only: "Shift+Ctrl+Z" sets shift but leaves "Ctrl+Z" as the
  // label.
  shortcut.primary = take(QLatin1String("Ctrl+"));
  shortcut.alt = take(QLatin1String("Alt+"));
  shortcut.shift = take(QLatin1String("Shift+"));
  return shortcut;
}
