#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>

/// What a person can ask of the open editor with a key, a button or the window's menu.
namespace EditorCommandTypes {
Q_NAMESPACE
QML_NAMED_ELEMENT(EditorCommand)
enum class Value {
  Copy,
  Cut,
  Paste,
  Delete,     ///< What is selected, or the word at the caret.
  Backspace,  ///< What is selected, or the word before the caret.
  DeleteSelection,
  Enter,  ///< Ends a correction, or begins a paragraph.
  Undo,
  Redo,
  SelectAll,
  TogglePlayback,
  ClearSelection,
  PreviousWord,
  NextWord,
  ExtendToPreviousWord,
  ExtendToNextWord,
  PreviousTopic,
  NextTopic,
  InsertSilence,
  Correct,
  AdjustTiming,
  ChangeSpeaker,
  ExportSelection,
  Reset,
  ShowMenu,  ///< Of what is selected.
  Search,
  ShowShortcuts,
  Back,  ///< Out of the editor.
};
Q_ENUM_NS(Value)
}  // namespace EditorCommandTypes
using EditorCommand = EditorCommandTypes::Value;
