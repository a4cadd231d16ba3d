#pragma once

#include <QKeyEvent>
#include <optional>
#include <span>

#include "ui_kit/views/buttons/orvo_shortcut.h"
#include "ui_kit/views/editor/model/keys/editor_command.h"

/// From where a key is heard: what acts on the marked words never is while a control has the focus.
enum class EditorKeyReach {
  Text,
  Controls,  ///< Also from a control beside the text that has no use for it,
  Fields,    ///< and from any field of the editor.
};

/// A key and what it asks for. `primary` is Ctrl, and also Meta.
struct EditorKeyBinding : OrvoShortcut {
  Qt::Key key = Qt::Key_unknown;
  EditorCommand command = EditorCommand::Copy;
  /// Whether a key that is held asks again.
  bool repeats = true;
  EditorKeyReach reach = EditorKeyReach::Text;
};

/// The keys of the editor. What acts and what menus, tooltips and the card of shortcuts show is one table.
class EditorKeys : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  static std::span<const EditorKeyBinding> bindings();
  /// Null for a key that asks for nothing. Each modifier must be pressed exactly as the binding names it.
  static const EditorKeyBinding* bindingFor(const QKeyEvent& event);
  /// What this key asks for while the text has the keys.
  static std::optional<EditorCommand> commandFor(const QKeyEvent& event);
  /// The text with which a key begins a correction of the selected words. Empty for other keys.
  static QString typedText(const QKeyEvent& event);

  /// How the command's key is shown: `shortcut: EditorKeys.of(EditorCommand.Undo)`. Empty without a key.
  Q_INVOKABLE static OrvoShortcut of(EditorCommandTypes::Value command);
};
