/*
 * Lets the service call the editor's tools and checks the answers, the edits and what the user is
 * shown. Edits run one after another in the session's queue, so a test can block the queue to hold
 * a call at a chosen point. Around that point it cuts the wire, starts again as after a crash, or
 * stops the turn. A call must then take effect at most once, and must not claim an edit that is
 * lost.
 */
#include "app/state/assistant/testing/talking_assistant.h"
#include "app/state/editing/history/compositions.h"
#include "app/state/editing/history/pending_edits.h"
#include "app/state/editing/project/project_saver.h"
#include "app/state/editing/testing/stored_recording.h"
#include "app/state/editing/text/text_edits.h"
#include "testing/wait_for.h"

namespace {

/// Its edits are saved, too.
struct AssistantToolCalls : Talking<StoredRecording> {
  /// Where somebody can pull the plug.
  struct Moment {
    const char* name;
    std::function<bool()> hasCome;
  };
  // In the order in which a call passes them. The conditions look through this fixture each time,
  // so they also work after startAgain has replaced editing.
  QList<Moment> moments() {
    return {{"before it begins", [] { return true; }},
            {"while it runs", [this] { return !state().toolExecutions.isEmpty(); }},
            {"after the edit", [this] { return editing->state().history.hasPendingEdits; }},
            {"after the save", [this] { return !editing->saver().hasUnsavedChanges(); }},
            {"before the acknowledgement", [this] { return !service.heardOf("tool_result").isEmpty(); }}};
  }
  qint64 length() { return requiredInt(call("get_transcript_stats")["result"], "duration_ms"); }

  /// The editor is at work with something else.
  static Task<> keepBusy(std::shared_ptr<TranscriptEditCubit> editing, SharedResult<> until) {
    const auto wait = [&](EditScope) -> Task<> { co_await until; };
    co_await editing->session().queue().run(editing->scope(), wait);
  }

  /// A call that has begun, and waits for another edit.
  Json editBehind(const SharedResult<>& other) {
    ask("Wait a second there");
    // The queue has to be taken before the call is made. The call is then listed as begun but
    // can't edit until other is set.
    launch(keepBusy(editing, other), "another edit");
    const Json frame = commandOf("insert_pause", {{"after", {{"text", "w3"}}}, {"duration_ms", 1000}});
    service.say(frame);
    EXPECT_TRUE(waitFor([&] { return !state().toolExecutions.isEmpty(); }));
    return frame;
  }

  /// As after a crash: what wasn't saved is lost.
  void startAgain() {
    assistant->close();
    // Comes before the closing, so that closing has nothing left to save.
    editing->saver().abandonUnsavedChanges();
    resultOf(editing->close());
    resultOf(editor.disposeSharedHandle());
    editing = newEditing();
    ASSERT_TRUE(opens());
    service.heard.clear();
    beginTalking();
  }
};

}  // namespace

TEST_F(AssistantToolCalls, AreRefusedInWords) {
  ask("Try");
  const auto kind = [&](const char* tool, const Json& arguments = Json::object()) {
    return call(tool, arguments)["result"]["error"]["kind"];
  };
  EXPECT_EQ(kind("find_text", {{"text", 7}}), "internal_error");
  // The tool also answers to this name, but the execution is listed as "find_text".
  EXPECT_EQ(call("find_in_transcript", {{"text", "w3"}})["result"]["total"], 1);
  EXPECT_EQ(state().toolExecutions.last().name, "find_text");
  // During the analysis a search in the text is refused, with the reason at the start of the
  // error, while the state of the editor can still be asked for.
  editing->session().update([](TranscriptEditState& editor) { editor.project.isAnalyzingAudio = true; });
  EXPECT_TRUE(
      optionalString(call("find_text", {{"text", "w3"}}), "error")->startsWith("audio_analysis_running"));
  EXPECT_EQ(call("get_editor_state")["error"], Json());
  editing->session().update([](TranscriptEditState& editor) { editor.project.isAnalyzingAudio = false; });
  // The first edit of the original makes a composition: one goes on with the same text.
  resultOf(editing->text().deleteAtIndices(editing->scope(), {0}));
  ASSERT_EQ(editing->state().history.currentCommitId, 1u);
  EXPECT_EQ(command("delete_phrases", {{"phrases", {"w3"}}})["result"]["staged"], true);
  // Going back to commit 0 leaves the composition that this turn has worked on, so its next call
  // is refused.
  resultOf(editing->compositions().restoreCommit(editing->scope(), 0));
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
  // A panel that was viewed isn't marked again by the next change to it.
  assistant->markEditorPanelViewed("mixer");
  command("set_master_gain", {{"gain_db", 2}});
  EXPECT_TRUE(state().unviewedPanelChanges.isEmpty());
  reply("Done.");
  EXPECT_EQ(state().unreadAgentResponseCount, 1);
  // The deletion and the two gains are kept with the reply that ended the turn.
  EXPECT_EQ(state().messages.last().toolExecutions.size(), 3);
}

TEST_F(AssistantToolCalls, LookForBreathsOnTheirOwn) {
  ask("Remove the breaths");
  const TranscriptSnapshot& words = editing->state().transcript;
  const Json all = {{"unit_span", {words[0].id(), words[words.size() - 1].id()}}};
  // No scan was asked for beforehand: the call makes its own and, finding no breaths in this
  // recording, has nothing to do.
  const Json answer = command("treat_breaths", {{"target", all}, {"action", "remove"}});
  EXPECT_TRUE(editing->state().sound.breaths.breathScanCompleted);
  EXPECT_EQ(answer["result"]["status"], "nothing_to_do") << answer;
}

TEST_F(AssistantToolCalls, AreDoneOnTheWordsAsTheyAreByThenUnlessTheyRestOnATime) {
  resultOf(editing->text().deleteAtIndices(editing->scope(), {0}));
  ask("Call the fifth one five");
  // The blocked queue holds the deletion first and the call behind it. The words have thus changed
  // when the call gets its turn: without an expected context it finds "w5" where it is by then,
  // and with one it is stale.
  for (const bool restsOnTime : {false, true}) {
    SCOPED_TRACE(restsOnTime);
    const SharedResult<> other;
    launch(keepBusy(editing, other), "another edit");
    auto deletion = editing->text().deleteAtIndices(editing->scope(), {0});
    Json frame = commandOf("replace_text", {{"target_text", "w5"}, {"replacement_text", "five"}});
    if (!restsOnTime) frame["expected_context"] = nullptr;
    const auto executions = state().toolExecutions.size();
    service.say(frame);
    // The call must have begun before the queue is released, or it might see the words after the
    // deletion from the start.
    ASSERT_TRUE(waitFor([&] { return state().toolExecutions.size() > executions; }));
    other.set();
    resultOf(std::move(deletion));
    const Json result = resultFor(frame)["result"];
    if (restsOnTime)
      EXPECT_EQ(result["error"]["kind"], "stale_revision") << result;
    else
      EXPECT_EQ(result["status"], "applied") << result;
  }
}

TEST_F(AssistantToolCalls, TakeEffectOnceWhereverTheWireIsCut) {
  ask("How long is it?");
  qint64 expected = length();
  reply("That long.");
  for (const Moment& moment : moments()) {
    // Accepts the edit of the round before, or the condition "after the edit" would be true before
    // this call has done anything.
    resultOf(editing->pendingEdits().acceptPendingEdits(editing->scope()));
    ask(moment.name);
    service.heard.clear();
    const Json frame = commandOf("insert_pause", {{"after", {{"text", "w3"}}}, {"duration_ms", 1000}});
    service.say(frame);
    ASSERT_TRUE(waitFor(moment.hasCome)) << moment.name;
    reconnect();
    EXPECT_EQ(answerTo(frame)["result"]["staged"], true) << moment.name;
    // The arguments are evaluated once, so expected grows by 1000 a round. A lost edit would leave
    // the length as it was, and a repeated one would add 2000.
    EXPECT_EQ(length(), expected += 1000) << moment.name;
    reply("Done.");
  }
}

TEST_F(AssistantToolCalls, ClaimNothingThatACrashHasTaken) {
  for (const Moment& moment : moments()) {
    const qint64 before = length();
    const Json frame = commandOf("insert_pause", {{"after", {{"text", "w3"}}}, {"duration_ms", 1000}});
    service.say(frame);
    ASSERT_TRUE(waitFor(moment.hasCome)) << moment.name;
    startAgain();
    const Json answer = answerTo(frame);
    // An answer that is an error has no "staged" and counts as no claim.
    const bool isClaimed = optionalBool(answer["result"], "staged").value_or(false);
    const qint64 now = length();
    // The crash may come before or after the save, so both lengths are right, but never a second
    // pause. Only a claimed edit has to be there.
    EXPECT_TRUE(now == before || now == before + 1000) << moment.name;
    if (isClaimed) EXPECT_EQ(now, before + 1000) << moment.name;
    // A new call must work after each crash, whatever became of the one before.
    EXPECT_EQ(
        command("insert_pause", {{"after", {{"text", "w5"}}}, {"duration_ms", 500}})["result"]["staged"],
        true)
        << moment.name;
  }
}

TEST_F(AssistantToolCalls, EndWithTheTurnThatIsStopped) {
  const SharedResult<> ready;
  const Json frame = editBehind(ready);
  assistant->conversation().cancelProcessing();
  service.say({{"type", "cancel_ack"}});
  // The call gets its turn in the queue only after the stop. It has to notice that by itself and
  // end as cancelled, without an edit.
  ready.set();
  EXPECT_EQ(resultFor(frame)["result"]["status"], "cancelled");
  EXPECT_TRUE(waitFor([&] { return chat().last().startsWith("assistant: Stopped."); }));
  EXPECT_FALSE(editing->state().history.hasPendingEdits);
}

TEST_F(AssistantToolCalls, AreNotCalledStoppedWhileTheyRun) {
  const SharedResult<> ready;
  editBehind(ready);
  // The call can't end while ready isn't set, so leaving gives up after five seconds. The chat
  // then may not say "Stopped.", as the outcome isn't known.
  auto leaving = assistant->connection().stopAndDisconnect();
  clock.advance(std::chrono::seconds(5));
  resultOf(std::move(leaving));
  EXPECT_FALSE(service.isConnected());
  EXPECT_FALSE(state().isProcessing);
  EXPECT_EQ(chat().last(),
            "assistant: No further edits will be scheduled. An edit still needs its final result confirmed.");
  ready.set();
  // Waits until the call is through; otherwise the check below could pass just because the call
  // hadn't got its turn yet.
  resultOf(assistant->core().socket->toolsIdle());
  EXPECT_FALSE(editing->state().history.hasPendingEdits);
}

TEST_F(AssistantToolCalls, EndWithAStopAlsoWhenTheConnectionIsLost) {
  const SharedResult<> ready;
  editBehind(ready);
  service.drop();
  // A stop without a connection ends an idle turn at once, but here a call is still running, so
  // the turn lasts until that call has ended.
  assistant->conversation().cancelProcessing();
  EXPECT_TRUE(state().isProcessing);
  ready.set();
  EXPECT_TRUE(waitFor([&] { return !state().isProcessing; }));
  EXPECT_FALSE(editing->state().history.hasPendingEdits);
}
