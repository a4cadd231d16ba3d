#pragma once

#include "app/l10n/time_left_estimator.h"
#include "app/services/editor/editor_breath_service.h"
#include "app/state/editing/playback/previews.h"
#include "app/state/editing/sound/breath_control.h"
#include "app/state/editing/sound/sound_controller.h"

/// Finds the breaths between words, steps through them, and turns them down. What went wrong last stands in
/// `BreathState::breathError`.
class Breaths : public SoundController {
 public:
  Breaths(EditSession& session, Transport& transport, Previews& previews);

  // ---- The scan

  /// Needed once for each recording; the first use of a reduction starts it too.
  Task<EditResult> scanBreaths(EditScope scope);
  /// Near its end it can't be cancelled any more.
  void requestBreathScanCancel();
  Observable<BreathScanProgress>& scanProgress() { return progress_; }

  // ---- The review of the likely ones

  /// `reveal` has the transcript scroll there.
  void selectBreath(const BreathOccurrence& breath, bool reveal = true);
  void stepBreath(int step);
  void dismissBreathReview();
  /// Plays it with what is around it.
  Task<> previewBreath(EditScope scope, BreathOccurrence breath);

  // ---- The treatment

  /// One of the actions that `BreathOccurrence::allows`.
  Task<EditResult> treatBreath(EditScope scope, BreathOccurrence breath, QString action);
  /// Of all breaths without a treatment of their own.
  Task<EditResult> setBreathReduction(EditScope scope, BreathReductionLevel level);
  Task<EditResult> setBreathCustom(EditScope scope, Decibels gain, double minConfidence);

 private:
  struct Scan {
    EditScope scope;
    CancellationSource cancel;
    /// Cancels it in the engine, which has begun with it.
    std::optional<quint64> generation;
    BusyMark busy;
    qint64 startedAt = 0;
    TimeLeftEstimator timeLeft;
    Clock::Timer poll;

    void end() {
      poll.reset();
      busy.end();
    }
  };
  using Apply = std::function<Task<CommittedEdit>(const OrvoEditorHandle& engine, quint64 compositionId)>;

  Task<EditResult> run(Scan& scan);
  void look(Scan& scan);
  void cancelInEngine(const Scan& scan) const;
  Task<StateChange> read(EditScope scope);
  void scanIfTreatedButUndetected();
  Task<> scanWhenIdle(EditScope scope);

  EditPlan treatmentPlan(const char* name);
  Task<EditResult> reduce(EditScope scope, bool needsScan, Apply apply);
  void showError(const QString& message, bool isScan = false);

  template <class Change>
  void updateBreaths(Change change) {
    updateSound([&](SoundState& sound) { change(sound.breaths); });
  }

  Transport& transport_;
  Previews& previews_;
  EditorBreathService service_;
  std::shared_ptr<Scan> scan_;
  Observable<BreathScanProgress> progress_;
  /// What the engine said last: whether breaths of the recording haven't been looked for.
  bool isScanNeeded_ = false;
  /// The composition for which a scan was started by itself.
  std::optional<quint64> scannedFor_;
  Subscription loaded_, refreshed_, closing_;
};
