#include "ui_kit/views/editor/transcript/editing/key_commands.h"

#include <algorithm>
#include <array>

#include "ui_kit/views/editor/model/transcript_utils.h"

namespace {
bool goesElsewhere(EditorCommand command) {
  using enum EditorCommand;
  constexpr std::array moves{PreviousWord, NextWord, ExtendToPreviousWord, ExtendToNextWord, SelectAll};
  return std::ranges::find(moves, command) != moves.end();
}
}  // namespace

KeyCommands::KeyCommands(TranscriptSurface& surface, std::shared_ptr<SelectionActions> actions,
                         std::shared_ptr<TranscriptClipboard> clipboard)
    : surface_(surface), actions_(std::move(actions)), clipboard_(std::move(clipboard)) {
  connect(&surface, &TranscriptSurface::typed, this, &KeyCommands::handleTypedText);
  connect(surface.correction(), &InlineCorrection::interrupted, this, [this] { isTyping_ = true; });
}

bool KeyCommands::run(EditorCommand command) {
  surface_.goOn();
  if (goesElsewhere(command)) surface_.openEdit()->close();  // As a click elsewhere does.
  switch (command) {
    case EditorCommand::Copy:
      return handleCopyShortcut();
    case EditorCommand::Cut:
      return handleCutShortcut();
    case EditorCommand::Paste:
      return handlePasteShortcut();
    case EditorCommand::Delete:
      return handleForwardDeleteShortcut();
    case EditorCommand::Backspace:
      return handleBackspaceShortcut();
    case EditorCommand::DeleteSelection:
      return handleDeleteSelectionShortcut();
    case EditorCommand::Enter:
      return handleEnterShortcut();
    case EditorCommand::SelectAll:
      return handleSelectAllShortcut();
    case EditorCommand::ClearSelection:
      surface_.hand().cancel();
      surface_.openEdit()->close();
      if (hasActiveCorrection()) return surface_.correction()->cancel(), true;
      return clearSelection(), true;
    case EditorCommand::PreviousWord:
      return handleMoveCaret(-1);
    case EditorCommand::NextWord:
      return handleMoveCaret(1);
    case EditorCommand::ExtendToPreviousWord:
      return handleExtendSelection(-1);
    case EditorCommand::ExtendToNextWord:
      return handleExtendSelection(1);
    case EditorCommand::ShowMenu:
      return handleShowMenu();
    case EditorCommand::InsertSilence:
      return handleInsertSilenceShortcut();
    case EditorCommand::Correct:
      return handleMenuAction(TranscriptMenuAction::Correct);
    case EditorCommand::AdjustTiming:
      return handleMenuAction(TranscriptMenuAction::AdjustTiming);
    case EditorCommand::ChangeSpeaker:
      return selection().hasSelection() ? handleMenuAction(TranscriptMenuAction::ChangeSpeaker)
                                        : handleNameSpeaker();
    case EditorCommand::ExportSelection:
      return handleMenuAction(TranscriptMenuAction::ExportSelection);
    case EditorCommand::Reset:
      return handleMenuAction(TranscriptMenuAction::Reset);
    default:
      return false;
  }
}

// Typing

bool KeyCommands::handleTypedText(const QString& text) {
  surface_.goOn();
  const bool isUsed = surface_.beginCorrection(text);
  isTyping_ = !hasActiveCorrection();
  if (!isUsed) surface_.correction()->explainSelecting();
  return isUsed;
}

bool KeyCommands::isTyped(EditorCommand command) {
  using enum EditorCommand;
  if (command != Backspace && command != TogglePlayback && command != Enter) endTyping();
  if (isTyping_) surface_.correction()->explainTyping();
  return isTyping_;
}

void KeyCommands::endTyping() {
  isTyping_ = false;
  surface_.correction()->endRefusal();
}

// What they work on

WordRange KeyCommands::selected() {
  return selection().hasSelection() ? selection().selection() : markedElsewhere();
}

WordRange KeyCommands::marked() {
  const WordRange words = selected();
  return words.isEmpty() ? selection().anchor().value_or(words) : words;
}

std::optional<int> KeyCommands::caret() {
  const auto anchor = selection().anchor();
  return anchor && !anchor->isEmpty() ? std::optional(anchor->start) : std::nullopt;
}

bool KeyCommands::isBlocked(WordRange words) const {
  if (!TranscriptUtils::musicCutBy(shown(), words)) return false;
  TranscriptNotices::musicInSelection();
  return true;
}

bool KeyCommands::canUse(WordRange words) const {
  return !surface_.refusesOpenEdit(words) && !isBlocked(words) && shown().statesOf(words);
}

bool KeyCommands::isPlayheadInMusic() const {
  const auto word = actions_->playheadWord();
  if (!word || !shown().word(*word).hasMusic) return false;
  TranscriptNotices::musicInSelection();
  return true;
}

bool KeyCommands::refuse(int word) {
  surface_.shakeWord(word);
  Q_EMIT refused();
  return false;
}

void KeyCommands::showPlace(WordRange words) {
  const bool isMarkedHere = selection().hasSelection() || selection().anchor();
  if (isMarkedHere && surface_.placeOf(words).isEmpty())
    Q_EMIT wentTo(std::min(words.end, shown().wordCount() - 1));
}

// Copying

bool KeyCommands::canCopy(WordRange words) const {
  if (canUse(words)) return true;
  if (!words.isEmpty() || surface_.openEdit()->isOpenByHand())
    clipboard_->forget();
  else
    surface_.correction()->explainSelecting();
  return false;
}

bool KeyCommands::handleCopyShortcut() {
  const WordRange words = marked();
  if (!canCopy(words)) return false;
  launch(finish(clipboard_->copy(words)), "copying words");
  return true;
}

bool KeyCommands::handleCutShortcut() {
  const WordRange words = marked();
  if (hasActiveCorrection() || !canCopy(words)) return false;
  showPlace(words);
  launch(finish(actions_->cutWords(words)), "cutting words");
  return true;
}

bool KeyCommands::handlePasteShortcut() {
  if (hasActiveCorrection()) {
    Q_EMIT surface_.correction()->pasteRequested();
    return true;
  }
  const WordRange words = selected();
  if (words.isEmpty() ? isPlayheadInMusic() : isBlocked(words)) return false;
  launch(paste(words), "pasting");
  return true;
}

Task<> KeyCommands::paste(WordRange words) {
  auto self = alive(this);
  const int interaction = selection().interactionCount();
  const EditResult result = co_await clipboard_->paste(words);
  // The caret would stay on the word before. Whoever marks something else meanwhile keeps it.
  if (!isClosed() && result == EditResult::Applied && interaction == selection().interactionCount())
    clearSelection();
}

// Deleting

bool KeyCommands::deleteWords(WordRange words, std::optional<int> parkAt) {
  if (hasActiveCorrection() || !canUse(words)) return false;
  showPlace(words);
  launch(finish(shown().isImport(words) ? actions_->removeImport(words.start)
                                        : actions_->deleteWords(words, parkAt)),
         "deleting words");
  return true;
}

bool KeyCommands::handleDeleteSelectionShortcut() { return deleteWords(selection().selection()); }
bool KeyCommands::handleForwardDeleteShortcut() { return deleteWords(marked()); }

bool KeyCommands::handleBackspaceShortcut() {
  if (selection().hasSelection() || shown().isImport(marked())) return handleForwardDeleteShortcut();
  const auto at = caret();
  if (hasActiveCorrection() || !at) return deleteWords({});
  const int first = shown().segments()[shown().segmentOf(*at)].words.start;
  int before = *at;
  do {
    // Its paragraph may begin with words that only the view of changes shows.
    const TranscriptWord there = shown().word(before);
    if (before > first && there.paragraphStart && (before == *at || there.stateIndex < 0)) {
      setParagraphStart(*at, false);
      return true;
    }
  } while (--before >= first && shown().word(before).isPendingDelete);
  if (before < first) return refuse(*at);
  return deleteWords({before, before + 1}, *at);
}

// Paragraphs

bool KeyCommands::handleEnterShortcut() {
  if (hasActiveCorrection()) {
    surface_.correction()->submit();
    return true;
  }
  if (OpenEdit* edit = surface_.openEdit();
      edit->isRead() && !edit->isAppliedChange() && !surface_.editPlace().isEmpty()) {
    edit->apply();
    return true;
  }
  const auto at = caret();
  if (selection().hasSelection() || !at) return false;
  const TranscriptWord word = shown().word(*at);
  if (word.stateIndex < 0) return false;
  const bool isFirst = *at == shown().segments()[shown().segmentOf(*at)].words.start;
  if (isFirst || word.paragraphStart || word.isSilence) return refuse(*at);
  setParagraphStart(*at, true);
  return true;
}

void KeyCommands::setParagraphStart(int word, bool starts) {
  showPlace({word, word + 1});
  launch(finish(actions_->setParagraphStart(word, starts)), "dividing or joining paragraphs");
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

bool KeyCommands::handleShowMenu() {
  WordRange words = selected();
  if (words.isEmpty()) words = surface_.caretOrPlayhead().value_or(words);
  if (words.isEmpty() || hasActiveCorrection()) return false;
  Q_EMIT wentTo(words.start);
  surface_.hand().secondaryPress(surface_.flow().wordRect(words.start).center());
  return true;
}

bool KeyCommands::handleNameSpeaker() {
  const auto at = surface_.caretOrPlayhead();
  if (!at || hasActiveCorrection()) return false;
  Q_EMIT wentTo(at->start);
  actions_->changeSpeaker({at->start, at->start}, surface_.placeOf(*at));
  return true;
}

bool KeyCommands::handleMoveCaret(int direction) {
  std::optional<int> to;
  if (const WordRange words = selection().selection(); !words.isEmpty()) {
    to = direction < 0 ? words.start : words.end - 1;
    if (shown().word(*to).isPendingDelete) to = visibleWordBeside(*to, -direction);
  } else if (const auto at = surface_.caretOrPlayhead())
    to = visibleWordBeside(at->start, direction).value_or(at->start);
  if (!to) return false;
  clearSelection();
  selection().notifyDragStart({*to, *to + 1});
  actions_->wordTapped(*to);
  Q_EMIT wentTo(*to);
  return true;
}

bool KeyCommands::handleExtendSelection(int direction) {
  auto anchor = surface_.caretOrPlayhead();
  if (!anchor || anchor->isEmpty()) return false;
  if (!selection().anchor() && shown().word(anchor->start).isPendingDelete)
    if (const auto next = visibleWordBeside(anchor->start, direction)) anchor = {*next, *next + 1};
  const WordRange words = selection().selection();
  int extent = direction < 0 ? anchor->start : anchor->end - 1;
  if (!words.isEmpty()) {
    const WordRange first = TranscriptUtils::withWholeEdits(shown(), *anchor);
    const int moving = words.start < first.start ? words.start
                       : words.end > first.end   ? words.end - 1
                                                 : extent;
    const WordRange step = TranscriptUtils::withWholeEdits(shown(), {moving, moving + 1});
    extent = visibleWordBeside(direction < 0 ? step.start : step.end - 1, direction).value_or(moving);
  }
  selection().selectAll(anchor->united({extent, extent + 1}), *anchor);
  Q_EMIT wentTo(extent);
  return true;
}

bool KeyCommands::handleSelectAllShortcut() {
  WordRange all;
  for (const TranscriptSegment& segment : shown().segments())
    if (!segment.isImported) all = all.isEmpty() ? segment.words : all.united(segment.words);
  return selection().selectAll(all, {all.start, all.start + 1});
}

bool KeyCommands::handleInsertSilenceShortcut() {
  const WordRange words = marked();
  if (!words.isEmpty()) {
    if (!canUse(words)) return false;
    showPlace(words);
    launch(finish(actions_->insertSilence(words)), "inserting a silence");
    return true;
  }
  const auto word = actions_->playheadWord();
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

bool KeyCommands::handleMenuAction(TranscriptMenuAction action) {
  if (action == TranscriptMenuAction::Correct) return surface_.beginCorrection();
  return !hasActiveCorrection() && surface_.menus()->runMenuAction(action);
}
