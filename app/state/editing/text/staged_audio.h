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
  Task<std::optional<ImportedAudioFile>> pick(EditScope& scope, std::optional<Deeds::Request>& request);
  void endImport();

  TextEdits& text_;
  Transport& transport_;
};
