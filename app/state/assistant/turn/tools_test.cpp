#include "app/state/assistant/talking_assistant.h"
#include "app/state/editing/project/stored_recording.h"

namespace {

/// Its edits are saved, too.
struct AssistantToolCalls : Talking<StoredRecording> {};

}  // namespace

TEST_F(AssistantToolCalls, AreRefusedInWords) {
  ask("Try");
  const auto kind = [&](const char* tool, const Json& arguments = Json::object()) {
    return call(tool, arguments)["result"]["error"]["kind"];
  };
  EXPECT_EQ(kind("find_text", {{"text", 7}}), "internal_error");
  EXPECT_EQ(call("find_in_transcript", {{"text", "w3"}})["result"]["total"], 1);
  EXPECT_EQ(state().toolExecutions.last().name, "find_text");
  editing->session().update([](TranscriptEditState& editor) { editor.project.isAnalyzingAudio = true; });
  EXPECT_TRUE(
      optionalString(call("find_text", {{"text", "w3"}}), "error")->startsWith("audio_analysis_running"));
  EXPECT_EQ(call("get_editor_state")["error"], Json());
  editing->session().update([](TranscriptEditState& editor) { editor.project.isAnalyzingAudio = false; });
  editing->session().queue().compositionChanged(editing->scope());  // By the user.
  EXPECT_EQ(kind("find_text", {{"text", "w3"}}), "composition_changed");
  EXPECT_EQ(state().thinkingStep, ThinkingStep::Thinking);
}

TEST_F(AssistantToolCalls, ShowWhatTheyDid) {
  ask("Try");
  const Json staged = command("delete_phrases", {{"phrases", {"w3"}}});
  EXPECT_EQ(staged["result"]["staged"], true) << staged;
  EXPECT_TRUE(staged["execution_context"].contains("revision"));
  EXPECT_TRUE(editing->state().history.hasPendingEdits);
  EXPECT_TRUE(editing->state().history.selectedGroupId);
  EXPECT_TRUE(state().toolExecutions.last().hasEdited());
  command("set_master_gain", {{"gain_db", 3}});
  EXPECT_EQ(state().unviewedPanelChanges, QSet<QString>{"mixer"});
  assistant->markEditorPanelViewed("mixer");
  command("set_master_gain", {{"gain_db", 2}});
  EXPECT_TRUE(state().unviewedPanelChanges.isEmpty());
  reply("Done.");
  EXPECT_EQ(state().unreadAgentResponseCount, 1);
  EXPECT_EQ(state().messages.last().toolExecutions.size(), 3);
}
