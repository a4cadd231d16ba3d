/*
 * Builds the list of keyboard shortcuts as groups of rows, each with a description and its keys.
 * Rows for editor commands take their keys from EditorKeys, so they follow what is defined there;
 * keys without such a command here are written out by hand. spoken() turns one row into a line of
 * text.
 */
#include "ui_kit/views/editor/shell/shortcuts/shortcut_groups.h"

// A row described as "Undo" with shortcuts displayed as A and B gives "Undo: A / B".
QString ShortcutRow::spoken() const {
  QStringList keys;
  for (const OrvoShortcut& shortcut : shortcuts) keys += shortcut.display();
  return description + ": " + keys.join(QStringLiteral(" / "));
}

QList<ShortcutGroup> ShortcutGroups::of(const KeyboardShortcutsStrings& strings,
                                        const TranscriptMenuStrings& menu, const EditorStrings& editor) {
  using enum EditorCommand;
  // Several commands can share a row, as Delete and Backspace do; their shortcuts are added in the
  // order given.
  const auto row = [](const QString& description, std::initializer_list<EditorCommand> commands) {
    ShortcutRow result{description, {}};
    for (const EditorCommand command : commands) result.shortcuts << EditorKeys::of(command);
    return result;
  };
  // Groups and rows are returned in the order written here. Descriptions taken from the menu's or
  // the editor's strings are the same texts as used there, so changing one changes its row too.
  return {{strings.editingGroup,
           {row(menu.correct, {Correct}), row(menu.adjust, {AdjustTiming}),
            row(menu.insertSilence, {InsertSilence}), row(menu.changeSpeaker, {ChangeSpeaker}),
            row(menu.exportSelectionTitle, {ExportSelection}), row(menu.reset, {Reset}),
            row(menu.deleteWords, {Delete, Backspace}), row(strings.newParagraph, {Enter}),
            row(menu.cut, {Cut}), row(menu.copy, {Copy}), row(menu.paste, {Paste}), row(strings.undo, {Undo}),
            row(strings.redo, {Redo})}},
          {strings.selectionGroup,
           {row(strings.search, {Search}),
            row(strings.selectAll, {SelectAll}),
            row(strings.previousOrNextWord, {PreviousWord, NextWord}),
            row(strings.extendSelectionByWord, {ExtendToPreviousWord, ExtendToNextWord}),
            row(strings.clearSelection, {ClearSelection}),
            row(strings.openMenu, {ShowMenu}),
            // Menus have these keys themselves.
            {strings.pickMenuItemByNumber, {OrvoShortcut{QStringLiteral("1–9"), true}}}}},
          {strings.playbackGroup,
           {row(strings.playOrPause, {TogglePlayback}), row(editor.previousTopic, {PreviousTopic}),
            row(editor.nextTopic, {NextTopic})}},
          {strings.pagesGroup,
           {{strings.chooseRecording, {OrvoShortcut{QStringLiteral("↑")}, OrvoShortcut{QStringLiteral("↓")}}},
            {strings.editRecording, {OrvoShortcut{QStringLiteral("Enter")}}},
            row(strings.back, {Back}),
            row(strings.showKeyboardShortcuts, {ShowShortcuts})}}};
}
