/*
 * Runs the socket service and the command coordinator against a scripted engine and a scripted
 * remote service, on a clock that the tests move by hand. A call enters through service.say(),
 * reaches run() by way of the coordinator, and its result is read from what the service heard.
 * told collects the connection's events, ran the tools started, and engine.log the commands that
 * name an operation. An entry made in slow before the call holds that tool back until it is set.
 */
#include <gtest/gtest.h>

#include "app/state/assistant/connection/editor_websocket_service.h"
#include "app/state/assistant/testing/scripted_service.h"
#include "core/wire/assistant_schema.h"
#include "packages/desktop_sign_in/sign_in_errors.h"
#include "testing/print_text.h"
#include "testing/result_of.h"
#include "testing/test_clock.h"

using namespace std::chrono_literals;

namespace {

/// An engine that keeps commands and their receipts.
struct ScriptedEngine {
  // The state goes from running to saving, completed and acknowledged, as complete, persisted and
  // ack arrive.
  struct Operation {
    QString state;
    Json receipt = {};
  };
  std::map<QString, Operation> operations;
  QStringList log;
  bool savesFail = false;
  QString session = "s1";
  SharedResult<> free;  ///< It tells its context once this is set.
  bool isBusy = false;

  Json context() const {
    return {{"execution_session_id", session}, {"composition_id", "0"}, {"revision", "1"}};
  }
  Task<Json> answer(Json command) {
    const QString action = requiredString(command, "action");
    if (action == "protocol") co_return Json{{"schema_hash", assistantSchemaHash()}};
    // Only the context waits, not the protocol, so a busy engine holds the coordinator's context()
    // at its second command.
    if (action == "context" && isBusy) co_await free;
    if (action == "context") co_return context();
    if (action == "outbox") {
      Json receipts = Json::array();
      // Acknowledged operations drop out here, which ends the repeats. The map goes by id, not by
      // age.
      for (const auto& [id, operation] : operations)
        if (operation.state == "completed") receipts.push_back(operation.receipt);
      co_return Json{{"receipts", receipts}};
    }
    const QString id = requiredString(command, "operation_id");
    log << action + " " + id;
    // A begin for a known id falls through to the last answer. That one has no "admitted", so the
    // coordinator can't run the tool again.
    const bool isNew = !operations.contains(id);
    if (action == "begin" && isNew) {
      operations[id] = {"running"};
      co_return Json{{"state", "running"}, {"admitted", true}, {"before_context", context()}};
    }
    // The empty object is what status() reads as not known.
    if (isNew) co_return Json::object();
    Operation& operation = operations[id];
    if (action == "complete") {
      operation = {"saving", command["receipt"]};
      // The receipt has to name its operation, or it couldn't be matched with an acknowledgement
      // later.
      operation.receipt["operation_id"] = id;
    }
    if (action == "persisted") operation.state = "completed";
    if (action == "ack") operation.state = "acknowledged";
    co_return Json{{"state", operation.state}, {"receipt", operation.receipt}, {"before_context", context()}};
  }
  Task<> save() {
    // Logged before it can throw, so that a failed attempt shows too.
    log << "save";
    if (savesFail) throw std::runtime_error("The disk is full");
    co_return;
  }
};

// Without an operation the call has no durable id. With one it carries the whole set of fields,
// and the hash is that of the arguments' text, "{}".
Json callOf(const char* tool, const char* id, const char* operation = nullptr) {
  Json call = {{"type", "client_tool_call"}, {"tool_call_id", id}, {"tool_name", tool}};
  if (operation)
    call.update({{"operation_id", operation},
                 {"run_id", "run"},
                 {"execution_session_id", "s1"},
                 {"writer_epoch", 1},
                 {"arguments_hash", assistantHashOf("{}")},
                 {"arguments_json", "{}"}});
  return call;
}

struct AssistantConnectionTest : testing::Test {
  TestClock clock;
  ScriptedEngine engine;
  ScriptedService service;
  QStringList told;
  std::exception_ptr noToken;
  /// What runs waits for this, if the test wants it.
  std::map<QString, SharedResult<>> slow;
  QStringList ran, askedToEnd;
  // Stands after the clock, the engine and the service, because members are made in this order and
  // newSocket() uses them.
  std::shared_ptr<EditorWebSocketService> socket = newSocket();

  Task<QString> token() {
    if (noToken) std::rethrow_exception(noToken);
    co_return "token";
  }
  Task<ToolResult> run(ClientToolCall call) {
    // Noted before the wait and the exception: ran counts starts, not ends.
    ran << call.toolCallId;
    if (call.toolCallId == "broken") throw std::runtime_error("broken");
    if (const auto wait = slow.find(call.toolCallId); wait != slow.end()) co_await wait->second;
    co_return ToolResult{.toolCallId = call.toolCallId, .result = {{"status", "applied"}}};
  }
  std::shared_ptr<EditorWebSocketService> newSocket() {
    // Each tool but find_text counts as mutating. That takes in ask_user, which the coordinator
    // exempts by name.
    const auto coordinator =
        std::make_shared<AssistantCommandCoordinator>(AssistantCommandCoordinator::Editor{
            .sendCommand = [this](Json command) { return engine.answer(std::move(command)); },
            .saveDrafts = [this] { return engine.save(); },
            .isMutating = [](const QString& tool) { return tool != "find_text"; },
            .jobProgress = [](const QString&) { return std::optional(0.5); }});
    using Down = EditorWebSocketService::Down;
    // The recording's id has a slash and a space, so that the address shows whether both are
    // escaped.
    return EditorWebSocketService::create(
        {.address = "ws://service/ws/editor",
         .recordingId = "a/b c",
         .hasTranscript = false,
         .clientTools = {"ask_user", "find_text"},
         .accessToken = [this] { return token(); },
         .coordinator = coordinator,
         .events = {
             .connected = [this] { told << "up"; },
             .disconnected = [this](Down how) { told << (how == Down::GivenUp ? "given up" : "down"); },
             .signedOut = [this](std::exception_ptr) { told << "signed out"; },
             .received = [](const EditorMessage&) {},
             .stopAcknowledged = [this] { told << "stopped"; },
             .toolCalled = [this](const ClientToolCall& call, const auto&) { return run(call); },
             .askToolToEnd = [this](const ClientToolCall& call) { askedToEnd << call.toolCallId; },
             .toolStatus = [](const QString& id) { return ToolStatusResponse{.toolCallId = id}; }},
         .openWire = service.wire(),
         .clock = clock});
  }
  void connect() {
    resultOf(socket->connect());
    ASSERT_TRUE(socket->isConnected());
  }
  Json lastResult() const {
    const auto results = service.heardOf("tool_result");
    return results.isEmpty() ? Json() : results.last();
  }
  void TearDown() override {
    // Tools still held are let go first, then the socket is disposed of, and settle() lets the
    // rest run out while the fixture's members still exist.
    for (auto& [id, wait] : slow) wait.set();
    socket->dispose();
    clock.settle();
  }
};

}  // namespace

TEST_F(AssistantConnectionTest, TellsTheServiceWhoComes) {
  connect();
  const QUrlQuery query(service.address);
  EXPECT_EQ(service.token, "token");
  // The slash becomes %2F and the space %20; a bare slash or a plus sign would fail here.
  EXPECT_TRUE(service.address.toString(QUrl::FullyEncoded).contains("?recording_id=a%2Fb%20c&"));
  EXPECT_EQ(query.queryItemValue("has_transcript"), "false");
  EXPECT_EQ(query.queryItemValue("execution_session_id"), "s1");
  EXPECT_EQ(query.queryItemValue("client_tools", QUrl::FullyDecoded), "ask_user,find_text");
  EXPECT_EQ(query.queryItemValue("protocol_schema"), assistantSchemaHash());
  // No composition has been set yet, so the query leaves the field out.
  EXPECT_FALSE(query.hasQueryItem("commit_id"));
}

TEST_F(AssistantConnectionTest, ACompositionThatCannotBeToldIsKnownToTheNextConnection) {
  connect();
  service.failsToHear = true;
  // The message is lost on the wire, yet the number 7 must be remembered and go into the next
  // address.
  socket->sendSetCommit({.commitId = 7});
  service.failsToHear = false;
  service.drop();
  clock.advance(1s);
  EXPECT_EQ(QUrlQuery(service.address).queryItemValue("commit_id"), "7");
}

TEST_F(AssistantConnectionTest, ComesBackEverLaterAndGivesUpAtLast) {
  service.isReachable = false;
  resultOf(socket->connect());
  // The waits double from 1 s to 16 s; 32 would follow, but 30 is the most. Each is checked 1 ms
  // early and then on time.
  for (const int seconds : {1, 2, 4, 8, 16, 30, 30, 30, 30, 30}) {
    const int before = service.connections;
    clock.advance(std::chrono::seconds(seconds) - 1ms);
    EXPECT_EQ(service.connections, before) << seconds;
    clock.advance(1ms);
    EXPECT_EQ(service.connections, before + 1) << seconds;
  }
  EXPECT_EQ(told.last(), "given up");
  clock.advance(10min);
  // The first attempt and ten repeats make 11, and ten more minutes add none.
  EXPECT_EQ(service.connections, 11);

  service.isReachable = true;  // Somebody presses Retry.
  connect();
  // Once the service has spoken, the next wait is 1 s again and not the 30 s reached before.
  service.say({{"type", "pong"}});
  service.drop();
  clock.advance(1s);  // As at first.
  EXPECT_TRUE(socket->isConnected());
}

TEST_F(AssistantConnectionTest, OnlyASignedOutUserHasToSignInAgain) {
  noToken = std::make_exception_ptr(std::runtime_error("no network"));
  resultOf(socket->connect());
  // A failure to get a token for want of a network is an ordinary loss, and is tried again after 1
  // s.
  EXPECT_EQ(told, QStringList{"down"});
  noToken = std::make_exception_ptr(NoCredentials());
  clock.advance(1s);
  EXPECT_EQ(told, (QStringList{"down", "down", "signed out"}));
  noToken = {};
  // A token could be had again by now, but after "signed out" nothing is tried by itself.
  clock.advance(10min);
  EXPECT_FALSE(socket->isConnected());
}

TEST_F(AssistantConnectionTest, ASilentConnectionIsGivenUp) {
  connect();
  clock.advance(30s);
  ASSERT_EQ(service.heardOf("ping").size(), 1);
  // The first ping goes out at 30 s and the answer comes at 44 s, within the 15 s allowed. The
  // next goes at 60 s, stays unanswered, and the connection is down at 75 s.
  clock.advance(14s);
  service.say({{"type", "pong"}});
  clock.advance(16s);  // The next ping.
  ASSERT_EQ(service.heardOf("ping").size(), 2);
  clock.advance(15s);
  EXPECT_EQ(told, (QStringList{"up", "down"}));
}

TEST_F(AssistantConnectionTest, BadFramesAreDropped) {
  connect();
  // Broken JSON, JSON that is no object, unknown types and missing fields. The call with an
  // operation id lacks the other fields that callOf() adds.
  for (const char* frame :
       {"", "{", "[1]", "7", R"({"type":5})", R"({"type":"news"})", R"({"type":"client_tool_call"})",
        R"({"type":"client_tool_call","tool_call_id":"x","tool_name":"find_text","operation_id":"o"})",
        R"({"type":"tool_result_ack"})", R"({"type":"session_info"})"})
    service.sayRaw(frame);
  // A sound call after the bad ones shows that the connection still works and that none of them
  // ran.
  service.say(callOf("find_text", "good"));
  clock.settle();
  EXPECT_EQ(ran, QStringList{"good"});
  EXPECT_EQ(told, QStringList{"up"});
}

TEST_F(AssistantConnectionTest, ACommandRunsOnceAndIsReportedOnceSaved) {
  connect();
  service.say(callOf("delete_phrases", "c1", "o1"));
  clock.settle();
  // The save stands between complete and persisted, and the status is read last, as the receipt is
  // taken from there.
  EXPECT_EQ(engine.log, (QStringList{"begin o1", "complete o1", "save", "persisted o1", "status o1"}));
  EXPECT_EQ(lastResult()["result"]["status"], "applied");

  service.say(callOf("delete_phrases", "c1", "o1"));  // Delivered again.
  service.drop();
  clock.advance(1s);  // The receipt comes again, until it is acknowledged.
  EXPECT_EQ(ran.size(), 1);
  // One run but three reports: after the save, for the repeated call, and after the new
  // connection.
  EXPECT_EQ(service.heardOf("tool_result").size(), 3);
  // Leads to acknowledge(), which finds the operation completed and only then sends ack to the
  // engine.
  service.say({{"type", "tool_result_ack"}, {"operation_id", "o1"}});
  clock.settle();
  EXPECT_EQ(engine.operations["o1"].state, "acknowledged");
}

TEST_F(AssistantConnectionTest, WhatIsNotSavedIsNeverReportedAsDone) {
  connect();
  // The save throws after "complete", so the engine's record of o1 stays at "saving" and the
  // coordinator counts o1 as unresolved.
  engine.savesFail = true;
  service.say(callOf("delete_phrases", "c1", "o1"));
  service.say(callOf("delete_phrases", "c2", "o2"));
  clock.settle();
  EXPECT_EQ(ran, QStringList{"c1"});  // Nobody knows what the next one would stand on.
  EXPECT_TRUE(socket->hasUnresolvedOperations());
  EXPECT_EQ(service.heardOf("tool_result")[0]["result"]["error"]["kind"], "outcome_unknown");
  socket->cancelProcessing();  // The service may still be at work.
  EXPECT_EQ(service.heardOf("cancel_request").size(), 1);

  engine.savesFail = false;  // Asked for again, it is only saved.
  resultOf(socket->sendMessage("again", {}));
  // begin now answers "saving" in the same session s1, so the drafts are saved and the tool isn't
  // run: ran still holds one c1.
  service.say(callOf("delete_phrases", "c1", "o1"));
  clock.settle();
  EXPECT_EQ(ran, QStringList{"c1"});
  EXPECT_EQ(lastResult()["result"]["status"], "applied");
  EXPECT_FALSE(socket->hasUnresolvedOperations());
}

TEST_F(AssistantConnectionTest, CallsAreRefusedInWords) {
  connect();
  // Naming the key is enough to make an entry that isn't set, on which run() then waits.
  slow["busy"];
  service.say(callOf("delete_phrases", "no receipt"));
  EXPECT_EQ(lastResult()["result"]["error"]["kind"], "unsupported_protocol");
  service.say(callOf("delete_phrases", "busy", "o1"));
  // While "busy" runs, 64 calls find room to wait and the 65th is refused.
  for (int i = 0; i < 65; i++) service.say(callOf("find_text", "waits"));
  clock.settle();
  EXPECT_EQ(lastResult()["error"], "The executor queue is full.");
  service.say(callOf("ask_user", "question"));  // Waits for nobody.
  clock.settle();
  EXPECT_EQ(ran, (QStringList{"busy", "question"}));
  slow["busy"].set();
  clock.settle();
  // The two that ran before and the 64 from the queue; the refused one never starts.
  EXPECT_EQ(ran.size(), 2 + 64);
}

TEST_F(AssistantConnectionTest, AStopDeclinesWhatWaits) {
  connect();
  slow["c1"];
  service.say(callOf("delete_phrases", "c1", "o1"));
  service.say(callOf("delete_phrases", "c2", "o2"));
  clock.settle();
  socket->cancelProcessing();
  // A second stop before the acknowledgement sends no second request.
  socket->cancelProcessing();
  EXPECT_EQ(service.heardOf("cancel_request").size(), 1);
  EXPECT_EQ(askedToEnd, QStringList{"c1"});
  service.say({{"type", "cancel_ack"}});
  clock.settle();
  // c2 never started. Its refusal comes as a result of its own, while c1 is still at work.
  EXPECT_EQ(lastResult()["tool_call_id"], "c2");
  EXPECT_EQ(lastResult()["result"]["error"]["kind"], "cancelled");
  slow["c1"].set();
  resultOf(socket->toolsIdle());
  EXPECT_EQ(ran, QStringList{"c1"});
  // c1 had begun and is not cut off: it ends in its own time and is reported as applied.
  EXPECT_EQ(lastResult()["result"]["status"], "applied");
}

TEST_F(AssistantConnectionTest, AStopTakesBackWhatIsntOnItsWayYet) {
  connect();
  // Holds the message back at the question for the context, before anything goes to the service.
  engine.isBusy = true;
  // Launched and not waited for, since it can't end until engine.free is set.
  launch(socket->sendMessage("delete everything", {}), "Sending");
  clock.settle();
  socket->cancelProcessing();
  service.say({{"type", "cancel_ack"}});
  engine.free.set();
  clock.settle();
  // The context has come by now, but the message was stopped meanwhile and must not follow.
  EXPECT_TRUE(service.heardOf("user_message").isEmpty());
  resultOf(socket->sendMessage("delete this", {}));
  EXPECT_EQ(service.heardOf("user_message").size(), 1);
}

/// The service would take the next message for its answer.
TEST_F(AssistantConnectionTest, AStopClosesTheQuestionThatNobodyAnswered) {
  // The name also serves as tool call id. requests is how many cancel requests the stop takes in
  // all: two when the question arrives or is answered only after the stop, one otherwise.
  struct Case {
    const char* name;
    bool comesBehindStop, isAnsweredBefore, mayAnswer;
    int requests;
  };
  constexpr Case cases[] = {{"on its way", true, false, false, 2},
                            {"answered too late", false, false, false, 2},
                            {"answered", false, true, false, 1},
                            {"left with a typed answer", false, false, true, 1}};
  connect();
  for (const auto& [name, comesBehindStop, isAnsweredBefore, mayAnswer, requests] : cases) {
    SCOPED_TRACE(name);
    // The cases share one connection, so what the last one left must not be counted.
    service.heard.clear();
    told.clear();
    const Json question = callOf("ask_user", name);
    // An unset entry keeps the question open; without one it is answered at once, before the stop.
    if (!isAnsweredBefore) slow[name];
    if (!comesBehindStop) service.say(question);
    clock.settle();
    socket->cancelProcessing(mayAnswer);
    if (comesBehindStop) service.say(question);
    if (!isAnsweredBefore) slow[name].set();
    clock.settle();
    // Each round expects one request more and acknowledges it. Until the last acknowledgement
    // nothing may be told, so with two requests the first one must not yet report "stopped".
    for (int i = 1; i <= requests; ++i) {
      EXPECT_EQ(service.heardOf("cancel_request").size(), i);
      EXPECT_EQ(told, QStringList());
      service.say({{"type", "cancel_ack"}});
    }
    EXPECT_EQ(told, QStringList{"stopped"});
    EXPECT_EQ(service.heardOf("cancel_request").size(), requests);
  }
}

TEST_F(AssistantConnectionTest, ResultsWithoutAReceiptWaitForTheNextConnection) {
  connect();
  // r0 holds up the other 32 calls, so that all 33 results come about while there is no
  // connection.
  slow["r0"];
  for (int i = 0; i < 33; i++) service.say(callOf("find_text", qPrintable(QString("r%1").arg(i))));
  clock.settle();
  service.drop();
  slow["r0"].set();
  clock.settle();
  // Emptied so that only what the new connection sends is counted.
  service.heard.clear();
  clock.advance(1s);
  const auto results = service.heardOf("tool_result");
  // 32 results fit. r0, the oldest, loses its content but is still answered, with an error, so the
  // service doesn't wait for it in vain.
  ASSERT_EQ(results.size(), 33);
  EXPECT_EQ(results[0]["tool_call_id"], "r0");  // One too many.
  EXPECT_EQ(results[0]["error"], "Tool result dropped client-side: offline queue overflow");
  EXPECT_EQ(results[32]["result"]["status"], "applied");
}

TEST_F(AssistantConnectionTest, TellsWhatBecameOfACommand) {
  connect();
  slow["c1"];
  // Asks with the same tool call id each time, and returns the newest answer.
  const auto ask = [&](const char* operation) {
    service.say({{"type", "tool_status_query"}, {"tool_call_id", "c1"}, {"operation_id", operation}});
    clock.settle();
    return service.heardOf("tool_status_response").last();
  };
  service.say(callOf("delete_phrases", "c1", "o1"));
  clock.settle();
  // The operation is still in running_, so the figure is the 0.5 that the fixture's jobProgress
  // gives.
  EXPECT_EQ(ask("o1")["progress"], 0.5);
  slow["c1"].set();
  clock.settle();
  const Json done = ask("o1");
  EXPECT_EQ(done["completed"], true);
  EXPECT_EQ(done["result"]["status"], "applied");
  // Progress belongs to a running command; the answer for a finished one leaves the field out.
  EXPECT_FALSE(done.contains("progress"));
  // The engine never began o9 and answers with an empty object.
  EXPECT_EQ(ask("o9")["known"], false);
}
