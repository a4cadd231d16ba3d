#pragma once

#include "app/services/analytics/analytics_service.h"
#include "app/services/online/auth_session.h"
#include "app/state/assistant/connection/editor_websocket_service.h"
#include "app/state/assistant/turn/assistant_turn.h"
#include "app/state/editing/transcript_edit_cubit.h"
#include "core/state/cubit.h"

/// What all controllers of the assistant of one recording share: the state, the running turn, and whom they
/// talk to.
class AssistantCore : public Cubit<EditorAssistantState> {
  Q_OBJECT

 public:
  struct Services {
    std::function<Task<QString>()> accessToken = [] { return AuthSession::instance().accessToken(); };
    BackendMaintenance& maintenance = BackendMaintenance::instance();
    AnalyticsService& analytics = AnalyticsService::instance();
    Clock& clock = SystemClock::instance();
    OpenAssistantWire openWire = &openAssistantWire;
  };
  explicit AssistantCore(Services services) : services(std::move(services)) {}

  /// Copies the state, lets `change` edit the copy, and publishes it.
  template <class Change>
  void update(Change&& change) {
    Cubit::update(std::forward<Change>(change));
  }
  /// Each task of a controller begins with `const auto self = core_.alive();`, so that all of this
  /// outlives it.
  std::shared_ptr<void> alive() const { return owner_.lock(); }
  void setOwner(std::weak_ptr<void> owner) { owner_ = std::move(owner); }

  const Services services;

  /// The editing state of the recording. Borrowed: never closed here.
  const std::shared_ptr<TranscriptEditCubit>& editing() const { return editing_; }
  void setEditing(std::shared_ptr<TranscriptEditCubit> editing);
  /// Null before the first connection.
  std::shared_ptr<EditorWebSocketService> socket;

  /// Audio analysis runs: nothing can be asked for until it has ended.
  bool isAnalysisGateActive() const { return editing_ && editing_->state().project.isAnalyzingAudio; }

  AssistantTurn turn;
  void captureCompositions() {
    turn.compositions = editing_ ? editing_->session().queue().captureContext() : nullptr;
  }

  /// Edits waited for a review when the latest suggestions came, and are what these are about.
  bool suggestsReview = false;
  /// What the user has selected in the editor.
  std::optional<ExportRange> currentSelection;
  /// The tool panel that the user looks at. Empty while they are closed.
  QString visiblePanel = QStringLiteral("assistant");

 Q_SIGNALS:
  /// The analysis has begun or ended.
  void analysisGateChanged();
  /// Perhaps another composition is edited.
  void historyChanged();

 private:
  std::weak_ptr<void> owner_;
  /// What there was to review is settled: to suggest it again makes no sense.
  void followPendingEdits();

  std::shared_ptr<TranscriptEditCubit> editing_;
  bool hasPendingEdits_ = false;
  Subscription refreshes_;
};
