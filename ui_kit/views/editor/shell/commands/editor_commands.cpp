/*
 * Carries out the editor's commands, whoever asks for them. useKey() turns a key into a command or
 * into typed text, and run() passes a command on: to the player, to the timeline when a range is
 * marked, to the window by a signal, or to the transcript's viewer. Undo and redo are offered to
 * the viewer first and reach the document if it declines. A change of the mark, the history, the
 * copy buffer or the viewer sends changed(), after which isEnabled() may answer differently.
 */
#include "ui_kit/views/editor/shell/commands/editor_commands.h"

#include "core/waiting/finish.h"

EditorCommands::EditorCommands(EditorDocument& document, TranscriptViewerDelegate& transcript,
                               TimelineDelegate& timeline, OrvoAudioPlayerState& player)
    : document_(document),
      transcript_(transcript),
      timeline_(timeline),
      player_(player),
      mark_(timeline.mark().listen([this] { Q_EMIT changed(); })) {
  connect(&document, &EditorDocument::historyChanged, this, &EditorCommands::changed);
  connect(&transcript, &TranscriptViewerDelegate::copyBufferChanged, this, &EditorCommands::changed);
}

void EditorCommands::setViewer(EditorTranscriptViewerArea* viewer) {
  viewer_ = viewer;
  Q_EMIT changed();
}

bool EditorCommands::isEnabled(EditorCommand command) const {
  switch (command) {
    case EditorCommand::Undo:
      return document_.canUndo();
    case EditorCommand::Redo:
      return document_.canRedo();
    case EditorCommand::Paste:
      return transcript_.hasCopiedUnits();
    case EditorCommand::Cut:
    case EditorCommand::Copy:
    case EditorCommand::DeleteSelection:
      return timeline_.mark().time().has_value();
    // Enabled doesn't mean that run() will succeed: Delete with no marked range and no viewer
    // still returns false.
    default:
      return true;
  }
}

bool EditorCommands::useKey(const QKeyEvent& event) {
  if (const auto command = EditorKeys::commandFor(event)) {
    // A command that the viewer claims as typing isn't run, but its key counts as used all the
    // same. So does the key of a command that found nothing to do.
    if (!viewer_ || !viewer_->keys().isTyped(*command)) run(*command);
    return true;
  }
  const QString text = EditorKeys::typedText(event);
  return !text.isEmpty() && viewer_ && viewer_->keys().handleTypedText(text);
}

bool EditorCommands::run(EditorCommand command) {
  switch (command) {
    case EditorCommand::Undo:
      return step(UndoRedoEventType::Undo);
    case EditorCommand::Redo:
      return step(UndoRedoEventType::Redo);
    case EditorCommand::TogglePlayback:
      // The comma makes the answer true whatever the player did.
      return player_.playPause(), true;
    case EditorCommand::PreviousTopic:
      return player_.goToPreviousTopic(), true;
    case EditorCommand::NextTopic:
      return player_.goToNextTopic(), true;
    case EditorCommand::Search:
      Q_EMIT searchRequested();
      return true;
    case EditorCommand::ShowShortcuts:
      Q_EMIT shortcutsRequested();
      return true;
    case EditorCommand::Back:
      Q_EMIT leaveRequested();
      return true;
    case EditorCommand::Delete:
    case EditorCommand::Backspace:
    case EditorCommand::DeleteSelection:
      if (!timeline_.mark().range()) return runInTranscript(command);
      // The cut isn't waited for: true says that it was begun, not how it ended.
      launch(finish(timeline_.cutMarkedRange()), "cutting a range out");
      return true;
    case EditorCommand::Cut:
    case EditorCommand::Paste:
      // Where the viewer did nothing, the mark stays as it was.
      if (!runInTranscript(command)) return false;
      // The range may hold parts of words that stay: the next key doesn't mean those.
      if (timeline_.mark().range()) timeline_.mark().clear();
      return true;
    case EditorCommand::ClearSelection:
      if (timeline_.mark().range()) timeline_.mark().clear();
      return runInTranscript(command);
    default:
      return runInTranscript(command);
  }
}

bool EditorCommands::runInTranscript(EditorCommand command) {
  // `viewer_` is a QPointer, so it is null again once the viewer is destroyed.
  return viewer_ && viewer_->keys().run(command);
}

bool EditorCommands::step(UndoRedoEventType event) {
  const bool isUndo = event == UndoRedoEventType::Undo;
  KeyCommands* const keys = viewer_ ? &viewer_->keys() : nullptr;
  // What the viewer undoes or redoes itself doesn't touch the document's history here, nor the
  // selection below.
  if (keys && (isUndo ? keys->handleUndoShortcut() : keys->handleRedoShortcut())) return true;
  const bool isPossible = isUndo ? document_.canUndo() : document_.canRedo();
  // It is about what is seen: a menu that closes may let newer words in.
  if (isPossible)
    launch(finish(isUndo ? document_.undo() : document_.redo()), isUndo ? "undoing" : "redoing");
  // The selection goes even when the document had nothing to undo or redo.
  if (keys) keys->clearSelection();
  return isPossible;
}
