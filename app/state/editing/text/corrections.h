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

  static constexpr QLatin1StringView kWaits{"These words are part of an edit that waits for your review."};

  /// Of the exception that is being caught.
  static Replacement ofFailure();

  SpeechResult speech() const {
    return {.outcome = result,
            .isOffline = isFailure(reason, kSpeechOffline),
            .isTold = isTold,
            .failure = result == EditResult::Failed && !isTold ? reason : QString()};
  }
};

/// Replaces the text of words. Their sound stays, or is spoken anew in the speaker's voice: one edits on
/// while that takes, and what was spoken then takes its turn. One is spoken after the other.
class Corrections : public EditController {
 public:
  static constexpr const char* kTookTooLong = "Couldn't apply the correction — it took too long";

  Corrections(EditSession& session, PendingEdits& pendingEdits, Separation& separation);

  /// Everything from the smallest to the largest index. `inpaintTrigger` says for the usage statistics what
  /// led to it.
  Task<Replacement> replaceAtIndices(EditScope scope, QList<quint64> indices, QString text,
                                     bool regenerateAudio = true,
                                     QString inpaintTrigger = QStringLiteral("correct"));
  struct Place {
    UnitRange units;  ///< Of `asked`.
    QString text;
  };
  /// Corrects several places, as one step of the history. It ends with the first that is cancelled or finds
  /// no connection: those behind it are refused.
  Task<QList<Replacement>> replaceAll(EditScope scope, TranscriptSnapshot asked, QList<Place> places,
                                      bool regenerateAudio,
                                      QString inpaintTrigger = QStringLiteral("correct"));

  /// Whoever speaks there will soon have to say something else. The first time that takes a while to learn.
  Task<> learnVoice(EditScope scope, quint64 stateIndex);

  /// Stops what is being spoken, also new takes: it ends as cancelled. What waits for it goes on.
  void requestCorrectionCancel();
  void dismissCorrectionFailure();

  /// Speech that was asked for, for one place or for several, until it is there.
  struct Speech : Deeds::Request {
    using Request::Request;

    BusyMark busy;
    bool isShown = true;  ///< What comes next: the text goes there.
    std::weak_ptr<AsyncMutex::Turn> turn = {};
    Cancellation::Registration stopped = {};
  };
  using Run = std::shared_ptr<Speech>;
  /// `scope` belongs to it from now on.
  Run ask(BusyReason reason, EditScope& scope);
  bool isRunning() const;
  /// Also what waits.
  void stopAll();

  /// Waits for all speech that was asked for before. Throws Cancelled when this was stopped.
  Task<std::shared_ptr<AsyncMutex::Turn>> begin(Run run);
  /// Waits for the speech that `start(scope)` has the engine make. It is called in turn with the edits, which
  /// then go on. Throws Cancelled when it was stopped, and what the engine throws.
  using StartSpeech = std::function<Task<bool>(const EditScope& turn)>;
  Task<> speak(EditScope scope, Run run, StartSpeech start);

 private:
  Task<QList<Replacement>> replaceTexts(EditScope scope, TranscriptSnapshot asked, QList<Place> places);
  Task<Replacement> replaceSpoken(EditScope scope, TranscriptSnapshot asked, Place place, Run run,
                                  QString trigger);
  Task<> speakWords(EditScope scope, TranscriptSnapshot asked, Place place, Run run);
  void stopSpeaking();

  PendingEdits& pendingEdits_;
  Separation& separation_;
  AsyncMutex turns_{QStringLiteral("speech")};
  std::vector<std::weak_ptr<Speech>> asked_;  ///< In this order.
  Subscription composition_;
};
