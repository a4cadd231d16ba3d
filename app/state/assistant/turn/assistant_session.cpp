/*
 * Moves the session to another transcript: drops the old signal connections, makes new ones, and
 * captures compositions if the turn has none.
 */
#include "app/state/assistant/turn/assistant_session.h"

void AssistantSession::setEditing(std::shared_ptr<TranscriptEditCubit> editing) {
  if (editing_) editing_->session().QObject::disconnect(this);
  // The new one must not be null, as its session is connected to next.
  editing_ = std::move(editing);
  connect(&editing_->session(), &EditSession::projectChanged, this, &AssistantSession::analysisGateChanged);
  connect(&editing_->session(), &EditSession::historyChanged, this, &AssistantSession::historyChanged);
  if (!turn.compositions) captureCompositions();
  Q_EMIT historyChanged();
}
