/*
 * Plays both sides of a chat. A test acts as the user through ask and submitComposerText and as
 * the service through reply and service.say, then compares the chat, the state and the frames that
 * the service heard. One turn runs at a time: a text submitted during a turn waits in
 * queuedMessages until the turn ends by a final reply, a cancel_ack or a stored history. Time
 * moves only when a test moves the clock, so a wait that nobody answers needs clock.advance.
 */
#include "app/state/assistant/testing/talking_assistant.h"
#include "app/state/editing/history/pending_edits.h"
#include "app/state/editing/text/corrections.h"
#include "testing/wait_for.h"

using namespace std::chrono_literals;

namespace {

struct AssistantChat : Talking<TenWordRecording> {};

// Only the option "a" carries a value, so an answer that picks both options has two ids but one
// entry in its values. The question's own id is "q" in every call; the caller chooses just the id
// of the call.
Json questionCall(const char* id, const char* prompt, bool multiSelect = false) {
  return {{"type", "client_tool_call"},
          {"tool_call_id", id},
          {"tool_name", "ask_user"},
          {"arguments",
           {{"questions",
             {{{"id", "q"},
               {"prompt", prompt},
               {"multi_select", multiSelect},
               {"allow_free_text", true},
               {"options",
                {{{"id", "a"}, {"label", "First"}, {"value", {{"at", 1}}}},
                 {{"id", "b"}, {"label", "Second"}}}}}}}}}};
}

}  // namespace

TEST_F(AssistantChat, AReplyGrowsAndEndsTheTurn) {
  // The selection goes out with the message, so it must be set before ask: the range 100 to 200 is
  // heard as start_ms 100 and end_ms 200.
  assistant->core().currentSelection = ExportRange{100, 200};
  ask("Cut this");
  EXPECT_EQ(service.heardOf("user_message")[0]["selection"], (Json{{"start_ms", 100}, {"end_ms", 200}}));
  EXPECT_TRUE(state().isProcessing);
  reply("I", true);
  reply("'ll look", true);
  service.say({{"type", "tool_call_notification"}, {"tool_name", "Looking"}, {"status", "started"}});
  EXPECT_EQ(state().currentToolName, "Looking");
  reply("Done.", true);
  // Suggestions that come in the middle of a turn are held back. They show as inlineAsk only after
  // the last part of the reply.
  service.say({{"type", "suggestions"}, {"items", {"Remove filler words"}}});
  EXPECT_FALSE(state().inlineAsk);
  EXPECT_EQ(chat().last(), "assistant: I'll look\n\nDone.…");
  // An empty last part adds no text but still ends the turn, so the "…" goes away.
  reply("");
  EXPECT_EQ(chat(), (QStringList{"user: Cut this", "assistant: I'll look\n\nDone."}));
  EXPECT_FALSE(state().isProcessing);
  EXPECT_TRUE(state().inlineAsk->isSuggestions());
}

TEST_F(AssistantChat, TextsWaitForTheirTurn) {
  ask("one");
  // "one" has the turn, so these three wait in the order they were typed.
  for (const char* text : {"two", "three", "four"}) assistant->conversation().submitComposerText(text);
  // Index 1 takes out "three" and leaves two texts. The indices 2 and -1 are then outside the list
  // and must change nothing.
  assistant->conversation().removeQueuedMessage(1);
  assistant->conversation().removeQueuedMessage(2);
  assistant->conversation().removeQueuedMessage(-1);
  EXPECT_EQ(state().queuedMessages, (QStringList{"two", "four"}));
  // The end of a turn releases one text, not the whole queue: "two" goes out after "1", and "four"
  // has to wait for "2".
  reply("1");
  clock.settle();
  EXPECT_EQ(state().queuedMessages, QStringList{"four"});
  reply("2");
  clock.settle();
  EXPECT_EQ(chat(), (QStringList{"user: one", "assistant: 1", "user: two", "assistant: 2", "user: four"}));
}

TEST_F(AssistantChat, TextsWaitForTheAnalysisToo) {
  session.update([](TranscriptEditState& editor) { editor.project.isAnalyzingAudio = true; });
  EXPECT_FALSE(assistant->conversation().submitComposerText("early"));  // It stays in the field.
  // Put into the queue directly, since submitComposerText has just refused it. This shows that the
  // queue is held back during the analysis as well.
  assistant->core().update([](EditorAssistantState& state) { state.queuedMessages += "early"; });
  clock.settle();
  EXPECT_TRUE(service.heardOf("user_message").isEmpty());
  // The end of the analysis is enough to send what waits; no reply and no further text is needed.
  session.update([](TranscriptEditState& editor) { editor.project.isAnalyzingAudio = false; });
  EXPECT_TRUE(hears("early"));
}

TEST_F(AssistantChat, ATurnThatWasLostEndsWithTheNextConnection) {
  ask("one");
  reply("Half", true);
  assistant->conversation().submitComposerText("two");
  // A lost connection doesn't end the turn. The half reply loses its "…", but isProcessing stays
  // true and "two" keeps waiting, because it isn't known yet how the turn ended.
  service.drop();
  EXPECT_EQ(chat().last(), "assistant: Half");
  EXPECT_TRUE(state().isProcessing);
  clock.advance(1s);
  ASSERT_TRUE(waitFor([&] { return state().isConnected; }));
  // Being connected again doesn't release "two" either: the service has still heard just "one".
  EXPECT_EQ(service.heardOf("user_message").size(), 1);
  // The stored history settles the lost turn. Its complete answer "1" takes the place of "Half",
  // and only then does "two" go out as the next turn.
  service.say({{"type", "session_info"}, {"session_id", "s"}, {"is_new_session", false}});
  service.say(
      {{"type", "session_history"},
       {"messages", {{{"role", "user"}, {"content", "one"}}, {{"role", "assistant"}, {"content", "1"}}}}});
  EXPECT_TRUE(hears("two"));
  EXPECT_EQ(chat(), (QStringList{"user: one", "assistant: 1", "user: two"}));
  EXPECT_TRUE(state().isProcessing);  // "two" goes on.
}

TEST_F(AssistantChat, AStopEndsATurnThatWasLost) {
  ask("one");
  service.drop();
  // With the connection gone no cancel_ack can arrive, so the stop ends the turn at once instead
  // of waiting for one.
  assistant->conversation().cancelProcessing();
  EXPECT_FALSE(state().isProcessing);
  // The clock moves on a second at each look, so the test doesn't depend on how long the pause
  // before the next attempt to connect is.
  ASSERT_TRUE(waitFor([&] {
    clock.advance(1s);
    return state().isConnected;
  }));
  service.say({{"type", "session_info"}, {"session_id", "s"}, {"is_new_session", false}});
  // An empty history has no trace of "one", so the chat says that the connection was lost. The
  // conversation must be free for "two" afterwards.
  service.say({{"type", "session_history"}, {"messages", Json::array()}});
  EXPECT_TRUE(waitFor([&] { return chat().last().contains("The connection was lost"); }));
  ask("two");
  EXPECT_TRUE(hears("two"));
}

TEST_F(AssistantChat, AFailedSendKeepsWhatWaits) {
  ask("one");
  assistant->conversation().submitComposerText("two");
  // The reply "1" ends the turn and releases "two", whose sending now fails. That failure is what
  // brings the connection into the Error status.
  service.failsToHear = true;
  reply("1");
  ASSERT_TRUE(waitFor([&] { return state().status == AssistantConnectionStatus::Error; }));
  // A text is still taken in while the connection is in error. The queue holds "three" alone,
  // since "two" had left it before its sending failed.
  assistant->conversation().submitComposerText("three");
  clock.settle();
  EXPECT_EQ(state().queuedMessages, QStringList{"three"});
  // Once the service hears again, connecting is enough to send "three"; the user doesn't have to
  // type anything more.
  service.failsToHear = false;
  resultOf(assistant->connection().connect());  // Retry.
  clock.settle();
  EXPECT_EQ(chat().last(), "user: three");
}

TEST_F(AssistantChat, TheStoredConversationIsShownWithWhatWasSentMeanwhile) {
  // The history comes late here: "yes" and the beginning of its reply are in the chat first, and
  // the stored messages have to be put in front of them.
  reconnect();
  ask("yes");
  reply("Fine", true);
  const auto message = [](const char* role, const char* text) {
    return Json{{"role", role}, {"content", text}};
  };
  // From here on this name hides the fixture's function, so no further part of a reply can be
  // spoken below.
  Json reply = message("assistant", "Removed.");
  reply["id"] = "m1";
  // Each call finds its result by tool_call_id. The result of "t1" names a changed group and so
  // counts as an edit; that of "t2" is valid JSON but no object, and is kept as {"raw":"[1]"}.
  reply["tool_calls"] = {{{"id", "t1"}, {"name", "delete_fillers"}}, {{"id", "t2"}, {"name", "find_text"}}};
  Json result = message("tool", R"({"group_ids":["7"]})"), text = message("tool", "[1]");
  result["tool_call_id"] = "t1";
  text["tool_call_id"] = "t2";
  // Five stored messages become two in the chat. The assistant's two are trimmed and joined by an
  // empty line, and the two tool messages only fill in the results of the calls.
  service.say(
      {{"type", "session_history"},
       {"messages",
        {message("user", "Oh yes, please"), message("assistant", " Looking "), reply, result, text}}});
  // The "…" after "Fine" shows that the history didn't end the reply that was under way.
  EXPECT_EQ(chat(), (QStringList{"user: Oh yes, please", "assistant: Looking\n\nRemoved.", "user: yes",
                                 "assistant: Fine…"}));
  // The joined message has the id "m1" from its second part, as the first part was stored without
  // one.
  const EditorChatMessage& stored = state().messages[1];
  EXPECT_EQ(stored.serverId, "m1");
  EXPECT_TRUE(stored.toolExecutions[0].hasEdited());
  EXPECT_EQ(stored.toolExecutions[1].result, (Json{{"raw", "[1]"}}));
}

TEST_F(AssistantChat, AStopKeepsWhatWasDoneAndSaysSo) {
  ask("one");
  reply("Half", true);
  // What the service says after the stop is dropped: "too late" appears nowhere in the chat.
  assistant->conversation().cancelProcessing();
  reply("too late", true);
  // After five seconds without a cancel_ack the chat says that the stop was requested, but the
  // turn is still open. So "two" has to wait until the service confirms.
  clock.advance(5s);
  EXPECT_EQ(chat().last(), "assistant: Stop requested. Waiting for the editor to confirm the result.");
  assistant->conversation().submitComposerText("two");
  service.say({{"type", "cancel_ack"}});
  clock.settle();
  EXPECT_EQ(chat().mid(1),
            (QStringList{"assistant: Half",
                         "assistant: Stop requested. Waiting for the editor to confirm the result.",
                         "assistant: Stopped. Any completed edits have been kept.", "user: two"}));
}

TEST_F(AssistantChat, AStopIsForWhatWasTypedUnderAQuestionToo) {
  ask("one");
  service.say(questionCall("c1", "Which one?"));
  clock.settle();
  // The first text under a question moves on from it and is to become the next turn, while the
  // second one queues behind it. The stop therefore takes back "two" and leaves "three" to be sent
  // afterwards.
  assistant->conversation().submitComposerText("two");
  assistant->conversation().submitComposerText("three");
  assistant->conversation().cancelProcessing();
  EXPECT_EQ(state().queuedMessages, QStringList{"three"});
  for (int i = 0; i < 2; ++i) service.say({{"type", "cancel_ack"}});  // The question is closed, too.
  EXPECT_EQ(chat().last(), "assistant: Stopped. Any completed edits have been kept.");
  EXPECT_TRUE(hears("three"));
}

TEST_F(AssistantChat, AStopKeepsWhatWaitedBeforeTheQuestionCame) {
  ask("one");
  // This text was already waiting when the question came, so it is no reaction to it. Unlike a
  // text typed under the question, it must outlive the stop.
  assistant->conversation().submitComposerText("two");
  service.say(questionCall("c1", "Which one?"));
  EXPECT_EQ(chat().last(), "assistant: Which one?");
  assistant->conversation().cancelProcessing();
  for (int i = 0; i < 2; ++i) service.say({{"type", "cancel_ack"}});
  EXPECT_TRUE(hears("two"));
}

/// Ratings are kept for good, also those of bubbles that were once counted from 1 in each run.
TEST_F(AssistantChat, AStopHasNoRatingOfAnEarlierRun) {
  Json rated = Json::object();
  // Takes up the ids "1-assistant" to "999-assistant", so a message whose voteId was counted from
  // 1 again would meet a rating that isn't its own.
  for (int count = 1; count < 1000; ++count) rated[std::to_string(count) + "-assistant"] = "negative";
  service.say({{"type", "feedback_state"}, {"chat", rated}, {"panels", Json::object()}});
  ask("one");
  assistant->conversation().cancelProcessing();
  service.say({{"type", "cancel_ack"}});
  clock.settle();
  ASSERT_EQ(chat().last(), "assistant: Stopped. Any completed edits have been kept.");
  // The size shows that all the ratings were taken in. Without this check the next one would also
  // pass on an empty table.
  EXPECT_EQ(state().chatThumbsByMessageId.size(), 999);
  EXPECT_FALSE(state().chatThumbsByMessageId.contains(state().messages.last().voteId()));
}

TEST_F(AssistantChat, LeavesWhenTheServiceDoesNotStop) {
  ask("one");
  auto leaving = assistant->connection().stopAndDisconnect();
  // Nobody sends a cancel_ack, so only the clock can end the wait. The task must be started before
  // the clock moves, and its result asked for after that.
  clock.advance(5s);
  resultOf(std::move(leaving));
  EXPECT_FALSE(service.isConnected());
  EXPECT_EQ(chat().last(), "assistant: Stopped. Any completed edits have been kept.");
  EXPECT_FALSE(state().isProcessing);
}

TEST_F(AssistantChat, LeavesWithoutAWordWhenNothingRuns) {
  service.say({{"type", "suggestions"}, {"items", {"Remove filler words"}}});
  // No turn is open, so leaving needs no five seconds, and no message about a stop gets into the
  // chat.
  resultOf(assistant->connection().stopAndDisconnect());
  EXPECT_FALSE(service.isConnected());
  EXPECT_TRUE(state().hasHungUp);
  EXPECT_EQ(chat(), QStringList());
}

TEST_F(AssistantChat, QuestionsWaitForTheirAnswer) {
  ask("Cut it");
  // With multi_select on, the two toggles below add up instead of replacing each other.
  service.say(questionCall("c1", "Which one?", true));
  // A question hands the turn to the user: isProcessing is false until the answer has gone out.
  EXPECT_FALSE(state().isProcessing);
  AssistantQuestions& questions = assistant->questions();
  // "b" is chosen before "a" to show that the order of choice is kept, both in the ids sent and in
  // the labels "Second, First" in the chat.
  questions.toggleAskUserSelection("b", "q");
  questions.toggleAskUserSelection("a", "q");
  // No option and nothing but blanks is no answer, so the question must stay open.
  questions.submitAskUserAnswer("c1", "q", {}, "  ");
  EXPECT_TRUE(state().inlineAsk);
  questions.submitAskUserAnswer("c1", "q", state().pendingSelections["q"], " the last ");
  EXPECT_TRUE(waitFor([&] { return !service.heardOf("tool_result").isEmpty(); }));
  const Json answer = service.heardOf("tool_result")[0];
  EXPECT_EQ(answer["result"]["answers"][0], Json::parse(R"({"question_id":"q","selected_option_ids":["b","a"],
      "values":[{"at":1}],"free_text":"the last"})"));
  EXPECT_TRUE(answer["execution_context"].contains("revision"));
  EXPECT_EQ(chat().last(), "user: Second, First, the last");
  EXPECT_TRUE(state().isProcessing);
  EXPECT_TRUE(state().pendingSelections.isEmpty());
}

TEST_F(AssistantChat, TypingMovesOnFromAQuestion) {
  ask("Cut it");
  service.say(questionCall("c1", "Which one?"));
  // The typed text isn't taken as an answer. The open call ends with an error, and the text is
  // sent after the service's cancel_ack.
  assistant->conversation().submitComposerText("Never mind");
  EXPECT_TRUE(waitFor([&] { return !service.heardOf("tool_result").isEmpty(); }));
  EXPECT_EQ(service.heardOf("tool_result")[0]["error"], "Cancelled by user");
  service.say({{"type", "cancel_ack"}});
  clock.settle();
  EXPECT_EQ(chat(), (QStringList{"user: Cut it", "assistant: Which one?", "user: Never mind"}));
}

TEST_F(AssistantChat, AnEntryOfTheCatalogueIsAskedForAsIfItWasTyped) {
  // Stands for both the call and the question. A choice submitted under this id goes out as a user
  // message and not as a tool result.
  const char* const list = "__legacy_action_catalog__";
  const auto tap = [&](const char* entry) {
    assistant->questions().submitAskUserAnswer(list, list, {entry});
  };
  service.say({{"type", "action_catalog"}, {"items", {"Create a short highlight"}}});
  assistant->core().currentSelection = ExportRange{100, 200};
  // The second round taps the same entry with the same selection, which must not be dropped as a
  // repetition. Each round ends with a reply, or the next tap would have to wait for its turn.
  for (int i = 1; i <= 2; i++) {  // Also when nothing has changed since.
    tap("Create a short highlight");
    ASSERT_TRUE(waitFor([&] { return service.heardOf("user_message").size() == i; }));
    EXPECT_EQ(service.heardOf("user_message").last()["selection"],
              (Json{{"start_ms", 100}, {"end_ms", 200}}));
    reply("Please ask again.");
  }

  ask("Cut it");
  service.say(questionCall("c1", "Which Q&A_1?"));
  // With a question open, a tap works like typing: the question is given up first, and the entry
  // follows after the cancel_ack.
  tap("Create a short highlight");
  ASSERT_TRUE(waitFor([&] { return !service.heardOf("tool_result").isEmpty(); }));
  service.say({{"type", "cancel_ack"}});
  EXPECT_TRUE(hears("Create a short highlight"));
  // Two rounds of two messages and "Cut it" make the five that are skipped. The "&" and the "_" of
  // the prompt are shown with a backslash before them.
  EXPECT_EQ(chat().mid(5), (QStringList{"assistant: Which Q\\&A\\_1?", "user: Create a short highlight"}));
}

TEST_F(AssistantChat, AMessageThatTheWireLostStaysWithAWordAboutIt) {
  ask("one");
  reconnect();
  service.say({{"type", "session_info"}, {"session_id", "s"}, {"is_new_session", false}});
  // The stored messages don't contain "one", so it never arrived. It stays in the chat behind them
  // with a notice, and the turn ends without sending it again.
  service.say({{"type", "session_history"}, {"messages", {{{"role", "user"}, {"content", "before"}}}}});
  EXPECT_EQ(chat(),
            (QStringList{"user: before", "user: one",
                         "assistant: The connection was lost before that reached me. Please ask again."}));
  EXPECT_FALSE(state().isProcessing);
}

TEST_F(AssistantChat, SuggestsNoReviewOfEditsThatAreSettled) {
  ask("Cut it");
  command("delete_phrases", {{"phrases", {"w3"}}});
  reply("Done.");
  // This suggestion comes while the deletion of "w3" is still pending. Accepting the edits settles
  // what it was about, so it has to go.
  service.say({{"type", "suggestions"}, {"items", {"Apply the edits"}}});
  ASSERT_TRUE(state().inlineAsk);
  resultOf(editing->pendingEdits().acceptPendingEdits(editing->scope()));  // With the editor's own button.
  EXPECT_FALSE(state().inlineAsk);
}

TEST_F(AssistantChat, SuggestsTheSameAfterEditsByHand) {
  // Here the suggestion comes before the edit is made, so accepting that edit must leave it in
  // place.
  const auto suggestThenCorrect = [&](const char* word) {
    service.say({{"type", "suggestions"}, {"items", {"Remove filler words"}}});
    resultOf(editing->corrections().replaceAtIndices(me(), {at(word)}, "word", false));
    // A failed ASSERT leaves only the lambda, and the test goes on with its next step.
    ASSERT_TRUE(editing->state().history.hasPendingEdits);
    resultOf(editing->pendingEdits().acceptPendingEdits(editing->scope()));
    EXPECT_TRUE(state().inlineAsk) << word;
  };
  suggestThenCorrect("w3");  // Where to begin.
  ask("How long is it?");
  reply("A minute.");
  suggestThenCorrect("w4");  // How to go on.
}

TEST_F(AssistantChat, SuggestsNoFurtherEditsWhereTheConversationLeftSomeToReview) {
  // Takes up an existing conversation again. The history comes before the suggestions, as the
  // edits that are pending at that time decide whether these are shown.
  const auto reopen = [&] {
    reconnect();
    service.say({{"type", "session_info"}, {"session_id", "s"}, {"is_new_session", false}});
    service.say({{"type", "session_history"}, {"messages", {{{"role", "user"}, {"content", "Cut it"}}}}});
    service.say({{"type", "suggestions"}, {"items", {"Remove filler words"}}});
  };
  resultOf(editing->corrections().replaceAtIndices(me(), {at("w3")}, "word", false));
  reopen();
  EXPECT_FALSE(state().inlineAsk);
  // Nothing else differs between the two rounds, so it is the pending correction that held the
  // suggestions back.
  resultOf(editing->pendingEdits().acceptPendingEdits(editing->scope()));
  reopen();
  EXPECT_TRUE(state().inlineAsk);
}

TEST_F(AssistantChat, RatingsAreSentOnceAndThankedFor) {
  // Must come before the rating, which carries the recent events: "first_launch" is expected among
  // them.
  analytics.start();
  AssistantFeedback& feedback = assistant->feedback();
  // The comment consists of blanks, so it is left out of the frame altogether.
  EXPECT_TRUE(feedback.submitUserSignal(
      {.source = "panel_thumbs", .feedback = {"negative", "  ", {"Levels off"}}, .panel = "mixer"}));
  const Json sent = service.heardOf("user_signal")[0];
  EXPECT_FALSE(sent.contains("comment"));
  EXPECT_EQ(sent["tags"], Json{"Levels off"});
  EXPECT_EQ(sent["panel_context"]["feedback_key"], "mixer");
  EXPECT_EQ(sent["panel_context"]["recent_events"][0]["name"], "first_launch");
  EXPECT_TRUE(state().submittedPanelFeedbackKeys.contains("mixer"));
  // The key of a panel rated just now is kept for five seconds and then cleared. A panel that the
  // service reports as rated, like "effects" below, still has its key after a minute.
  clock.advance(5s);
  EXPECT_TRUE(state().submittedPanelFeedbackKeys.isEmpty());

  service.say({{"type", "feedback_state"},
               {"chat", {{"m1", "positive"}, {"m2", 1}}},
               {"panels", {{"effects", "up"}}}});
  // The rating of "m2" is a number and not a text, so it is skipped without losing the one of
  // "m1".
  EXPECT_EQ(state().chatThumbsByMessageId, (QHash<QString, QString>{{"m1", "positive"}}));
  clock.advance(1min);
  EXPECT_TRUE(state().submittedPanelFeedbackKeys.contains("effects"));
}

TEST_F(AssistantChat, TheServiceMayAskForFeedback) {
  ask("Cut it");
  // Without a handler nobody can be asked. The call is still answered, as skipped, so the service
  // isn't left waiting.
  EXPECT_EQ(command("ask_for_feedback")["result"], (Json{{"skipped", true}}));
  QString asked;
  assistant->feedback().askForFeedbackHandler = [&](const QString& question, const QString&) {
    asked = question;
    // The lambda captures nothing, because it is gone at the end of this statement while its
    // coroutine may still have to run.
    return [](bool) -> Task<std::optional<AskForFeedbackResult>> {
      co_return AskForFeedbackResult{"positive", "Nice", {}};
    }(true);
  };
  // A blank question is replaced by the default wording. The empty last field of the handler's
  // answer leaves no entry in the result.
  EXPECT_EQ(command("ask_for_feedback", {{"question", " "}})["result"],
            (Json{{"signal", "positive"}, {"skipped", false}, {"comment", "Nice"}}));
  EXPECT_EQ(asked, "How was your experience?");
  // Unlike a question of ask_user, this call leaves the turn with the service.
  EXPECT_TRUE(state().isProcessing);
}
