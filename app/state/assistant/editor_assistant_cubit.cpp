#include "app/state/assistant/editor_assistant_cubit.h"

EditorAssistantCubit::EditorAssistantCubit(std::shared_ptr<AudioSettingsCubit> audio,
                                           AssistantSession::Services services)
    : audio_(std::move(audio)), session_(std::move(services)) {
  connect(&session_, &CubitBase::stateChanged, this, &EditorAssistantCubit::follow);
}

EditorAssistantCubit::~EditorAssistantCubit() = default;

std::shared_ptr<EditorAssistantCubit> EditorAssistantCubit::create(
    std::shared_ptr<TranscriptEditCubit> editing, std::shared_ptr<AudioSettingsCubit> audio,
    AssistantSession::Services services) {
  const std::shared_ptr<EditorAssistantCubit> assistant(
      new EditorAssistantCubit(std::move(audio), std::move(services)));
  AssistantSession& session = assistant->session_;
  session.setOwner(assistant);
  assistant->tools_ =
      std::make_unique<AssistantTools>(session, assistant->questions_, assistant->feedback_, assistant);
  assistant->connection_ = std::make_unique<AssistantConnection>(
      session, AssistantConnection::Controllers{assistant->openQuestions_, assistant->conversation_,
                                                assistant->feedback_, *assistant->tools_});
  session.setEditing(std::move(editing));
  return assistant;
}

void EditorAssistantCubit::close() {
  if (isClosed()) return;
  connection_->close();
  session_.close();
  CubitBase::close();
}

void EditorAssistantCubit::follow() {
  Q_EMIT stateChanged();
  if (isWorking() != std::exchange(wasWorking_, isWorking())) Q_EMIT workingChanged();
  const QSet<QString> changes = state().unviewedPanelChanges;
  if (changes != std::exchange(seenPanelChanges_, changes)) Q_EMIT unviewedPanelChangesChanged();
}

void EditorAssistantCubit::markEditorPanelViewed(const QString& panelId) {
  session_.visiblePanel = panelId;
  session_.update([&](EditorAssistantState& state) {
    state.unviewedPanelChanges.remove(panelId);
    if (panelId == u"assistant") state.unreadAgentResponseCount = 0;
  });
}

void EditorAssistantCubit::setCurrentSelection(std::optional<TimeRange> range) {
  const auto milliseconds = [](Seconds time) {
    return quint64(std::max(0ll, std::llround(time.count() * 1000)));
  };
  session_.currentSelection.reset();
  if (range) session_.currentSelection = ExportRange{milliseconds(range->start), milliseconds(range->end)};
}
