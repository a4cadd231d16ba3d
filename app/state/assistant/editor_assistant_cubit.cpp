#include "app/state/assistant/editor_assistant_cubit.h"

EditorAssistantCubit::EditorAssistantCubit(std::shared_ptr<AudioSettingsCubit> audio, Services services)
    : AssistantSession(std::move(services)), audio_(std::move(audio)) {}

EditorAssistantCubit::~EditorAssistantCubit() = default;

std::shared_ptr<EditorAssistantCubit> EditorAssistantCubit::create(
    std::shared_ptr<TranscriptEditCubit> editing, std::shared_ptr<AudioSettingsCubit> audio,
    bool hasTranscript, Services services) {
  const std::shared_ptr<EditorAssistantCubit> assistant(
      new EditorAssistantCubit(std::move(audio), std::move(services)));
  assistant->tools_ = std::make_unique<AssistantTools>(*assistant, assistant->questions_,
                                                       assistant->feedback_, assistant);
  assistant->connection_ = std::make_unique<AssistantConnection>(
      *assistant,
      AssistantConnection::Controllers{assistant->openQuestions_, assistant->conversation_,
                                       assistant->feedback_, *assistant->tools_},
      hasTranscript);
  assistant->setEditing(std::move(editing));
  return assistant;
}

void EditorAssistantCubit::close() {
  if (isClosed()) return;
  connection_->close();
  AssistantSession::close();
}

void EditorAssistantCubit::markEditorPanelViewed(std::optional<QString> panel) {
  visiblePanel = panel;
  update([&](EditorAssistantState& state) {
    if (panel) state.unviewedPanelChanges.remove(*panel);
    if (panel == u"assistant") state.unreadAgentResponseCount = 0;
  });
}
