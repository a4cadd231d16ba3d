/*
 * Supplies the headings and labels of the shortcuts card to QML as one value, generated from a
 * single list. Each entry yields a property and a QString member of the same name. Inside the list
 * every entry but the last must end in a backslash, since the macro stops at the first line
 * without one.
 */
#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QString>

// clang-format off
#define ORVO_KEYBOARD_SHORTCUTS_STRINGS(X) \
  X(title,                 "Keyboard shortcuts") \
  X(editingGroup,          "Editing") \
  X(selectionGroup,        "Selection") \
  X(playbackGroup,         "Playback") \
  X(newParagraph,          "New paragraph") \
  X(undo,                  "Undo") \
  X(redo,                  "Redo") \
  X(search,                "Search") \
  X(selectAll,             "Select all") \
  X(previousOrNextWord,    "Previous or next word") \
  X(extendSelectionByWord, "Extend selection by a word") \
  X(clearSelection,        "Clear selection") \
  X(openMenu,              "Menu of what is selected") \
  X(pickMenuItemByNumber,  "Pick a menu item by number") \
  X(playOrPause,           "Play or pause") \
  X(pagesGroup,            "Pages") \
  X(chooseRecording,       "Choose another recording") \
  X(editRecording,         "Edit the chosen recording") \
  X(back,                  "Back") \
  X(showKeyboardShortcuts, "Show keyboard shortcuts")
// clang-format on

/// The texts of the card that shows the editor's keys.
struct KeyboardShortcutsStrings {
  Q_GADGET
  QML_VALUE_TYPE(keyboardShortcutsStrings)
#define X(name, text) Q_PROPERTY(QString name MEMBER name)
  ORVO_KEYBOARD_SHORTCUTS_STRINGS(X)
#undef X

 public:
// X is defined anew for each expansion and undefined after it, so other headers can use the same
// macro name for their own lists.
#define X(name, text) QString name = QStringLiteral(text);
  ORVO_KEYBOARD_SHORTCUTS_STRINGS(X)
#undef X

  bool operator==(const KeyboardShortcutsStrings&) const = default;
};
