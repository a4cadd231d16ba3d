#pragma once

#include "app/services/analytics/analytics_service.h"
#include "app/services/config/app_config.h"
#include "app/services/engine/orvo_editor_service.h"
#include "app/services/engine/waveform_cache_service.h"
#include "app/services/lifecycle/quit_save_flusher.h"
#include "app/services/online/auth_session.h"
#include "app/state/editing/history/deeds.h"
#include "app/state/editing/session/busy_marks.h"
#include "app/state/editing/session/edit_plan.h"
#include "app/state/editing/session/edit_queue.h"
#include "app/state/editing/session/state_refresh.h"
#include "app/state/editing/transcript_edit_state.h"
#include "core/state/cubit.h"

/// What all controllers of the editing state of one recording share: the state, the engine, and the way of an
/// edit. A controller gets this and the controllers that it calls; what comes back comes as an event.
///
/// An operation that changes words, pauses, speakers or compositions runs through `edit()`:
///
///   Task<EditResult> TextEdits::assignSpeaker(EditScope scope, UnitRange units, QString speakerId) {
///     const auto outcome = co_await session_.edit(
///         scope, {.name = "assignSpeaker", .units = units, .feature = "assign_speaker"},
///         [&](EditTurn turn) -> Task<EditResult> {
///           co_await session_.engine(turn.scope).assignSpeakerAndCommit(turn.units.first, turn.units.last(),
///                                                                       speakerId, turn.compositionId);
///           co_return EditResult::Applied;
///         });
///     co_return outcome.result;
///   }
///
/// Within the body call other operations with `turn.scope`: with another scope they would wait for the end of
/// this edit, for ever.
class EditSession : public Cubit<TranscriptEditState> {
  Q_OBJECT

 public:
  struct Services {
    OrvoEditorService& editor = OrvoEditorService::instance();
    OrvoEditorRuntime& runtime = OrvoEditorRuntime::instance();
    PlatformAssets assets = PlatformAssets();
    AnalyticsService& analytics = AnalyticsService::instance();
    QuitSaveFlusher& quitSaves = QuitSaveFlusher::instance();
    Clock& clock = SystemClock::instance();
    std::shared_ptr<WaveformCacheService> waveforms = WaveformCacheService::instance();
    /// For speech that the engine has made by the back end.
    QUrl backend = AppConfig::djangoUrl();
    std::function<Task<QString>()> accessToken = [] { return AuthSession::instance().accessToken(); };
  };
  explicit EditSession(QString recordingId, Services services);

  /// What tasks keep alive: the whole editing state. This itself while it has no owner.
  void setOwner(std::weak_ptr<void> owner) { owner_ = std::move(owner); }
  std::shared_ptr<void> owner() { return owner_ ? owner_->lock() : shared_from_this(); }

  const QString& recordingId() const { return recordingId_; }
  const Services& services() const { return services_; }
  Clock& clock() const { return services_.clock; }

  // ---- Scopes and the engine. All recordings share one engine handle, so nobody keeps it.

  /// For the user, on what is open now. The members of the copy say for whom else.
  EditScope scope() const;
  /// The recording is open in the engine, and this isn't being closed.
  bool isOpen() const { return load_ && !isClosing_; }
  bool isClosing() const { return isClosing_; }
  /// Throws Cancelled once the scope's load is over. Ask for it at each call.
  const OrvoEditorHandle& engine(const EditScope& scope) const;

  // ---- The state

  /// Copies the state, lets `change` edit the copy, and publishes it.
  template <class Change>
  void update(Change&& change) {
    TranscriptEditState next = state();
    next.history.lastUndoRedoEvent.reset();
    std::forward<Change>(change)(next);
    publish(std::move(next));
  }
  /// Moves on without a new state.
  Observable<Playhead>& playhead() { return playhead_; }
  /// Of a file that is added, from 0 to 1. None: not known.
  Observable<std::optional<double>>& importProgress() { return importProgress_; }

  // ---- Changing the project

  /// Why something that needs this can't be done now: for the operation, and for the control that offers it.
  /// None when it can. What runs in a turn isn't held up by the edit that it belongs to.
  std::optional<QString> refusal(EditNeeds needs, const EditScope& scope) const;
  /// Whether something that needs this can be done now, when the user asks for it.
  bool accepts(EditNeeds needs) const { return !refusal(needs, scope()); }
  /// Waits for the turn, finds the units again, marks the editor busy, pauses playback, runs the body, and
  /// when the project has changed, also after a failure, has it saved and reads it again. Never throws.
  Task<EditOutcome> edit(EditScope scope, EditPlan plan, EditBody body);
  /// The project has changed outside of edits: it is saved soon. With a feature it counts as the user's
  /// edit, unless the assistant made it.
  void changed(const EditScope& scope, const QString& feature = {});
  /// Reads the engine again, see StateRefresh::run.
  Task<> refresh(EditScope scope, StateChange change = {}) { return refresh_.run(scope, std::move(change)); }

  /// What an undo takes back, and a redo does again.
  Deeds& deeds() { return deeds_; }
  EditQueue& queue() { return queue_; }
  BusyMarks& busy() { return busy_; }
  /// For a controller that reads something more with every refresh.
  StateRefresh& refreshes() { return refresh_; }

  // ---- Events

  /// The recording was opened, and the state shows it. With the scope of the new load.
  EventStream<EditScope>& loaded() { return loaded_; }
  /// The analysis that follows a load has ended, also when it failed.
  EventStream<EditScope>& analyzed() { return analyzed_; }
  /// The engine was read again.
  EventStream<>& refreshed() { return refreshed_; }
  /// Somebody plays, stops or seeks: previews forget what they wanted to stop.
  EventStream<>& playbackTaken() { return playbackTaken_; }
  /// The project has changed and isn't saved.
  EventStream<>& unsaved() { return unsaved_; }
  /// Another composition is the active one. Once for each edit, whatever it called.
  struct CompositionEvent {
    CompositionChange change = CompositionChange::Made;
    quint64 composition = 0;
    bool isOfAssistant = false;
    /// What was asked for before was meant for another one.
    bool isChoice() const {
      return change == CompositionChange::Created || change == CompositionChange::Chosen;
    }
  };
  EventStream<CompositionEvent>& compositionChanged() { return compositionChanged_; }
  /// It is about to be closed. Send now, without a wait, what the engine must still hear, and stop all
  /// timers.
  EventStream<EditScope>& closing() { return closing_; }

  // ---- For whoever opens and closes the recording

  /// The engine holds the recording from now on. Ends the load before.
  EditScope open(OrvoEditorHandle engine);
  /// Scopes of the load are over from now on.
  void endLoad();
  /// Emits `closing()`. No edit is accepted any more; those that were are still carried out.
  void beginClosing();

 Q_SIGNALS:
  // After stateChanged(), each when its record differs.
  void busyChanged();
  void projectChanged();
  void textChanged();
  void historyChanged();
  void playbackChanged();
  void soundChanged();
  void exportsChanged();

 private:
  friend class StateRefresh;
  void publish(TranscriptEditState next);
  std::optional<QString> refusalOf(const EditPlan& plan, const EditScope& scope) const;
  Task<EditOutcome> editInTurn(EditScope scope, const EditPlan& plan, TranscriptSnapshot asked,
                               const EditBody& body);
  Task<> show(EditScope scope, const EditPlan& plan, const HistoryState& before, quint64 version,
              EditOutcome& outcome);
  void tellComposition(const EditScope& scope, CompositionChange change, quint64 before);

  QString recordingId_;
  Services services_;
  std::optional<std::weak_ptr<void>> owner_;
  std::shared_ptr<EditScope::Load> load_;
  bool isClosing_ = false;
  /// False from a new load on until its first refresh: the state's words are those of the load before.
  bool isShown_ = false;
  std::optional<quint64> toldComposition_;

  Observable<Playhead> playhead_;
  Observable<std::optional<double>> importProgress_;
  Deeds deeds_;
  EditQueue queue_;
  BusyMarks busy_;
  StateRefresh refresh_{*this};

  EventStream<EditScope> loaded_, analyzed_, closing_;
  EventStream<> refreshed_, playbackTaken_, unsaved_;
  EventStream<CompositionEvent> compositionChanged_;
};
