/*
 * Ties the assistant to the editing state of a recording: it passes on the session's signals and
 * withdraws review suggestions once no edits are pending.
 */
#include "app/state/assistant/turn/assistant_core.h"

void AssistantCore::setEditing(std::shared_ptr<TranscriptEditCubit> editing) {
  // Otherwise signals of the previous session would still arrive here. `editing` itself must not
  // be null.
  if (editing_) editing_->session().QObject::disconnect(this);
  editing_ = std::move(editing);
  connect(&editing_->session(), &EditSession::projectChanged, this, &AssistantCore::analysisGateChanged);
  connect(&editing_->session(), &EditSession::historyChanged, this, &AssistantCore::historyChanged);
  refreshes_ = editing_->session().refreshed().listen([this] { followPendingEdits(); });
  // Compositions that the turn already holds stay, also when the editing state is replaced.
  if (!turn.compositions) captureCompositions();
  Q_EMIT historyChanged();
}

void AssistantCore::followPendingEdits() {
  const bool hadSome = std::exchange(hasPendingEdits_, editing_->state().history.hasPendingEdits);
  const auto& ask = state().inlineAsk;
  if (suggestsReview && hadSome && !hasPendingEdits_ && turn.isIdle() && ask && ask->isSuggestions())
    update([](EditorAssistantState& state) { state.inlineAsk.reset(); });
}
