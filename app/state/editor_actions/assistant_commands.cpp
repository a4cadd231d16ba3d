#include "app/state/editor_actions/assistant_commands.h"

Task<Json> assistantCommand(std::shared_ptr<TranscriptEditCubit> editing, Json command) {
  if (!editing->session().isOpen()) throw std::runtime_error("The editor is not ready");
  command["recording_id"] = editing->recordingId();
  const QString answer = co_await editing->session().services().editor.assistantCommandForRecording(
      editing->recordingId(), QString::fromUtf8(toJsonText(command)));
  Json answered = parseJson(answer.toUtf8());
  if (answered.is_null()) co_return Json::object();
  if (!answered.is_object()) throw JsonError("the engine's answer is no object");
  co_return answered;
}

std::optional<double> assistantJobProgress(const TranscriptEditCubit& editing, const QString& toolName) {
  const bool isRendering = editing.state().busy.busyReason == BusyReason::preparingPlosiveRepair;
  if (toolName != u"set_plosive_repair" || !isRendering) return std::nullopt;
  return editing.session().busy().progress().value();
}
