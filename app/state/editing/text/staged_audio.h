#pragma once

#include "app/services/editor/imports/editor_import_service.h"
#include "app/state/editing/edit_controller.h"

class TextEdits;
class Transport;

/// Sound from a file that becomes a part of the transcript: first it is chosen, then placed.
class StagedAudio : public EditController {
 public:
  StagedAudio(EditSession& session, TextEdits& text, Transport& transport)
      : EditController(session), text_(text), transport_(transport) {}

  /// Lets the user choose a file. It waits as `state().text.pendingImport`.
  Task<> pickAndStageAudioFile(EditScope scope);
  /// Lets the user choose music. It lies beneath the words, from the playhead on.
  Task<EditResult> pickAndImportBackgroundMusic(EditScope scope);
  /// Before the unit; playback pauses there. When it fails the file goes on waiting.
  Task<EditResult> insertStagedAudioAtPosition(EditScope scope, quint64 stateIndex);
  void cancelStagedAudio();

 private:
  /// An undo calls it off until it has its place.
  struct Import {
    EditScope scope;
    std::shared_ptr<Deeds::Request> request = {};
    std::shared_ptr<Cancellation::Registration> calledOff = {};
  };
  Task<std::optional<ImportedAudioFile>> pick(Import& import);
  void endImport();

  TextEdits& text_;
  Transport& transport_;
  std::optional<Import> staged_;  ///< Of the file that waits.
};
