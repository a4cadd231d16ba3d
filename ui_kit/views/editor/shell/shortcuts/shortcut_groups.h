#pragma once

#include "ui_kit/views/editor/model/keys/editor_keys.h"
#include "ui_kit/views/editor/model/strings/editor_strings.h"
#include "ui_kit/views/editor/model/strings/keyboard_shortcuts_strings.h"
#include "ui_kit/views/editor/model/strings/transcript_menu_strings.h"

/// One line of the card: what is done, and by which keys.
struct ShortcutRow {
  Q_GADGET
  QML_VALUE_TYPE(shortcutRow)
  Q_PROPERTY(QString description MEMBER description)
  Q_PROPERTY(QList<OrvoShortcut> shortcuts MEMBER shortcuts)
  Q_PROPERTY(QString spoken READ spoken)

 public:
  QString description;
  QList<OrvoShortcut> shortcuts;

  /// As screen readers say it.
  QString spoken() const;

  bool operator==(const ShortcutRow&) const = default;
};

struct ShortcutGroup {
  Q_GADGET
  QML_VALUE_TYPE(shortcutGroup)
  Q_PROPERTY(QString title MEMBER title)
  Q_PROPERTY(QList<ShortcutRow> rows MEMBER rows)

 public:
  QString title;
  QList<ShortcutRow> rows;

  bool operator==(const ShortcutGroup&) const = default;
};

/// What the card of shortcuts lists. The keys are those of EditorKeys.
class ShortcutGroups : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  Q_INVOKABLE static QList<ShortcutGroup> of(const KeyboardShortcutsStrings& strings,
                                             const TranscriptMenuStrings& menuStrings,
                                             const EditorStrings& editorStrings);
};
