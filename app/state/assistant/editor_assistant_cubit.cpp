#include "app/state/assistant/editor_assistant_cubit.h"

EditorAssistantCubit::EditorAssistantCubit(std::shared_ptr<AudioSettingsCubit> audio,
                                           AssistantSession::Services services)
    : audio_(std::move(audio)), session_(std::move(services)) {
  connect(&session_, &CubitBase::stateChanged, this, &CubitBase::stateChanged);
}

EditorAssistantCubit::~EditorAssistantCubit() = default;

std::shared_ptr<EditorAssistantCubit> EditorAssistantCubit::create(
    std::shared_ptr<TranscriptEditCubit> editing, std::shared_ptr<AudioSettingsCubit> audio,
    bool hasTranscript, AssistantSession::Services services) {
  const std::shared_ptr<EditorAssistantCubit> assistant(
      new EditorAssistantCubit(std::move(audio), std::move(services)));
  AssistantSession& session = assistant->session_;
  session.setOwner(assistant);
  assistant->tools_ =
      std::make_unique<AssistantTools>(session, assistant->questions_, assistant->feedback_, assistant);
  assistant->connection_ = std::make_unique<AssistantConnection>(
      session,
      AssistantConnection::Controllers{assistant->openQuestions_, assistant->conversation_,
                                       assistant->feedback_, *assistant->tools_},
      hasTranscript);
  session.setEditing(std::move(editing));
  return assistant;
}

void EditorAssistantCubit::close() {
  if (isClosed()) return;
  connection_->close();
  session_.close();
  CubitBase::close();
}

void EditorAssistantCubit::markEditorPanelViewed(std::optional<QString> panel) {
  session_.visiblePanel = panel;
  session_.update([&](EditorAssistantState& state) {
    if (panel) state.unviewedPanelChanges.remove(*panel);
    if (panel == u"assistant") state.unreadAgentResponseCount = 0;
  });
}
