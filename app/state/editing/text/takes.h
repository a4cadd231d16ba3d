#pragma once

#include "app/state/editing/edit_controller.h"
#include "ui_kit/views/editor/model/speech_result.h"

class Corrections;

/// The takes of a correction with synthesised speech: one is heard in the edit, the others can be tried.
class Takes : public EditController {
 public:
  Takes(EditSession& session, Corrections& corrections)
      : EditController(session), corrections_(corrections) {}

  /// Has all takes of the group spoken anew. Refused while a correction runs; `requestCorrectionCancel()`
  /// stops it.
  Task<SpeechResult> regenerateTtsPreviews(EditScope scope, quint64 groupId);
  Task<EditResult> selectTtsPreview(EditScope scope, quint64 groupId, int index);
  /// Gives the stretch of the edit that is played. Nothing when it can't be.
  Task<std::optional<TimeRange>> playTtsPreviewVariant(EditScope scope, quint64 groupId, int index);
  Task<> endTtsPreviewSession(EditScope scope, quint64 groupId);

 private:
  void show(const TtsPreviewStateDto& takes);

  Corrections& corrections_;
};
