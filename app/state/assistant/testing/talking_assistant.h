#pragma once

#include "app/state/assistant/editor_assistant_cubit.h"
#include "app/state/assistant/testing/scripted_service.h"
#include "app/state/editing/session/assistant_access.h"
#include "app/state/editing/testing/ten_word_recording.h"
#include "app/state/editor_actions/testing/recording_assistant.h"
#include "core/wire/assistant_schema.h"
#include "testing/wait_for.h"

/// The assistant of an open recording, in conversation with a service that the test plays.
///
///   struct Chat : Talking<TenWordRecording> {};
///   TEST_F(Chat, IsPolite) {
///     ask("Hello");
///     service.say({{"type", "agent_message"}, {"content", "Hi"}});
///     EXPECT_EQ(chat(), (QStringList{"user: Hello", "assistant: Hi"}));
///   }
template <class Recording>
struct Talking : Recording {
  ScriptedService service;
  BackendMaintenance maintenance;
  std::shared_ptr<EditorAssistantCubit> assistant;

  void SetUp() override {
    Recording::SetUp();
    if constexpr (requires { Recording::opens(); }) ASSERT_TRUE(Recording::opens());
    beginTalking();
  }
  void beginTalking() {
    const auto quiet = std::make_shared<QuietOutput>();
    assistant =
        EditorAssistantCubit::create(this->editing, std::make_shared<AudioSettingsCubit>(quiet, quiet),
                                     {.accessToken = []() -> Task<QString> { co_return "token"; },
                                      .maintenance = maintenance,
                                      .analytics = this->analytics,
                                      .clock = this->clock,
                                      .openWire = service.wire()});
    resultOf(assistant->connection().connect());
    service.say({{"type", "session_info"}, {"session_id", "s"}, {"is_new_session", true}});
  }
  void TearDown() override {
    assistant->close();
    Recording::TearDown();
  }

  const EditorAssistantState& state() const { return assistant->state(); }
  /// Who said what; "…" behind a reply that isn't complete.
  QStringList chat() const {
    QStringList lines;
    for (const EditorChatMessage& message : state().messages)
      lines << message.role + ": " + message.content + (message.isComplete ? "" : "…");
    return lines;
  }
  /// Waits until the service has heard this from the user.
  bool hears(const QString& text) {
    return waitFor([&] {
      const auto heard = service.heardOf("user_message");
      return !heard.isEmpty() && optionalString(heard.last(), "content") == text;
    });
  }
  /// As typed and sent by the user.
  void ask(const QString& text) {
    assistant->conversation().submitComposerText(text);
    ASSERT_TRUE(hears(text));
  }
  /// The connection is lost, and comes back.
  void reconnect() {
    service.drop();
    this->clock.advance(std::chrono::seconds(1));
    ASSERT_TRUE(waitFor([&] { return state().isConnected; }));
  }
  void reply(const char* text, bool streaming = false) {
    service.say({{"type", "agent_message"}, {"content", text}, {"streaming", streaming}});
  }
  /// The call of a tool, as the service sends it.
  Json frameOf(const char* tool, const Json& arguments = Json::object()) {
    return {{"type", "client_tool_call"},
            {"tool_call_id", "call" + std::to_string(++calls)},
            {"tool_name", tool},
            {"arguments", arguments}};
  }
  /// A call of a tool as a command, whose receipt the engine keeps.
  Json commandOf(const char* tool, const Json& arguments = Json::object()) {
    Json frame = frameOf(tool, arguments);
    const Json context = resultOf(this->editing->assistant().assistantCommand({{"action", "context"}}));
    const QString text = QString::fromUtf8(toJsonText(arguments));
    frame.update(CommandMetadata{.operationId = QStringLiteral("operation%1").arg(calls),
                                 .runId = "run",
                                 .executionSessionId = requiredString(context, "execution_session_id"),
                                 .expectedContext = ExecutionContext::fromJson(context),
                                 .argumentsHash = assistantHashOf(text),
                                 .argumentsJson = text}
                     .toJson());
    return frame;
  }
  /// Waits for the newest result of this call.
  Json resultFor(const Json& frame) {
    Json answer;
    EXPECT_TRUE(waitFor([&] {
      const auto results = service.heardOf("tool_result");
      if (results.isEmpty() || results.last()["tool_call_id"] != frame["tool_call_id"]) return false;
      answer = results.last();
      return true;
    }));
    return answer;
  }
  Json answerTo(const Json& frame) {
    service.say(frame);
    return resultFor(frame);
  }
  Json call(const char* tool, const Json& arguments = Json::object()) {
    return answerTo(frameOf(tool, arguments));
  }
  Json command(const char* tool, const Json& arguments = Json::object()) {
    return answerTo(commandOf(tool, arguments));
  }

  int calls = 0;
};
