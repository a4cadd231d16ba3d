/*
 * Puts the assistant of one recording together and relays its state to the views. create() builds
 * the parts around one core; from then on each change that the core announces runs through
 * follow(), which passes it on and compares it with the values seen last to raise two narrower
 * signals. close() takes the connection down before the core, and a second call does nothing.
 */
#include "app/state/assistant/editor_assistant_cubit.h"

EditorAssistantCubit::EditorAssistantCubit(std::shared_ptr<AudioSettingsCubit> audio,
                                           AssistantCore::Services services)
    : audio_(std::move(audio)), core_(std::move(services)) {
  connect(&core_, &CubitBase::stateChanged, this, &EditorAssistantCubit::follow);
}

EditorAssistantCubit::~EditorAssistantCubit() = default;

std::shared_ptr<EditorAssistantCubit> EditorAssistantCubit::create(
    std::shared_ptr<TranscriptEditCubit> editing, std::shared_ptr<AudioSettingsCubit> audio,
    AssistantCore::Services services) {
  const std::shared_ptr<EditorAssistantCubit> assistant(
      new EditorAssistantCubit(std::move(audio), std::move(services)));
  AssistantCore& core = assistant->core_;
  core.setOwner(assistant);
  assistant->tools_ =
      std::make_unique<AssistantTools>(core, assistant->questions_, assistant->feedback_, assistant);
  assistant->connection_ = std::make_unique<AssistantConnection>(
      core, AssistantConnection::Controllers{assistant->openQuestions_, assistant->conversation_,
                                             assistant->feedback_, *assistant->tools_});
  // Comes after the connection is built, which subscribes to historyChanged in its constructor and
  // would miss a change announced earlier.
  core.setEditing(std::move(editing));
  return assistant;
}

void EditorAssistantCubit::close() {
  if (isClosed()) return;
  connection_->close();
  core_.close();
  CubitBase::close();
}

void EditorAssistantCubit::follow() {
  Q_EMIT stateChanged();
  // std::exchange keeps the new value and gives back the old, so the signal marks a flip, not each
  // update.
  if (isWorking() != std::exchange(wasWorking_, isWorking())) Q_EMIT workingChanged();
  const QSet<QString> changes = state().unviewedPanelChanges;
  if (changes != std::exchange(seenPanelChanges_, changes)) Q_EMIT unviewedPanelChangesChanged();
}

void EditorAssistantCubit::markEditorPanelViewed(const QString& panelId) {
  core_.visiblePanel = panelId;
  core_.update([&](EditorAssistantState& state) {
    state.unviewedPanelChanges.remove(panelId);
    if (panelId == u"assistant") state.unreadAgentResponseCount = 0;
  });
}

void EditorAssistantCubit::setCurrentSelection(std::optional<TimeRange> range) {
  // Cleared first, so that no range leaves no selection.
  core_.currentSelection.reset();
  if (range) core_.currentSelection = ExportRange::of(*range);
}
