#include "ui_kit/views/editor/transcript/editing/key_commands.h"

#include "ui_kit/views/editor/model/transcript_utils.h"

WordRange KeyCommands::marked() {
  return selection().hasSelection() ? selection().selection() : markedElsewhere();
}

WordRange KeyCommands::target() {
  const WordRange words = marked();
  return words.isEmpty() ? selection().anchor().value_or(words) : words;
}

std::optional<int> KeyCommands::caret() {
  const auto anchor = selection().anchor();
  return anchor && !anchor->isEmpty() ? std::optional(anchor->start) : std::nullopt;
}

bool KeyCommands::isBlocked(WordRange words) const {
  if (!TranscriptUtils::cutsMusic(shown(), words)) return false;
  TranscriptNotices::musicInSelection();
  return true;
}

bool KeyCommands::isPlayheadInMusic() const {
  const auto state = delegate_.effectiveStateIndex();
  const auto word = state ? shown().wordOfState(*state) : std::nullopt;
  if (!word || !shown().word(*word).hasMusic) return false;
  TranscriptNotices::musicInSelection();
  return true;
}

bool KeyCommands::refuse(int word) {
  surface_.shakeWord(word);
  Q_EMIT refused();
  return false;
}

// Copying

bool KeyCommands::handleCopyShortcut() {
  const WordRange words = target();
  if (isBlocked(words) || !shown().statesOf(words)) return false;
  launch(finish(clipboard_->copy(words)), "copying words");
  return true;
}

bool KeyCommands::handleCutShortcut() {
  const WordRange words = target();
  if (hasActiveCorrection() || isBlocked(words) || !shown().statesOf(words)) return false;
  launch(finish(clipboard_->cut(words)), "cutting words");
  return true;
}

bool KeyCommands::handlePasteShortcut() {
  if (hasActiveCorrection()) {
    Q_EMIT surface_.correction()->pasteRequested();
    return true;
  }
  const WordRange words = marked();
  if (words.isEmpty() ? isPlayheadInMusic() : isBlocked(words)) return false;
  launch(finish(clipboard_->paste(words)), "pasting");
  return true;
}

// Deleting

bool KeyCommands::handleDeleteSelectionShortcut() {
  const WordRange words = selection().selection();
  if (hasActiveCorrection() || isBlocked(words) || !shown().statesOf(words)) return false;
  launch(finish(actions_->deleteWords(words, {})), "deleting words");
  return true;
}

bool KeyCommands::handleForwardDeleteShortcut() {
  if (selection().hasSelection()) return handleDeleteSelectionShortcut();
  const WordRange words = target();
  if (hasActiveCorrection() || isBlocked(words) || !shown().statesOf(words)) return false;
  launch(finish(actions_->deleteWords(words, {})), "deleting a word");
  return true;
}

bool KeyCommands::handleBackspaceShortcut() {
  if (selection().hasSelection()) return handleDeleteSelectionShortcut();
  const auto at = caret();
  if (hasActiveCorrection() || !at) return false;
  const TranscriptWord word = shown().word(*at);
  const int first = shown().segments()[shown().segmentOf(*at)].words.start;
  if (*at > first && word.paragraphStart) {
    launch(setParagraphStart(*at, false), "joining two paragraphs");
    return true;
  }
  int before = *at - 1;
  while (before >= first && shown().word(before).isPendingDelete) before--;
  if (before < first) return refuse(*at);
  const WordRange deleted{before, before + 1};
  if (shown().word(before).stateIndex < 0 || isBlocked(deleted)) return false;
  launch(finish(actions_->deleteWords(deleted, word.stateIndex - 1)), "deleting the word before the caret");
  return true;
}

// Paragraphs

bool KeyCommands::handleEnterShortcut() {
  if (hasActiveCorrection()) {
    surface_.correction()->submit();
    return true;
  }
  const auto at = caret();
  if (selection().hasSelection() || !at) return false;
  const TranscriptWord word = shown().word(*at);
  if (word.stateIndex < 0) return false;
  const bool isFirst = *at == shown().segments()[shown().segmentOf(*at)].words.start;
  if (isFirst || word.paragraphStart || word.isSilence) return refuse(*at);
  launch(setParagraphStart(*at, true), "dividing a paragraph");
  return true;
}

Task<> KeyCommands::setParagraphStart(int word, bool starts) {
  auto self = alive(this);
  const UnitId unit = shown().word(word).unitId;
  const int interaction = selection().interactionCount();
  const EditResult result = co_await actions_->setParagraphStart(word, starts);
  if (isClosed() || result != EditResult::Applied || interaction != selection().interactionCount()) co_return;
  // The caret stays on the word, which is another one now that it begins a paragraph.
  if (const auto now = shown().wordOfUnit(unit)) selection().notifyDragStart({*now, *now + 1});
}

// Moving and selecting

std::optional<int> KeyCommands::visibleWordBeside(int word, int direction) const {
  for (int next = word + direction; next >= 0 && next < shown().wordCount(); next += direction) {
    const TranscriptSegment& segment = shown().segments()[shown().segmentOf(next)];
    if (segment.isImported)
      next = direction > 0 ? segment.words.end - 1 : segment.words.start;
    else if (!shown().word(next).isPendingDelete)
      return next;
  }
  return std::nullopt;
}

bool KeyCommands::handleMoveCaret(int direction) {
  std::optional<int> to;
  if (const WordRange words = selection().selection(); !words.isEmpty())
    to = direction < 0 ? words.start : words.end - 1;
  else if (const auto at = caret())
    to = visibleWordBeside(*at, direction).value_or(*at);
  if (!to) return false;
  clearSelection();
  selection().notifyDragStart({*to, *to + 1});
  actions_->wordTapped(*to);
  return true;
}

bool KeyCommands::handleExtendSelection(int direction) {
  const auto anchor = selection().anchor();
  if (!anchor || anchor->isEmpty()) return false;
  const WordRange words = selection().selection();
  int extent = direction < 0 ? anchor->start : anchor->end - 1;
  if (!words.isEmpty()) {
    const int moving = words.start < anchor->start ? words.start : words.end - 1;
    extent = visibleWordBeside(moving, direction).value_or(moving);
  }
  return selection().selectAll(WordRange{extent, extent + 1}.united({anchor->start, anchor->start + 1}),
                               *anchor);
}

bool KeyCommands::handleSelectAllShortcut() {
  WordRange all;
  for (const TranscriptSegment& segment : shown().segments())
    if (!segment.isImported) all = all.isEmpty() ? segment.words : all.united(segment.words);
  return selection().selectAll(all, {all.start, all.start + 1});
}

bool KeyCommands::handleInsertSilenceShortcut() {
  const WordRange words = target();
  if (!words.isEmpty()) {
    if (isBlocked(words) || !shown().statesOf(words)) return false;
    launch(finish(actions_->insertSilence(words)), "inserting a silence");
    return true;
  }
  const auto state = delegate_.effectiveStateIndex();
  const auto word = state ? shown().wordOfState(*state) : std::nullopt;
  if (!word || isPlayheadInMusic()) return false;
  launch(finish(actions_->insertSilence({*word, *word + 1})), "inserting a silence");
  return true;
}

// Corrections and menus

bool KeyCommands::handleUndoShortcut() {
  if (!hasActiveCorrection()) return false;
  Q_EMIT surface_.correction()->undoRequested();
  return true;
}

bool KeyCommands::handleRedoShortcut() {
  if (!hasActiveCorrection()) return false;
  Q_EMIT surface_.correction()->redoRequested();
  return true;
}

bool KeyCommands::beginCorrection(std::optional<QString> typed) {
  if (hasActiveCorrection() || !selection().hasSelection()) return false;
  if (selection().segment()) return surface_.beginCorrection(std::move(typed));
  TranscriptNotices::correctionNeedsOneSegment();
  return true;
}

bool KeyCommands::handleMenuAction(TranscriptMenuAction action) {
  if (action == TranscriptMenuAction::Correct) return beginCorrection({});
  return selection().hasSelection() && surface_.menus()->runMenuAction(action);
}
