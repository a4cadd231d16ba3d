/*
 * Runs the service on a real server on this machine, with a temporary data folder, and plays the
 * editor's application against it. A test opens a socket, says something, answers the calls that
 * come back and checks what the service wants next. Frames collect in the order of their arrival,
 * and waiting for one type drops what came before it, so a test has to wait in the order in which
 * the service sends. A few tests at the beginning and the end need no server: they check how
 * answers are read and how replies are worded.
 */
#include "backend/assistant/assistant_service.h"

#include <gtest/gtest.h>

#include <QUrlQuery>
#include <QWebSocket>

#include "backend/assistant/replies.h"
#include "backend/assistant/turn.h"
#include "backend/testing/any_user.h"
#include "core/files/disk_full.h"
#include "core/wire/assistant_schema.h"
#include "testing/print_text.h"
#include "testing/temporary_folder.h"
#include "testing/wait_for.h"

namespace {

/// An editor's connection as its application keeps it. The test answers its calls.
struct EditorSocket {
  QWebSocket socket;
  // What has come and wasn't waited for yet, the oldest first.
  QList<Json> frames;
  bool isConnected = false;

  // The tools named here are what this application offers. `moreTools` is appended as it stands
  // and so has to begin with a comma: ",replace_text" makes the list end in
  // "delete_fillers,replace_text".
  EditorSocket(const BackendServer& server, const char* user, const char* recording, quint64 composition = 0,
               const QString& schema = assistantSchemaHash(), const QString& moreTools = {}) {
    // Both handlers are there before the socket opens, so the frames that the service sends
    // unasked on connecting aren't missed.
    QObject::connect(&socket, &QWebSocket::textMessageReceived, &socket,
                     [this](const QString& frame) { frames << parseJson(frame.toUtf8()); });
    QObject::connect(&socket, &QWebSocket::connected, &socket, [this] { isConnected = true; });
    QUrlQuery query;
    query.setQueryItems(
        {{"recording_id", recording},
         {"commit_id", QString::number(composition)},
         {"execution_session_id", "s"},
         {"client_tools",
          "ask_user,undo,redo,resolve_targets,find_text,delete_between,delete_sentences,set_playback,"
          "accept_pending,delete_speaker,delete_fillers" +
              moreTools},
         {"protocol_schema", schema}});
    QUrl address(QStringLiteral("ws://127.0.0.1:%1/ws/editor").arg(server.port()));
    address.setQuery(query);
    QNetworkRequest request(address);
    request.setRawHeader("Authorization", QByteArray("Bearer ") + user);
    socket.open(request);
    // Without this wait a test could send before the connection stands. A socket that is refused
    // for its schema gets this far, too, and is closed afterwards.
    EXPECT_TRUE(waitFor([&] { return isConnected; }));
  }
  void send(const Json& frame) { socket.sendTextMessage(QString::fromUtf8(toJsonText(frame))); }
  // The revision tells in which state of the edits the request was said. A test that pretends to
  // edit by hand in between passes another one than the last answer had.
  void say(const char* text, const char* revision = "7") {
    send({{"type", "user_message"},
          {"content", text},
          {"run_id", "run"},
          {"execution_context",
           {{"execution_session_id", "s"}, {"composition_id", "0"}, {"revision", revision}}}});
  }
  /// Waits for the next frame of this type and drops those before it.
  Json next(const char* type) {
    Json found;
    const bool isThere = waitFor([&] {
      // Stops at the first match: what came behind it stays for the next call. If the time runs
      // out, the test is marked as failed and the caller gets null.
      while (!frames.isEmpty() && found.is_null())
        if (const Json frame = frames.takeFirst(); frame["type"] == type) found = frame;
      return !found.is_null();
    });
    EXPECT_TRUE(isThere) << "no " << type;
    return found;
  }
  void answer(const Json& call, const Json& result, const Json& error = nullptr, const char* revision = "7") {
    Json frame = {{"type", "tool_result"},
                  {"tool_call_id", call["tool_call_id"]},
                  {"result", result},
                  {"error", error}};
    // Lookups and questions carry no operation_id, calls that act do. Only the answer to the
    // latter names the operation and the revision that stands after it.
    if (call.contains("operation_id")) {
      frame["operation_id"] = call["operation_id"];
      frame["execution_context"] = {
          {"execution_session_id", "s"}, {"composition_id", "0"}, {"revision", revision}};
    }
    send(frame);
  }
  /// A stop as the application sends it. What was typed under a question comes behind the first request, for
  /// it may be the answer; any other stop closes the question with another one.
  void stop(const Json& question, bool mayAnswer = false) {
    send({{"type", "cancel_request"}});
    answer(question, Json::object(), "Cancelled by user");
    next("cancel_ack");
    if (mayAnswer) return;
    // After this second stop nothing typed later counts as the answer. It gets an acknowledgement
    // of its own, for the first one was taken above.
    send({{"type", "cancel_request"}});
    next("cancel_ack");
  }
  /// Says something, tells the service what it looks up, and gives what comes of it: a question, an edit, or
  /// the reply.
  Json outcomeOf(const char* text, const Json& found, const char* revision = "7") {
    say(text, revision);
    Json outcome;
    const auto isThere = [&] {
      while (!frames.isEmpty() && outcome.is_null()) {
        const Json frame = frames.takeFirst();
        const bool isCall = frame["type"] == "client_tool_call";
        // A lookup has no operation_id and isn't the question, so it is answered at once,
        // whichever tool it names. `found` therefore has to hold the fields for each lookup that
        // the request leads to, such as "matches" for a search along with "audio" for the
        // speakers.
        if (isCall && !frame.contains("operation_id") && frame["tool_name"] != "ask_user")
          answer(frame, found);
        else if (isCall || frame["type"] == "agent_message")
          outcome = frame;
      }
      return !outcome.is_null();
    };
    EXPECT_TRUE(waitFor(isThere)) << text;
    return outcome;
  }
  /// What the chat shows after the opening: "user: ..." and "assistant: ...".
  QStringList history() {
    QStringList texts;
    const Json shown = next("session_history");
    // A turn with one call is shown as three messages, one of which has the role "tool" and is
    // left out here: "undo that" and its reply come to two lines.
    for (const Json& message : shown["messages"])
      if (message["role"] != "tool")
        texts << (message["role"].get<std::string>() + ": " + message["content"].get<std::string>()).c_str();
    return texts;
  }
};

// Serves as the result of other calls than undo, too. The description has no full stop; the reply
// adds it.
const Json kUndone = {{"status", "applied"}, {"success", true}, {"description", "Undid the last edit"}};

// Members are destroyed from the last to the first, so the server is gone before the counter and
// the folder that its service uses. They also have to stand before `server` because its
// initializer calls start(), which needs the folder.
struct Assistant : testing::Test {
  TemporaryFolder folder;
  std::atomic<int> prepared = 0;
  std::unique_ptr<BackendServer> server = start();

  // Port 0 lets the system choose a free one. The data folder is the same at each start, so a
  // second server finds the conversations of the first.
  std::unique_ptr<BackendServer> start() {
    return std::make_unique<BackendServer>(folder.path("data"), 0, [this](BackendContext& context) {
      // With this a test signs in by a plain name as its bearer token.
      context.tokens = std::make_shared<AnyUser>();
      std::vector<std::unique_ptr<BackendService>> services;
      services.push_back(std::make_unique<AssistantService>(context, [this] { prepared++; }));
      return services;
    });
  }
  // Gives the HTTP status: 200 when it was done, 401 for a token that isn't accepted.
  int forget(const char* user, const char* path) {
    httplib::Client client("127.0.0.1", server->port());
    return client.Delete(path, httplib::Headers{{"Authorization", std::string("Bearer ") + user}})->status;
  }
};

// What a refusal comes to depends on the question. Behind places to choose from, "no" names none
// of them and gives no answer; behind Yes and No it is the option with index 1.
TEST(Answers, DeclineWhatWasAskedAndChooseNothing) {
  const AskedQuestion which = {"Which one do you mean?", {"0:10", "0:20"}, true},
                      whether = {"Shall I do that?", {"Yes", "No"}, false};
  for (const char* no : {"no", "never mind", "cancel", "no thanks"}) {
    EXPECT_FALSE(answerIn(no, which)) << no;
    // Where there is no answer, value_or gives one whose option is -1, so the comparison fails and
    // not the program.
    EXPECT_EQ(answerIn(no, whether).value_or(Answer()).option, 1) << no;
  }
  // These sound like a refusal but ask for something themselves, so they neither decline nor
  // choose "No".
  for (const char* request : {"discard the edits", "discard them"}) {
    EXPECT_FALSE(answerIn(request, whether)) << request;
    EXPECT_FALSE(declines(request)) << request;
  }
}

// A later choice takes the place of an earlier one: "the first, no, the second" gives index 1.
TEST(Answers, ChooseWhatIsMeantInTheEnd) {
  const AskedQuestion which = {"Which one do you mean?", {"0:10", "0:20", kAllOfThem}, false},
                      name = {"What is the name?", {}, true};
  // -1 stands for no choice. Index 2 is "All of them", which isn't counted as a place: "the last
  // one" is 0:20 with index 1, "the third" is nothing, and "both" gives 2. "1 and 2" names two
  // options where an answer holds one.
  constexpr std::pair<const char*, int> cases[] = {{"the second one, please", 1},
                                                   {"the last one", 1},
                                                   {"both", 2},
                                                   {"the first, no, the second", 1},
                                                   {"not the first, the second", 1},
                                                   {"the third", -1},
                                                   {"1 and 2", -1},
                                                   {"whatever you think", -1}};
  for (const auto& [said, option] : cases)
    EXPECT_EQ(answerIn(said, which).value_or(Answer()).option, option) << said;
  // A plain yes chooses the one place that is offered, not the way out beside it.
  EXPECT_EQ(
      answerIn("Yes, precisely that.", {"Shall this go?", {"0:36", kNoneOfThem}}).value_or(Answer()).option,
      0);
  EXPECT_FALSE(answerIn("I don't know", name));
  // An option isn't chosen by its beginning: "delete everything" asks for more than deleting what
  // Tom says.
  EXPECT_FALSE(answerIn("delete everything", {"Did you mean …?", {"Delete everything Tom says"}, false}));
  // What is wrapped around the name is taken off, so all three give "Tom".
  for (const char* said : {"call him Tom", "With Tom, please.", "Tom"})
    EXPECT_EQ(answerIn(said, name).value_or(Answer()).text, "Tom") << said;
  // Neither the yes in front nor the quotation marks of the option hinder the match.
  EXPECT_EQ(answerIn("yes, engine", {"What shall it say?", {"“engine”"}, true}).value_or(Answer()).option, 0);
}

// Goes through the life of a conversation: it is stored, survives a new start, is moved or copied
// to another composition, and is forgotten. The steps build on each other, so their order matters.
TEST_F(Assistant, DoesWhatItIsAskedAndRemembersItPerAccountAndComposition) {
  {
    EditorSocket editor(*server, "ann", "r");
    EXPECT_EQ(editor.next("session_info")["is_new_session"], false);
    EXPECT_EQ(editor.history(), QStringList());
    EXPECT_TRUE(editor.next("action_catalog")["items"].size() > 5);
    editor.next("suggestions");

    editor.say("undo that");
    const Json call = editor.next("client_tool_call");
    EXPECT_EQ(call["tool_name"], "undo");
    EXPECT_EQ(call["display_name"], "Undoing");
    // Undo has no arguments, so the hash is that of the empty object's text.
    EXPECT_EQ(call["arguments_hash"].get<QString>(), assistantHashOf("{}"));
    EXPECT_EQ(call["execution_session_id"], "s");
    EXPECT_EQ(call["timeout"], 3600.0);
    editor.answer(call, kUndone);
    EXPECT_EQ(editor.next("tool_result_ack")["operation_id"], call["operation_id"]);
    editor.next("suggestions");
    const Json reply = editor.next("agent_message");
    EXPECT_EQ(reply["content"], "Undid the last edit.");
    // A result that is sent twice is acknowledged twice, with the same operation_id, so a sender
    // that missed the first acknowledgement still learns that it arrived.
    editor.answer(call, kUndone);
    EXPECT_EQ(editor.next("tool_result_ack")["operation_id"], call["operation_id"]) << "a repeated one, too";

    editor.send({{"type", "user_signal"},
                 {"source", "chat_thumbs"},
                 {"signal", "positive"},
                 {"client_signal_id", "1"},
                 {"target_message_id", reply["id"]}});
    EXPECT_EQ(editor.next("assistant_signal_ack")["ok"], true);
  }
  // The old server has to stop first: start() makes the new one before the assignment destroys the
  // old, and both use the same folder.
  server->stop();
  server = start();
  const QStringList talk = {"user: undo that", "assistant: Undid the last edit."};
  {
    EditorSocket editor(*server, "ann", "r");
    const Json history = editor.next("session_history")["messages"];
    // The user's message, one of the role "tool", and the reply. The reply comes last, lists the
    // calls that were made for it, and is what the thumbs belong to.
    ASSERT_EQ(history.size(), 3u);
    EXPECT_EQ(history[2]["tool_calls"][0]["name"], "undo");
    EXPECT_EQ(editor.next("feedback_state")["chat"][history[2]["id"].get<std::string>()], "positive");

    // Another composition has its own conversation; one that inherits takes it along.
    editor.send({{"type", "set_commit"}, {"commit_id", 3}});
    EXPECT_EQ(editor.history(), QStringList());
    editor.send({{"type", "set_commit"}, {"commit_id", 0}});
    EXPECT_EQ(editor.history(), talk);
    // Without keeping the source the conversation moves: afterwards the base has none, and
    // composition 4 has the talk.
    editor.send({{"type", "set_commit"},
                 {"commit_id", 4},
                 {"inherit_marker_from", 0},
                 {"keep_source_marker", false}});
  }
  EXPECT_EQ(EditorSocket(*server, "ann", "r").history(), QStringList());
  EXPECT_EQ(EditorSocket(*server, "ann", "r", 4).history(), talk);
  EXPECT_EQ(EditorSocket(*server, "bob", "r", 4).history(), QStringList());
  // Bob's deletion leaves Ann's conversations, and deleting her base leaves her composition 4, as
  // its history shows below.
  EXPECT_EQ(forget("bob", "/sessions/r"), 200);
  EXPECT_EQ(forget("ann", "/sessions/r/thread/base"), 200);
  EXPECT_EQ(forget("old", "/sessions/r"), 401);
  EXPECT_EQ(EditorSocket(*server, "ann", "r", 4).history(), talk);
  {  // A copy takes the conversation along with the turn that runs, and leaves it.
    EditorSocket editor(*server, "ann", "r", 4);
    editor.next("suggestions");
    editor.say("redo that");
    const Json call = editor.next("client_tool_call");
    // The composition changes while the call is open. The turn ends in the copy: composition 5
    // then has two turns of three messages, while 4 still has the first alone.
    editor.send(
        {{"type", "set_commit"}, {"commit_id", 5}, {"inherit_marker_from", 4}, {"keep_source_marker", true}});
    editor.answer(call, kUndone);
    editor.next("agent_message");
  }
  EXPECT_EQ(EditorSocket(*server, "ann", "r", 4).history(), talk);
  // The source is deleted before the copy is read, so what is found there can't come from the
  // source.
  EXPECT_EQ(forget("ann", "/sessions/r/thread/4"), 200);
  const Json copy = EditorSocket(*server, "ann", "r", 5).next("session_history")["messages"];
  ASSERT_EQ(copy.size(), 6u);
  EXPECT_EQ(copy[0]["content"], "undo that");
  EXPECT_EQ(copy[2]["tool_calls"][0]["name"], "undo");
  EXPECT_EQ(copy[3]["content"], "redo that");
}

// Storing fails at three points: when a turn is inserted, when it is updated, and when older ones
// are read. Where the turn can't be begun, nothing is done; but an edit that was made is reported
// even though it can't be noted.
TEST_F(Assistant, ARequestIsAnsweredAlsoWhenTheConversationCantBeStored) {
  EditorSocket editor(*server, "ann", "r");
  editor.next("suggestions");
  // A second connection to the service's own file. Its triggers make chosen writes fail without a
  // disk that is really full.
  Connection disk(folder.path("data/assistant.db"), Connection::Role::Writer);
  const std::pair<const char*, const char*> failures[] = {
      {"damaged", "Something went wrong here, so I did nothing."},
      {kDiskFull, "The disk that keeps our conversation is full, so I did nothing."}};
  // The text of the error decides: the one for a full disk gets a reply of its own, the other one
  // the general words.
  for (const auto& [failure, reply] : failures) {
    disk.run(QStringLiteral("CREATE TRIGGER full BEFORE INSERT ON turns BEGIN SELECT RAISE(ABORT, '%1'); END")
                 .arg(QLatin1String(failure)));
    editor.say("undo that");
    EXPECT_EQ(editor.next("agent_message")["content"], reply);
    disk.run("DROP TRIGGER full");
  }
  // Inserting works again, so the call goes out, but updating the turn fails. It is done twice,
  // since a turn that couldn't be updated may not block the next request.
  disk.run("CREATE TRIGGER full BEFORE UPDATE ON turns BEGIN SELECT RAISE(ABORT, 'the disk is full'); END");
  for (int i = 0; i < 2; i++) {
    editor.say("undo that");
    editor.answer(editor.next("client_tool_call"), kUndone);
    EXPECT_EQ(editor.next("agent_message")["content"], "Undid the last edit.");
  }
  disk.run("DROP TRIGGER full");
  disk.run("ALTER TABLE calls RENAME TO lost");  // What was said before can't be read, either.
  // Now reading fails, and still both requests get their reply.
  for (int i = 0; i < 2; i++) {
    editor.say("undo that");
    EXPECT_TRUE(editor.next("agent_message")["content"].get<QString>().startsWith("Something went wrong"));
  }
}

// The stop is acknowledged although inserting fails, and the waiting "redo that" goes with it: the
// next call is for the "undo" that was said last.
TEST_F(Assistant, StopsAlsoWhenNothingCanBeStored) {
  EditorSocket editor(*server, "ann", "r");
  editor.say("undo that");
  editor.next("client_tool_call");
  editor.say("redo that");  // It waits.
  Connection disk(folder.path("data/assistant.db"), Connection::Role::Writer);
  disk.run("CREATE TRIGGER full BEFORE INSERT ON turns BEGIN SELECT RAISE(ABORT, 'the disk is full'); END");
  editor.send({{"type", "cancel_request"}});
  editor.next("cancel_ack");
  disk.run("DROP TRIGGER full");
  editor.say("undo");
  EXPECT_EQ(editor.next("client_tool_call")["tool_name"], "undo");
}

// Sixteen requests may wait behind the one that runs. One more, "play", is refused at once, while
// the first call is still open, and the sixteen are then done one after the other.
TEST_F(Assistant, SaysWhatItDoesntDoWhenTooMuchWaits) {
  EditorSocket editor(*server, "ann", "r");
  editor.say("undo that");
  const Json call = editor.next("client_tool_call");
  for (int i = 0; i < 16; i++) editor.say("redo that");
  editor.say("play");
  EXPECT_EQ(editor.next("agent_message")["content"],
            "Too many requests wait already, so I left the last one out.");
  editor.answer(call, kUndone);
  EXPECT_EQ(editor.next("agent_message")["content"], "Undid the last edit.");
  for (int i = 0; i < 16; i++) {
    const Json next = editor.next("client_tool_call");
    EXPECT_EQ(next["tool_name"], "redo");
    editor.answer(next, kUndone);
  }
}

TEST_F(Assistant, OffersToApplyEditsInNewWordsEachTime) {
  EditorSocket editor(*server, "ann", "r");
  editor.next("suggestions");
  Json staged = kUndone;
  // Staged edits wait for a decision, and this brings the offer to apply them to the first place
  // of the suggestions.
  staged["staged"] = true;
  QSet<QString> offered;
  for (int i = 0; i < 10; i++) {
    editor.say("play");
    editor.answer(editor.next("client_tool_call"), staged);
    const QString offer = editor.next("suggestions")["items"][0].get<QString>();
    offered << offer;
    // The offer is sent back as the user's own words: however it is phrased, the service has to
    // understand it as applying.
    editor.say(qPrintable(offer));
    const Json call = editor.next("client_tool_call");
    EXPECT_EQ(call["tool_name"], "accept_pending") << offer.toStdString();
    editor.answer(call, kUndone);
    // Takes the suggestions that follow the applying, or the next round would mistake them for its
    // offer.
    editor.next("suggestions");
  }
  // Equal wordings would fall together in the set, so ten entries mean that no offer came twice.
  EXPECT_EQ(offered.size(), 10);
}

// Each part asks the same question and ends it in another way: by a choice, by typed words, by
// "all of them", by a refusal and by a new request. The stops in between leave no edit open for
// the next part.
TEST_F(Assistant, TakesATypedTextForTheAnswerToItsQuestion) {
  EditorSocket editor(*server, "ann", "r");
  const Json found = {{"matches", Json::parse(R"(
      [{"unit_span":[1,1],"start_ms":1000,"end_ms":1500,"text":"so","sentence":"so it begins"},
       {"unit_span":[9,9],"start_ms":9000,"end_ms":9500,"text":"so","sentence":"and so we play"}])")},
                      {"total", 2}};
  // The word is looked up first. Two places are found, so the second call is the question and not
  // yet the deletion.
  const auto ask = [&] {
    editor.say("delete \"so\"");
    editor.answer(editor.next("client_tool_call"), found);
    return editor.next("client_tool_call");
  };
  const Json question = ask();
  EXPECT_EQ(question["tool_name"], "ask_user");
  EXPECT_FALSE(question.contains("operation_id"));
  // The label has the time and the sentence: 9000 ms becomes 0:09.
  EXPECT_EQ(question["arguments"]["questions"][0]["options"][1]["label"], "0:09  and so we play");
  // Option ids are the indices as text, so "1" is the second place, with the units [9,9].
  editor.answer(question, {{"answers", {{{"question_id", "question"}, {"selected_option_ids", {"1"}}}}}});
  EXPECT_EQ(editor.next("client_tool_call")["arguments"], Json::parse(R"({"target":{"unit_span":[9,9]}})"));
  editor.send({{"type", "cancel_request"}});
  editor.next("cancel_ack");

  // Typed instead of chosen, it comes as a stop and a new message.
  const Json again = ask();
  editor.send({{"type", "cancel_request"}});
  editor.answer(again, Json::object(), "Cancelled by user");
  editor.next("cancel_ack");
  editor.say("the first one");
  // Before the typed answer leads to the edit, the word is looked up once more, so the same result
  // is given again.
  editor.answer(editor.next("client_tool_call"), found);
  EXPECT_EQ(editor.next("client_tool_call")["arguments"], Json::parse(R"({"target":{"unit_span":[1,1]}})"));
  editor.send({{"type", "cancel_request"}});
  editor.next("cancel_ack");

  // "All" is no single place.
  const Json all = ask();
  editor.send({{"type", "cancel_request"}});
  editor.answer(all, Json::object(), "Cancelled by user");
  editor.next("cancel_ack");
  editor.say("all of them");
  editor.answer(editor.next("client_tool_call"), found);
  const Json last = editor.next("client_tool_call");
  // The places are deleted by one call each, the last place first. The call for the first place
  // follows once this one is answered.
  EXPECT_EQ(last["arguments"], Json::parse(R"({"target":{"unit_span":[9,9]}})"));
  editor.answer(last, {{"status", "applied"}, {"staged", true}});
  EXPECT_EQ(editor.next("client_tool_call")["arguments"], Json::parse(R"({"target":{"unit_span":[1,1]}})"));
  editor.send({{"type", "cancel_request"}});
  editor.next("cancel_ack");

  // Edits that wait for review have no part in it.
  const Json declined = ask();
  editor.send({{"type", "cancel_request"}});
  editor.answer(declined, Json::object(), "Cancelled by user");
  editor.next("cancel_ack");
  editor.say("never mind");
  // A refusal, too, is followed by a lookup, but it ends in a reply and not in an edit.
  editor.answer(editor.next("client_tool_call"), found);
  EXPECT_EQ(editor.next("agent_message")["content"], "I changed nothing.");

  // Who asks for something else has done with the question, also in words that an option shows.
  const Json left = ask();
  editor.send({{"type", "cancel_request"}});
  editor.answer(left, Json::object(), "Cancelled by user");
  editor.next("cancel_ack");
  editor.say("play");
  EXPECT_EQ(editor.next("client_tool_call")["tool_name"], "set_playback");
}

/// A title is no request, whatever its words mean.
TEST_F(Assistant, TakesATypedTitleForTheNameThatItAskedFor) {
  EditorSocket editor(*server, "ann", "r", 0, assistantSchemaHash(), ",rename_composition");
  // The service asks for the name, and this stop leaves the question open for the words that are
  // typed next.
  editor.stop(editor.outcomeOf("rename this version", Json::object()), true);
  const Json renaming = editor.outcomeOf("Night Cut", Json::object());
  // value() gives a default where a field is missing, so another outcome than the expected one
  // fails the check and is printed.
  EXPECT_EQ(renaming.value("tool_name", ""), "rename_composition") << renaming;
  EXPECT_EQ(renaming.value("arguments", Json::object()).value("name", ""), "Night Cut");
}

/// Only a plain text is what shall stand there: who asks for something, again or anew, has done with the
/// question.
TEST_F(Assistant, TakesNoNewRequestForTheTextThatItAskedFor) {
  // One result for whatever is looked up: a speaker called Olaf and a single place with "father".
  const Json known = Json::parse(R"({
      "audio": {"speakers": [{"embedding_id": "a", "display_name": "Olaf"}]}, "total": 1,
      "matches": [{"unit_span": [1, 1], "start_ms": 1000, "end_ms": 1500, "text": "father"}]})");
  // True means that the words shall stand in the text. A verb in front isn't enough to make a
  // request: "make bread" and "Cut Flowers" are text, while "Mute Olaf" names a speaker who is
  // there. Quotation marks make text even of what would be a whole request.
  constexpr std::pair<const char*, bool> cases[] = {{"replace father with mother", false},
                                                    {"Replace the word wizard with lizard", false},
                                                    {"please change gold to silver", false},
                                                    {"turn Olaf down", false},
                                                    {"Mute Olaf", false},
                                                    {"mother", true},
                                                    {"my mother", true},
                                                    {"make bread", true},
                                                    {"Cut Flowers", true},
                                                    {"\"delete\"", true},
                                                    {"\"replace father with mother\"", true}};
  for (const auto& [said, isText] : cases) {
    // The words serve as the name of the recording, too, so each case has a conversation of its
    // own.
    EditorSocket editor(*server, "ann", said, 0, assistantSchemaHash(), ",get_editor_state,replace_text");
    const Json question = editor.outcomeOf("correct the spelling of \"father\"", known);
    ASSERT_EQ(question.value("tool_name", ""), "ask_user") << question;
    editor.stop(question, true);
    const Json outcome = editor.outcomeOf(said, known);
    // Quotation marks show that something is text but don't go into it: of the typed "delete" just
    // the word is left.
    const std::string text = QString(said).remove('"').toStdString();
    if (isText)
      EXPECT_EQ(outcome.value("arguments", Json::object()).value("replacement_text", ""), text) << outcome;
    else  // Nor is it offered.
      EXPECT_EQ(outcome.dump().find(text), std::string::npos) << outcome;
  }
}

/// Nobody wants a remark to stand in the text instead.
TEST_F(Assistant, ShowsAButtonForWhatNeedntBeAnAnswer) {
  EditorSocket editor(*server, "ann", "r", 0, assistantSchemaHash(), ",replace_text");
  const Json known = Json::parse(R"({
      "total": 1, "matches": [{"unit_span": [1, 1], "start_ms": 1000, "end_ms": 1500, "text": "levain"}]})");
  editor.stop(editor.outcomeOf("correct the spelling of \"levain\"", known), true);
  // These words could be a remark as well as a replacement, so the service asks back before it
  // edits, and the option spells out what would be done.
  const Json doubt = editor.outcomeOf("Levain is the French word for it", known);
  ASSERT_EQ(doubt.value("tool_name", ""), "ask_user") << doubt;
  EXPECT_EQ(doubt["arguments"]["questions"][0]["options"][0]["label"],
            "Replace \"levain\" with \"Levain is the French word for it\"");
}

TEST_F(Assistant, AsksInPlainTextsCutAroundThePlaceThatIsMeant) {
  EditorSocket editor(*server, "ann", "r");
  // The & and the _ have to reach the prompt and the labels unchanged.
  editor.say("delete \"Q&A_1\"");
  const std::string sentence =
      "Q&A_1 is the first and after a great many words there is one more Q&A_1 to see";
  // Both matches are the same object, and its sentence has the word twice. Nothing but their order
  // tells them apart: the first label is cut around the first occurrence, the second around the
  // other one.
  const Json match = {{"unit_span", {1, 1}}, {"start_ms", 1000}, {"text", "Q&A_1"}, {"sentence", sentence}};
  editor.answer(editor.next("client_tool_call"), {{"matches", {match, match}}, {"total", 2}});
  const Json question = editor.next("client_tool_call")["arguments"]["questions"][0];
  EXPECT_EQ(question["prompt"], "“Q&A_1” is said 2 times. Which one do you mean?");
  EXPECT_EQ(question["options"][0]["label"], "0:01  Q&A_1 is the first and after a great …");
  EXPECT_EQ(question["options"][1]["label"], "0:01  … great many words there is one more Q&A_1 to see");
}

/// It is read on the thread that all connections share.
TEST_F(Assistant, ALongRequestHoldsUpNobody) {
  EditorSocket editor(*server, "ann", "r"), other(*server, "bob", "r");
  // That makes 510,000 characters with an apostrophe at every third. Ann is told that it is too
  // long, and Bob's request is done as usual.
  editor.say(qPrintable(QStringLiteral("'a ").repeated(170'000)));
  EXPECT_TRUE(editor.next("agent_message")["content"].get<QString>().contains("too long"));
  other.say("undo");
  EXPECT_EQ(other.next("client_tool_call")["tool_name"], "undo");
}

TEST_F(Assistant, ALongAnswerHoldsUpNobody) {
  EditorSocket editor(*server, "ann", "r");
  editor.say("cut this");
  const Json question = editor.next("client_tool_call");
  ASSERT_EQ(question["tool_name"], "ask_user");
  // 1.5 million characters, this time as the free text of an answer, which comes another way than
  // a message. Nothing is awaited from Ann's socket: what counts is that Bob gets his call.
  const QString endless = QStringLiteral(" 'a").repeated(500'000);
  editor.answer(question, {{"answers", {{{"question_id", "question"}, {"free_text", endless}}}}});
  EditorSocket other(*server, "bob", "r");
  other.say("undo");
  EXPECT_EQ(other.next("client_tool_call")["tool_name"], "undo");
}

/// The application is a stranger: what it leaves out may end a turn, but not the program of all.
TEST_F(Assistant, AnAnswerThatLacksItsWordsEndsOnlyTheTurn) {
  EditorSocket editor(*server, "ann", "r", 0, assistantSchemaHash(),
                      ",get_editor_state,get_transcript_stats,transcript_lines");
  // The line has its words and times but no unit_span. The turn has to end with a reply and leave
  // the connection fit for use, as the "undo" on the same socket shows.
  const Json found = Json::parse(R"({
      "duration_ms": 9000, "audio": {"speakers": [{"embedding_id": "a", "display_name": "Ann"}]},
      "speakers": [{"id": "a", "name": "Ann"}],
      "targets": [{"ok": true, "unit_span": [0, 1], "text": "hello", "start_ms": 0, "end_ms": 900}],
      "lines": [{"speaker": "Ann", "text": "Good morning.", "start_ms": 1000, "end_ms": 2000}]})");
  EXPECT_EQ(editor.outcomeOf("delete Ann's first sentence", found)["type"], "agent_message");
  EXPECT_EQ(editor.outcomeOf("undo", found)["tool_name"], "undo");
}

TEST_F(Assistant, AnAnswerWhoseRestLeadsBackEndsTheTurn) {
  EditorSocket editor(*server, "ann", "r", 0, assistantSchemaHash(),
                      ",get_transcript_stats,transcript_lines");
  // Whatever is looked up, the same page comes back and names 2000 ms as the start of the next.
  // Following that would ask for it forever, and so would waiting for a total of 5 when the same
  // single match comes each time.
  const Json found = Json::parse(R"({
      "duration_ms": 9000, "next_start_ms": 2000, "total": 5, "targets": [{"ok": true}],
      "lines": [{"unit_span": [0, 3], "text": "So it is.", "start_ms": 1000, "end_ms": 2000}],
      "matches": [{"unit_span": [0, 0], "text": "so", "start_ms": 1000, "end_ms": 1500}]})");
  for (const char* request : {"delete the last sentence", "delete \"so\""})
    EXPECT_EQ(editor.outcomeOf(request, found)["type"], "agent_message") << request;
}

TEST_F(Assistant, TellsVoicesOfOneNameApartByWhatTheySay) {
  EditorSocket editor(*server, "ann", "r", 0, assistantSchemaHash(), ",get_editor_state");
  editor.say("delete everything Ben says");
  editor.answer(editor.next("client_tool_call"), Json::parse(R"({"audio":{"speakers":[
      {"embedding_id":"a","display_name":"Ben"}, {"embedding_id":"b","display_name":"Ann"},
      {"embedding_id":"c","display_name":"Ben"}]}})"));
  // The two Bens are asked about by their ids; Ann, who stands between them in the list, is not.
  for (const char* voice : {"a", "c"}) {
    const Json call = editor.next("client_tool_call");
    EXPECT_EQ(call["arguments"], Json({{"speaker", voice}}));
    editor.answer(call, {{"turns", {{{"start_ms", 9000}, {"text", std::string("I am ") + voice}}}}});
  }
  const Json question = editor.next("client_tool_call");
  EXPECT_EQ(
      question["arguments"]["questions"][0]["options"],
      Json::parse(R"([{"id":"0","label":"Ben, 0:09  I am a"},{"id":"1","label":"Ben, 0:09  I am c"}])"));
  // The id counts the options and not the speakers: "1" is the second Ben, whose voice is "c",
  // although he is the third in the list above.
  editor.answer(question, {{"answers", {{{"question_id", "question"}, {"selected_option_ids", {"1"}}}}}});
  // One more lookup comes before the edit. The edit then names the voice by its id, since the name
  // fits two.
  editor.answer(editor.next("client_tool_call"), {{"duration_ms", 900}, {"total", 1}});
  const Json call = editor.next("client_tool_call");
  EXPECT_EQ(call["tool_name"], "delete_speaker");
  EXPECT_EQ(call["arguments"], Json({{"speaker", "c"}}));
}

// Three sentences have the units 0 to 3, 4 to 7 and 8 to 9. The last two together are [4,9], the
// first two [0,7]: one target reaches from the start of its first sentence to the end of its last.
TEST_F(Assistant, CountsSentencesFromTheStartAndTheEnd) {
  EditorSocket editor(*server, "ann", "r");
  const Json sentences = Json::parse(R"([{"unit_span":[0,3],"start_ms":0,"end_ms":1000},
                                         {"unit_span":[4,7],"start_ms":1500,"end_ms":2000},
                                         {"unit_span":[8,9],"start_ms":2500,"end_ms":3000}])");
  for (const auto& [request, span] :
       {std::pair("delete the last two sentences", "[4,9]"), {"delete the first 2 sentences", "[0,7]"}}) {
    editor.say(request);
    Json call = editor.next("client_tool_call");
    // Lookups are answered alike until the edit comes, however many there are. That is why the
    // length and the lines stand in one result.
    for (; call["tool_name"] != "delete_sentences"; call = editor.next("client_tool_call"))
      editor.answer(call, {{"duration_ms", 3000}, {"lines", sentences}});
    EXPECT_EQ(call["arguments"]["targets"][0]["unit_span"], Json::parse(span)) << request;
    editor.answer(call, kUndone);
    editor.next("agent_message");
  }
}

/// What became of the last call, as the application's engine knows it after the connection was lost.
TEST_F(Assistant, TellsAfterALostConnectionWhatWasDoneAndContinuesNothing) {
  // Three things that the engine may say of the call: it was completed, it isn't known, or it is
  // known but its end isn't. In the last case the reply has to admit the doubt and may claim
  // neither.
  const struct {
    const char* status;
    const char* reply;
  } cases[] = {
      {R"({"known":true,"completed":true,"result":{"status":"applied","description":"Undid the last edit"}})",
       "Undid the last edit."},
      {R"({"known":false,"completed":false})", "Undoing wasn't done."},
      {R"({"known":true,"completed":false,"state":"unknown"})", "can't confirm"},
  };
  for (const auto& [status, reply] : cases) {
    SCOPED_TRACE(status);
    Json call;
    {
      // The reply without its first letter gives each case a recording of its own. The socket ends
      // with the block, while its call is still open.
      EditorSocket lost(*server, "ann", reply + 1);
      lost.say("undo, then pause");
      call = lost.next("client_tool_call");
    }
    EditorSocket editor(*server, "ann", reply + 1);
    // The query comes ahead of the history, for the reply that the history shows depends on the
    // response.
    const Json query = editor.next("tool_status_query");
    EXPECT_EQ(query["operation_id"], call["operation_id"]);
    Json answer = Json::parse(status);
    answer["type"] = "tool_status_response";
    answer["tool_call_id"] = query["tool_call_id"];
    editor.send(answer);
    const QStringList history = editor.history();
    ASSERT_EQ(history.size(), 2);
    EXPECT_TRUE(history[1].contains(reply)) << history[1].toStdString();
    editor.say("redo");
    // The pause from the lost request is never called for: the next call belongs to what was said
    // now.
    EXPECT_EQ(editor.next("client_tool_call")["tool_name"], "redo");
  }
}

TEST_F(Assistant, StopsAtOnceAndGoesOnWithTheNextRequest) {
  EditorSocket editor(*server, "ann", "r");
  editor.next("session_history");
  editor.say("undo, then pause");
  const Json call = editor.next("client_tool_call");
  editor.send({{"type", "cancel_request"}});
  editor.next("cancel_ack");
  // The result arrives after the stop. It is still acknowledged, but it doesn't make the service
  // take up the rest of the request, the pause.
  editor.answer(call, kUndone);
  editor.next("tool_result_ack");
  editor.say("redo");
  EXPECT_EQ(editor.next("client_tool_call")["tool_name"], "redo") << "and not the pause";
}

TEST_F(Assistant, WhatWaitedBeforeAStopIsNotDoneAfterIt) {
  EditorSocket editor(*server, "ann", "r");
  editor.next("suggestions");
  editor.say("undo");
  const Json call = editor.next("client_tool_call");
  // This waits behind the open undo. Were it kept over the stop, the last check would see
  // accept_pending where it expects redo.
  editor.say("accept all edits");
  editor.send({{"type", "cancel_request"}});
  editor.next("cancel_ack");
  editor.answer(call, kUndone);
  editor.say("redo");
  EXPECT_EQ(editor.next("client_tool_call")["tool_name"], "redo");
}

/// What was asked, or waits for a decision, isn't what the user agrees to then.
TEST_F(Assistant, NothingFromBeforeAStopIsAgreedToBehindIt) {
  // Holds more than one thing that a "yes" could be taken for: two groups of edits that wait for a
  // decision, and two places that lead to a question.
  const Json found = Json::parse(R"({"pending_group_count":2, "targets":[{"ok":false,"error":"twice"}],
      "matches":[{"unit_span":[1,1],"start_ms":1000,"text":"so"},{"unit_span":[9,9],"start_ms":9000,"text":"so"}],
      "total":2})");
  enum class Way { Stopped, Lost, Switched };
  // Twelve cases: three ways to leave the question, and four ways to agree. The recordings are
  // called "ok0", "yes0" and so on, so no case meets the conversation of another.
  for (const Way way : {Way::Stopped, Way::Lost, Way::Switched})
    for (const char* said : {"ok", "yes", "do it", "the first one"}) {
      SCOPED_TRACE(said + std::to_string(int(way)));
      const std::string recording = said + std::to_string(int(way));
      const auto open = [&] {
        return std::make_unique<EditorSocket>(*server, "ann", recording.c_str(), 0, assistantSchemaHash(),
                                              ",get_editor_state");
      };
      auto editor = open();
      const Json question = editor->outcomeOf("delete \"so\"", found);
      ASSERT_EQ(question["tool_name"], "ask_user");
      // The question belongs to the composition before. The stop below is the one that lets typed
      // words be an answer, and yet behind a switch they may not count as one.
      if (way == Way::Switched) editor->send({{"type", "set_commit"}, {"commit_id", 3}});
      // The new socket is opened before the assignment destroys the old one, so for a moment the
      // program has two connections.
      if (way == Way::Lost)
        editor = open();
      else
        editor->stop(question, way == Way::Switched);
      const Json outcome = editor->outcomeOf(said, found);
      // Another question or a reply may come; an operation_id would mean that something is being
      // done.
      EXPECT_FALSE(outcome.contains("operation_id")) << outcome;
    }
}

// Here "cut this" leads to a question without a lookup. A free text that has no word in it names
// nothing, so nothing is cut.
TEST_F(Assistant, AnAnswerThatSaysNothingEndsTheTurn) {
  EditorSocket editor(*server, "ann", "r");
  editor.say("cut this");
  editor.answer(editor.next("client_tool_call"),
                {{"answers", {{{"question_id", "question"}, {"free_text", "..."}}}}});
  EXPECT_EQ(editor.next("agent_message")["content"], "I changed nothing.");
}

TEST_F(Assistant, TakesBackWhatWasEditedByHandFirst) {
  const auto volume = [](int percent) { return Json{{"player", {{"volume_percent", percent}}}}; };
  EditorSocket editor(*server, "ann", "r", 0, assistantSchemaHash(), ",get_editor_state,set_player_volume");
  // The player stands at 80 and is set to 50, and the answer keeps revision 7.
  const Json call = editor.outcomeOf("set the player volume to 50 %", volume(80));
  editor.answer(call, kUndone, nullptr, "7");
  editor.answer(editor.next("client_tool_call"), volume(50));
  editor.next("agent_message");
  // The revision is 8 now, though the service's own edit ended with 7, so something was edited in
  // between. That is taken back first, by a plain undo.
  const Json byHand = editor.outcomeOf("undo", volume(50), "8");
  EXPECT_EQ(byHand.value("tool_name", ""), "undo") << byHand;
  editor.answer(byHand, kUndone, nullptr, "9");
  editor.answer(editor.next("client_tool_call"), volume(50));  // Was that the applying of edits?
  editor.next("agent_message");
  // Revision 9 is what the undo ended with, so nothing came in between this time. Now it is the
  // turn of the volume, which is set back by its own tool.
  const Json back = editor.outcomeOf("undo", volume(50), "9");
  EXPECT_EQ(back.value("tool_name", ""), "set_player_volume") << back;
}

/// The user chose from a list that isn't there any more.
TEST_F(Assistant, AsksAnewWhereAnotherListIsThereThanWasAnswered) {
  // The group ids count up from 0, since each is taken from the length of the list before its
  // entry is added.
  const auto waiting = [](std::initializer_list<const char*> cuts) {
    Json edits = Json::array();
    for (const char* const cut : cuts)
      edits.push_back(
          {{"group_id", std::to_string(edits.size())}, {"delete_count", 2}, {"deleted_text", cut}});
    return Json{{"pending_group_count", edits.size()}, {"pending_groups", edits}};
  };
  EditorSocket editor(*server, "ann", "r", 0, assistantSchemaHash(), ",get_editor_state,reject_pending");
  const Json question =
      editor.outcomeOf("bring back \"honey\"", waiting({"honey tea", "honey bee", "honey pot"}));
  ASSERT_EQ(question["tool_name"], "ask_user") << question;
  editor.stop(question, true);
  // Three edits were offered, and two are left. "The third one" fits neither, so the question is
  // put again with these two.
  const Json anew = editor.outcomeOf("the third one", waiting({"honey tea", "honey bee"}));
  ASSERT_EQ(anew["tool_name"], "ask_user") << anew;
  EXPECT_EQ(anew["arguments"]["questions"][0]["options"].size(), 2u);
}

TEST_F(Assistant, SuggestsNothingThatWasDone) {
  EditorSocket editor(*server, "ann", "r");
  EXPECT_EQ(editor.next("suggestions")["items"][0], "Remove filler words");
  editor.say("remove filler words");
  // Nothing was removed, but the suggestion is spent all the same, and another one takes the first
  // place.
  editor.answer(editor.next("client_tool_call"),
                {{"status", "nothing_to_do"}, {"reason", "No filler words found in this recording."}});
  EXPECT_EQ(editor.next("suggestions")["items"][0], "Shorten long pauses");
}

/// The wire is cut, and the service hasn't noticed when the program connects anew.
TEST_F(Assistant, TheNewConnectionOfAProgramTakesTheOldOnesPlace) {
  EditorSocket lost(*server, "ann", "r");
  lost.say("undo");
  const Json call = lost.next("client_tool_call");
  // The account, the recording and the execution session are those of the first socket, so the
  // service takes this for the same program and asks it about the undo that is still open.
  EditorSocket editor(*server, "ann", "r");
  EXPECT_EQ(editor.next("tool_status_query")["operation_id"], call["operation_id"]);
  EXPECT_TRUE(waitFor([&] { return !lost.socket.isValid(); }));
}

TEST_F(Assistant, HasTheRestPreparedOnceAnEditorConnects) {
  EXPECT_EQ(prepared, 0);
  EditorSocket editor(*server, "ann", "talk");
  // The preparing runs on another thread, so the count may rise a while after the connection
  // stands.
  EXPECT_TRUE(waitFor([&] { return prepared == 1; }));
}

TEST_F(Assistant, ForgetsADeletedAccount) {
  EditorSocket editor(*server, "ann", "r");
  editor.say("what can you do");
  editor.next("agent_message");
  server->context().forgetUser("ann");
  // The closing is handed to the sockets' thread, so it has to be waited for. The name can connect
  // again afterwards and finds an empty history.
  EXPECT_TRUE(waitFor([&] { return !editor.socket.isValid(); }));
  EXPECT_EQ(EditorSocket(*server, "ann", "r").history(), QStringList());

  // This account gets a connection, but its sign-in is checked again later, so the socket is
  // closed with its first request at the latest.
  EditorSocket deleted(*server, "deleted", "r");
  deleted.say("undo");
  EXPECT_TRUE(waitFor([&] { return !deleted.socket.isValid(); }));
}

TEST_F(Assistant, TakesNoHarmFromStrangeFrames) {
  // Another schema than the service's own ends the connection before a single frame is sent.
  EditorSocket other(*server, "ann", "r", 0, QStringLiteral("other"));
  EXPECT_TRUE(
      waitFor([&] { return other.socket.closeCode() == QWebSocketProtocol::CloseCodePolicyViolated; }));
  EXPECT_TRUE(other.frames.isEmpty());

  EditorSocket editor(*server, "ann", "r");
  // Broken JSON, wrong types, missing fields and ids that belong to no call: none of these may end
  // the connection, which is used further below.
  for (const char* frame :
       {"", "[]", "{", "{\"type\":5}", R"({"type":"user_message"})", R"({"type":"user_message","content":7})",
        R"({"type":"user_message","content":"undo","execution_context":{}})",
        R"({"type":"set_commit","commit_id":-1})", R"({"type":"tool_result","operation_id":7})",
        R"({"type":"tool_result","tool_call_id":"x","result":{}})",
        R"({"type":"tool_status_response","tool_call_id":"x","known":1})",
        R"({"type":"user_signal","source":"a"})", R"({"type":"what"})"})
    editor.socket.sendTextMessage(frame);
  // 200,000 opening brackets, nested as deeply as they are many.
  editor.socket.sendTextMessage(QString(200'000, u'['));
  editor.socket.sendBinaryMessage("ping");
  // 3000 characters get through the socket, but they are too many for a request.
  editor.say(std::string(3000, 'a').c_str());
  EXPECT_TRUE(editor.next("agent_message")["content"].get<QString>().contains("too long"));
  // Nor is it read for what it changes in the request before.
  editor.say("shorten all pauses to 1 second");
  editor.next("agent_message");
  // The 3000 characters in front make the whole too long, although the 13 at the end would be a
  // fitting change on their own.
  editor.say(qPrintable(QStringLiteral("no ").repeated(1000) + "make them 0.5"));
  EXPECT_TRUE(editor.next("agent_message")["content"].get<QString>().contains("too long"));
  editor.say("");
  editor.next("agent_message");
  editor.send({{"type", "ping"}});
  editor.next("pong");
  // One character above the limit for a frame: no reply comes here, the connection ends.
  editor.socket.sendTextMessage(QString(qsizetype(AssistantSession::kLongestMessage) + 1, u'a'));
  EXPECT_TRUE(waitFor([&] { return editor.socket.state() == QAbstractSocket::UnconnectedState; }));
}

}  // namespace

// Replies use the result's own description and set it right: the phrase is added behind the
// number, the full stop moves out of the quotation marks, and an escaped parenthesis appears as
// itself.
TEST(Replies, SayOfWhatAndInTheRightNumber) {
  const auto reply = [](const char* result) {
    return describe("delete_phrases", {.result = Json::parse(result)}).toStdString();
  };
  EXPECT_EQ(reply(R"({"status":"applied","description":"Deleted 2 occurrences.",
                      "phrases":[{"phrase":"you know","staged":2}]})"),
            "Deleted 2 occurrences of \"you know\".");
  EXPECT_EQ(reply(R"({"status":"applied","description":"Deleted \"city.\""})"), "Deleted \"city\".");
  EXPECT_EQ(reply(R"({"status":"failed","partial":true,"error":{"kind":"outcome_unknown"},
                      "message":"Replaced 3 occurrence(s\u0029; 1 of 4 failed."})"),
            "That didn't work: Replaced 3 occurrence(s); 1 of 4 failed.");
  // The two groups that were left staged are told as 2 completed edits. Where none was left and
  // nothing was replaced, the reply says so.
  EXPECT_EQ(reply(R"({"status":"cancelled","left_staged":true,"group_ids":["5","7"],"replaced":2})"),
            "Stopped. 2 completed edits have been kept.");
  EXPECT_EQ(reply(R"({"status":"cancelled","left_staged":false,"replaced":0})"),
            "Stopped. Nothing has been replaced.");
  // One edit is "it", ten are "they".
  EXPECT_TRUE(waitsForReview(1).startsWith("It waits"));
  EXPECT_TRUE(waitsForReview(10).startsWith("They wait"));
}

TEST(Replies, QuoteTheFirstWordsOfALongText) {
  const auto words = [](int count) { return QStringLiteral("word ").repeated(count).trimmed(); };
  const ToolResult result{
      .result = {{"status", "applied"}, {"description", QStringLiteral("Deleted \"%1\".").arg(words(99))}}};
  // Of 99 words 13 are left, which are 64 characters with the spaces between them. The ellipsis
  // stands inside the quotation marks, and the full stop behind them is kept.
  EXPECT_EQ(describe("delete_between", result), QStringLiteral("Deleted \"%1 …\".").arg(words(13)));
}
