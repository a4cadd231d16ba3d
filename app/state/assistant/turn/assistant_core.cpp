#include "app/state/assistant/turn/assistant_core.h"

void AssistantCore::setEditing(std::shared_ptr<TranscriptEditCubit> editing) {
  if (editing_) editing_->session().QObject::disconnect(this);
  editing_ = std::move(editing);
  connect(&editing_->session(), &EditSession::projectChanged, this, &AssistantCore::analysisGateChanged);
  connect(&editing_->session(), &EditSession::historyChanged, this, &AssistantCore::historyChanged);
  refreshes_ = editing_->session().refreshed().listen([this] {
    if (state().completedSuggestionLabels.isEmpty()) return;
    update([](EditorAssistantState& state) {
      for (const QString& label : state.completedSuggestionLabels)
        ++state.editsSinceSuggestionCompletion[label];
    });
  });
  if (!turn.compositions) captureCompositions();
  Q_EMIT historyChanged();
}
