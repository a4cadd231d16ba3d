#pragma once

#include "app/state/editing/edit_controller.h"
#include "bridge/wire/engine_failures.h"
#include "ui_kit/views/editor/model/speech_result.h"

class PendingEdits;
class Separation;

/// What became of a replacement.
struct Replacement {
  EditResult result = EditResult::Applied;
  /// It waits there to be accepted, and is selected.
  std::optional<quint64> groupId = {};
  /// What went wrong, in the engine's words.
  QString reason = {};
  /// The user has been told why.
  bool isTold = false;

  SpeechResult speech() const { return speechResult(result, reason, isTold); }
  static SpeechResult speechResult(EditResult result, const QString& reason, bool isTold = false) {
    return {.outcome = result,
            .isOffline = isFailure(reason, kSpeechOffline),
            .isTold = isTold,
            .failure = result == EditResult::Failed && !isTold ? reason : QString()};
  }
};

/// Replaces the text of words. Their sound stays, or is spoken anew in the speaker's voice.
class Corrections : public EditController {
 public:
  Corrections(EditSession& session, PendingEdits& pendingEdits, Separation& separation)
      : EditController(session), pendingEdits_(pendingEdits), separation_(separation) {}

  /// Everything from the smallest to the largest index. Refused, with a notice, while another one runs.
  /// `inpaintTrigger` says for the usage statistics what led to it.
  Task<Replacement> replaceAtIndices(EditScope scope, QList<quint64> indices, QString text,
                                     bool regenerateAudio = true,
                                     QString inpaintTrigger = QStringLiteral("correct"));

  /// Stops what is being spoken, also new takes: it ends as cancelled.
  void requestCorrectionCancel();
  void dismissCorrectionFailure();

  bool isRunning() const { return !running_.expired(); }
  /// What `requestCorrectionCancel()` cancels, for as long as it is kept. For the turn of an edit.
  using Run = std::shared_ptr<CancellationSource>;
  [[nodiscard]] Run begin();
  /// Whether the engine stopped because it was asked to.
  static bool isCancelledSpeech(const std::exception& error);

 private:
  Task<std::optional<quint64>> replace(EditTurn turn, QString text, bool regenerateAudio, Run run);

  PendingEdits& pendingEdits_;
  Separation& separation_;
  std::weak_ptr<CancellationSource> running_;
};
