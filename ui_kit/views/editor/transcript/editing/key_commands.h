#pragma once

#include "ui_kit/views/editor/model/keys/editor_command.h"
#include "ui_kit/views/editor/transcript/editing/selection_actions.h"
#include "ui_kit/views/selectable/transcript_surface.h"

/// What the keyboard and the window's menu do to the transcript. Each command tells whether it had a use for
/// the key; the caller goes on with others when it had none.
///
/// They work on the selected words, or on the word from which a selection would grow: the caret. Words whose
/// music was only partly selected are refused with a notice.
class KeyCommands : public CubitBase {
  Q_OBJECT

 public:
  KeyCommands(TranscriptSurface& surface, std::shared_ptr<SelectionActions> actions,
              std::shared_ptr<TranscriptClipboard> clipboard);

  /// Runs a command of the transcript. False also for those of others.
  bool run(EditorCommand command);

  bool handleCopyShortcut();
  bool handleCutShortcut();
  bool handlePasteShortcut();
  /// Deletes what is selected, or the word before the caret; joins a paragraph to the one before it.
  bool handleBackspaceShortcut();
  /// Deletes what is selected, or the word at the caret.
  bool handleForwardDeleteShortcut();
  bool handleDeleteSelectionShortcut();
  /// Ends a correction, applies the edit whose popover is seen, or begins a paragraph at the caret.
  bool handleEnterShortcut();
  /// -1 goes to the left, 1 to the right.
  bool handleMoveCaret(int direction);
  bool handleExtendSelection(int direction);
  bool handleShowMenu();
  /// Asks who speaks at the caret.
  bool handleNameSpeaker();
  bool handleSelectAllShortcut();
  bool handleInsertSilenceShortcut();
  // Only in a correction
  bool handleUndoShortcut();
  bool handleRedoShortcut();
  bool hasActiveCorrection() const { return surface_.correction()->isOpen(); }

  /// The words of what is marked outside of the text, as on the timeline. Asked while nothing is selected
  /// here.
  std::function<WordRange()> markedElsewhere = [] { return WordRange(); };

  bool handleMenuAction(TranscriptMenuAction action);
  /// A letter was typed: it takes the place of the selected words. Where it can't, the notice there says why.
  bool handleTypedText(const QString& text);
  /// Who types letters is typing until the next click or another key, also where no field takes them: this
  /// one belongs to them, and edits and plays nothing.
  bool isTyped(EditorCommand command);
  void endTyping();
  void clearSelection() { surface_.menus()->hideContextMenu(); }

 Q_SIGNALS:
  /// The key can't do anything there.
  void refused();
  /// The keys work at this word: it is to be in sight.
  void wentTo(int word);

 private:
  const ShownTranscript& shown() const { return surface_.transcript(); }
  MultiSegmentSelectionController& selection() { return surface_.selection(); }
  /// The selected words, or those that are marked elsewhere.
  WordRange selected();
  /// The selected or marked words, or the word at the caret. Empty without any.
  WordRange marked();
  /// Tells that music is only partly selected.
  bool isBlocked(WordRange words) const;
  /// Whether a key can do something with the marked words, or with the edit that is open. Says why not.
  bool canUse(WordRange words) const;
  bool isPlayheadInMusic() const;
  std::optional<int> caret();
  /// The next word that stands in the text, in this direction.
  std::optional<int> visibleWordBeside(int word, int direction) const;
  bool refuse(int word);
  /// Whoever has scrolled away sees where an edit happens. What is marked elsewhere is seen there.
  void showPlace(WordRange words);
  /// Also to cut them. After a refusal nothing that was copied before is pasted.
  bool canCopy(WordRange words) const;
  bool deleteWords(WordRange words, std::optional<int> parkAt = {});
  void setParagraphStart(int word, bool starts);
  Task<> paste(WordRange words);

  TranscriptSurface& surface_;
  std::shared_ptr<SelectionActions> actions_;
  std::shared_ptr<TranscriptClipboard> clipboard_;
  bool isTyping_ = false;
};
