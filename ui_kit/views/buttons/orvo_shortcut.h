#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QStringList>

/// How a keyboard shortcut is shown. What triggers it is up to the key binding that derives from this.
struct OrvoShortcut {
  Q_GADGET
  QML_VALUE_TYPE(orvoShortcut)
  Q_PROPERTY(QString label MEMBER label)
  Q_PROPERTY(bool primary MEMBER primary)
  Q_PROPERTY(bool shift MEMBER shift)
  Q_PROPERTY(bool alt MEMBER alt)
  Q_PROPERTY(QStringList keys READ keys)
  Q_PROPERTY(QString display READ display)

 public:
  QString label;         // The text on the key: "Z", "Space", "←".
  bool primary = false;  // Ctrl.
  bool shift = false;
  bool alt = false;

  bool isEmpty() const { return label.isEmpty(); }
  /// The names of the keys in the order in which people read them: Ctrl, Alt, Shift, key.
  QStringList keys() const;
  QString display() const { return keys().join(QLatin1Char('+')); }
  bool operator==(const OrvoShortcut&) const = default;
};

/// Makes shortcuts in views: `shortcut: OrvoShortcuts.of("Ctrl+Shift+Z")`.
class OrvoShortcuts : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  Q_INVOKABLE static OrvoShortcut of(const QString& display);
};
