/*
 * Carries one account's conversation about one recording over a web socket. Frames are sorted by
 * kind: requests join a queue that is worked off one turn at a time, and results wake the
 * coroutine that waits for them. A turn calls the editor's tools by sending a message and
 * suspending until the matching result arrives, so the calls of a turn run one after another.
 * Requests, editing calls and results are stored as they happen, which lets a later connection
 * settle a turn that was cut off. Queued requests don't start until the opening has settled old
 * turns and sent the history.
 */
#include "backend/assistant/assistant_session.h"

#include <QTimer>
#include <QUrlQuery>
#include <QWebSocket>

#include "backend/assistant/language/understanding.h"
#include "backend/assistant/replies.h"
#include "backend/assistant/tool_names.h"
#include "core/files/disk_full.h"
#include "core/wire/assistant_schema.h"

namespace {

constexpr int kProtocol = 4;
constexpr qsizetype kLongestHistory = 3 << 20;  ///< bytes
constexpr qsizetype kMostWaiting = 16;
constexpr qsizetype kLongestSignal = 64 << 10;
constexpr int kStatusInterval = 2000;  ///< ms
// Sent along with each call for the application to apply. No timer here enforces it.
constexpr double kToolLimit = 3600;    ///< s

/// What can't be read or stored now stops nothing else.
template <class Use>
auto ifPossible(Use use) {
  try {
    // Errors other than DatabaseError pass through. After a DatabaseError the caller gets a
    // default-constructed value, such as an empty list, so it can't tell a failed read from an
    // empty store.
    return use();
  } catch (const DatabaseError& error) {
    AppLogger::error("AssistantSession: a conversation can't be read or stored", error);
  }
  return decltype(use())();
}

/// Where the edit stood when the user asked. Throws for another thing.
std::optional<ExecutionContext> contextOf(const UserMessage& message) {
  if (!message.executionContext) return std::nullopt;
  return ExecutionContext::fromJson(*message.executionContext);
}

/// Edits since then, made by hand
int editsSince(const ExecutionContext& before, const ExecutionContext& now) {
  constexpr quint64 kMost = 20;
  const bool isSameEdit =
      now.executionSessionId == before.executionSessionId && now.compositionId == before.compositionId;
  // Revision 7 then 10 gives 3, and 7 then 50 gives 20. The check for to > from must come before
  // the subtraction, which is unsigned and would wrap for 10 then 7. Text that isn't a number
  // counts as revision 0.
  const quint64 from = before.revision.toULongLong(), to = now.revision.toULongLong();
  return isSameEdit && to > from ? int(std::min(to - from, kMost)) : 0;
}

/// The application leaves out what was asked for before, but edits are reviewed again and again: each time
/// in words that are new to this conversation.
QStringList reviewSuggestions(const QList<StoredTurn>& turns) {
  QStringList asked;
  for (const StoredTurn& turn : turns) asked << turn.request;
  QString edits;
  // A phrase is taken if an earlier request contains it, in upper or lower case: after "Discard
  // the edits" the next pair is "Apply these edits" and "Discard these edits". When all ten are
  // taken, the last one stays in use.
  for (const char* name :
       {"the edits", "these edits", "all edits", "the changes", "these changes", "all changes",
        "the proposed edits", "the suggested edits", "the proposed changes", "the suggested changes"})
    if (edits = name; asked.filter(edits, Qt::CaseInsensitive).isEmpty()) break;
  return {"Apply " + edits, "Discard " + edits};
}

/// What is left to do: nothing that was done in this conversation, or had nothing to do.
QStringList nextSuggestions(const QList<StoredTurn>& turns) {
  constexpr qsizetype kOffered = 3;
  QSet<QString> done;
  // A call without a result, or one whose outcome is Ended, doesn't count as done, so its
  // suggestion may be offered again.
  for (const StoredTurn& turn : turns)
    for (const StoredCall& call : turn.calls)
      if (call.result && outcomeOf(*call.result) != ToolOutcome::Ended) done << call.tool;
  QStringList offered;
  // The order is the priority, as the first three that aren't done are taken. Once fillers are
  // deleted, the offer is pauses, edge silence and speech mistakes.
  for (const auto& [tool, text] : {std::pair("delete_fillers", "Remove filler words"),
                                   {"shorten_pauses", "Shorten long pauses"},
                                   {"trim_edge_silence", "Trim the beginning and end"},
                                   {"remove_adjacent_repeats", "Smooth out speech mistakes"},
                                   {"set_auto_level", "Even out the speakers"},
                                   {"open_export", "Export it"}})
    if (offered.size() < kOffered && !done.contains(QLatin1StringView(tool))) offered << text;
  return offered;
}

// Gives the request, then the tool results, then the reply that lists the calls. The turn must
// have a reply, since it is dereferenced unchecked; sendThread() skips turns without one.
QList<ChatMessageData> messagesOf(const StoredTurn& turn) {
  QList<ChatMessageData> messages = {{.role = "user", .content = turn.request}};
  ChatMessageData reply = {
      .role = "assistant", .content = *turn.reply, .toolCalls = QList<Json>(), .id = turn.replyId};
  for (const StoredCall& call : turn.calls) {
    // Left out of both the tool messages and the reply's list, so that each listed call has its
    // result.
    if (!call.result) continue;
    *reply.toolCalls << Json{{"id", call.toolCallId},
                             {"name", call.tool},
                             {"display_name", displayNameOf(call.tool)},
                             {"args", call.arguments}};
    messages << ChatMessageData{.role = "tool",
                                .content = QString::fromUtf8(toJsonText(call.result->result)),
                                .toolCallId = call.toolCallId,
                                .toolName = call.tool};
  }
  messages << reply;
  return messages;
}

}  // namespace

// The socket becomes the QObject parent and thus owns the session.
AssistantSession::AssistantSession(QWebSocket& socket, const QString& account, Owner owner)
    : QObject(&socket), socket_(socket), owner_(std::move(owner)) {
  const QUrlQuery query(socket.requestUrl());
  const auto value = [&](const char* name) {
    return query.queryItemValue(QString::fromLatin1(name), QUrl::FullyDecoded);
  };
  // A commit that is missing or isn't a number becomes 0.
  key_ = {account, value("recording_id"), value("commit_id").toULongLong()};
  executionSession_ = value("execution_session_id");
  tools_ = value("client_tools").split(u',');
  // Both limits are set because one message may arrive in several frames.
  socket.setMaxAllowedIncomingMessageSize(kLongestMessage);
  socket.setMaxAllowedIncomingFrameSize(kLongestMessage);
  constexpr qsizetype kLongestId = 200;
  if (value("protocol_schema") != assistantSchemaHash() || key_.recording.isEmpty() ||
      key_.recording.size() > kLongestId) {
    // Set before the signals are connected, so that open() returns at once, send() stays silent
    // and end() has nothing to do.
    isClosed_ = true;
    socket.close(QWebSocketProtocol::CloseCodePolicyViolated, "Another version of the application is needed");
    return;
  }
  connect(&socket, &QWebSocket::textMessageReceived, this, &AssistantSession::take);
  connect(&socket, &QWebSocket::disconnected, this, &AssistantSession::end);
}

// The socket may already be partly destroyed when it deletes its children, so end() must not use
// it.
AssistantSession::~AssistantSession() { end(); }

// The composition isn't compared: a new connection from the same execution session replaces this
// one even if it shows another composition of the recording.
bool AssistantSession::isReplacedBy(const AssistantSession& other) const {
  return this != &other && !isClosed_ && key_.account == other.key_.account &&
         key_.recording == other.key_.recording && executionSession_ == other.executionSession_;
}

void AssistantSession::close() {
  // Comes first, so that waiting coroutines are cancelled here. The disconnected signal that
  // follows calls end() again, which then does nothing.
  end();
  socket_.close(QWebSocketProtocol::CloseCodeGoingAway);
}

void AssistantSession::end() {
  // The flag is set before the waits are failed, because runTurn() reads it on waking to tell a
  // lost connection from a stop.
  if (std::exchange(isClosed_, true)) return;
  waiting_.clear();
  const auto disconnected = std::make_exception_ptr(Cancelled("disconnected"));
  result_.fail(disconnected);
  status_.fail(disconnected);
  // The turn stays unfinished in the store. Once it is out of the running set, the next open() may
  // settle it.
  if (turn_ != 0) owner_.running->remove(turn_);
}

template <class Message>
void AssistantSession::send(const Message& message) {
  if (!isClosed_) socket_.sendTextMessage(QString::fromUtf8(toJsonText(message.toJson())));
}

void AssistantSession::say(const QString& text, const QString& id) {
  send(AgentMessage{text, false, id, {}});
}

// ---- The opening

Task<> AssistantSession::open() {
  if (isClosed_) co_return;
  send(SessionInfoMessage{.sessionId = newId(),
                          .isNewSession = false,
                          .persistenceEnabled = true,
                          .protocolVersion = kProtocol,
                          .capabilities = {"durable_commands"}});
  try {
    // A turn in the running set still belongs to a live session, perhaps on another connection,
    // and must not be ended under it.
    for (const StoredTurn& turn : owner_.threads->unfinished(key_.account, key_.recording))
      if (!owner_.running->contains(turn.id)) co_await settle(turn);
  } catch (const Cancelled&) {
    co_return;
  } catch (const std::exception& error) {
    AppLogger::error("AssistantSession: a lost turn stays open", error);
  }
  sendThread();
  // Until now takeUserMessage() has only queued and takeCommit() has only changed the key. Setting
  // this earlier would let a turn start while settle() still uses awaited_.
  isOpen_ = true;
  runNext();
}

/// A turn that was cut off isn't continued. Its reply tells what was done.
Task<> AssistantSession::settle(StoredTurn turn) {
  QStringList reply = {"I was interrupted, so I stopped there."};
  qsizetype staged = 0;
  // Taken by reference, because describeCall() fills in a missing result and the staged edits are
  // counted from it.
  for (StoredCall& call : turn.calls) {
    reply << co_await describeCall(call);
    if (call.result) staged += stagedEdits(*call.result);
  }
  if (turn.calls.isEmpty()) reply << "I had changed nothing.";
  if (staged > 0) reply << waitsForReview(staged);
  owner_.threads->end(turn.id, reply.join("\n\n"), newId());
}

/// In words. Asks the editor's engine when nobody heard the result, and again while it runs.
Task<QString> AssistantSession::describeCall(StoredCall& call) {
  // Known and with progress, so that the loop is entered at least once for a call without a
  // result. The first query goes out without a pause, later ones after 2000 ms.
  ToolStatusResponse status = {.known = true, .progress = Json()};
  for (int pause = 0; !call.result && status.known && status.progress; pause = kStatusInterval) {
    const ToolStatusQuery query = {call.toolCallId, call.operationId};
    awaited_ = call.toolCallId;
    // Renewed before the query is sent, so that the answer finds the wait it belongs to.
    status_ = {};
    // With this as its context, the timer doesn't fire once the session is gone.
    QTimer::singleShot(pause, this, [this, query] { send(query); });
    status = co_await status_;
    if (!status.completed) continue;
    call.result = {call.toolCallId, status.result, status.error, {{"operation_id", call.operationId}}};
    // Stored before the turn is ended, so that if the connection is lost now, the next one needn't
    // ask again.
    owner_.threads->setResult(key_.account, *call.result);
  }
  if (call.result) co_return describe(call.tool, *call.result);
  // Three ends are possible: a result is described, an operation the engine doesn't know wasn't
  // done, and one it knows, but with neither progress nor completion, is left for the user to
  // check.
  co_return displayNameOf(call.tool) +
      (status.known ? ": I can't confirm whether that took effect. Please look at the recording."
                    : " wasn't done.");
}

void AssistantSession::sendThread() {
  owesThread_ = false;
  SessionHistoryMessage history;
  const QList<StoredTurn> turns = ifPossible([&] { return owner_.threads->latest(key_); });
  // If the newest stored turn is the one that ended here, last_ is kept, as it also holds the
  // changes, which can't be rebuilt from the stored reply.
  if (turns.isEmpty() || turns[0].id != lastTurn_)  // It isn't what this connection has gone on with.
    last_ = {.reply = turns.value(0).reply.value_or(QString()), .offersNothing = !turns.isEmpty()};
  qsizetype size = 0;
  // The newest turn comes first, and each older one is put in front of the list, so the history
  // reads from old to new.
  for (const StoredTurn& turn : turns) {  // As many as fit
    if (!turn.reply) continue;
    const QList<ChatMessageData> messages = messagesOf(turn);
    for (const ChatMessageData& message : messages) size += toJsonText(message.toJson()).size();
    // Stops at the first turn that doesn't fit, so the history has no gaps. With turns of 2, 0.5
    // and 1 MiB the totals are 2, 2.5 and 3.5, and the first two are sent. A newest turn above 3
    // MiB leaves the history empty.
    if (size > kLongestHistory) break;
    history.messages = messages + history.messages;
  }
  send(history);
  send(ifPossible([&] { return owner_.threads->feedback(key_.account, key_.recording); }));
  send(ActionCatalogMessage{actionCatalog()});
  send(SuggestionsMessage{nextSuggestions(turns)});
}

// ---- What comes in

void AssistantSession::take(const QString& frame) {
  if (isClosed_) return;
  try {
    const Json json = parseJson(frame.toUtf8());
    const QString type = textOf(json, "type");
    const auto is = [&](const char* kind) { return type == QLatin1StringView(kind); };
    if (is(UserMessage::kType)) return takeUserMessage(UserMessage::fromJson(json));
    if (is(ToolResult::kType)) return takeResult(ToolResult::fromJson(json));
    if (is(UserSignalMessage::kType)) return takeSignal(UserSignalMessage::fromJson(json));
    if (is(SetCommit::kType)) return takeCommit(SetCommit::fromJson(json));
    if (is(PingMessage::kType)) return send(PongMessage());
    if (is(CancelRequestMessage::kType)) return stopTurn();
    if (!is(ToolStatusResponse::kType)) return;
    const auto status = ToolStatusResponse::fromJson(json);
    // An answer about another call is ignored, or it would end the wait for this one.
    if (status.toolCallId == awaited_) status_.set(status);
  } catch (const JsonError&) {
    // Such a frame is dropped, and the connection lives on.
  } catch (const DatabaseError& error) {
    AppLogger::error("AssistantSession: a conversation can't be stored", error);
  }
}

void AssistantSession::takeResult(const ToolResult& result) {
  // Remembers where the edit stands after the tool ran, so that nextRequest() doesn't take the
  // assistant's own edits for ones made by hand.
  if (const Json* const now = optionalObject(result.metadata, "execution_context"))
    seen_ = ExecutionContext::fromJson(*now);
  if (const auto operation = result.operationId()) {
    // The acknowledgement must follow the storing: if that throws, none is sent. Both happen even
    // if no turn waits for the result any more.
    owner_.threads->setResult(key_.account, result);
    send(ToolResultAck{*operation});
  }
  // Wakes call() if this is the result it waits for; a late one from a stopped call has another
  // id.
  if (result.toolCallId == awaited_) result_.set(result);
}

void AssistantSession::takeSignal(const UserSignalMessage& signal) {
  const bool isFine =
      !signal.clientSignalId.isEmpty() && toJsonText(signal.toJson()).size() <= kLongestSignal;
  if (isFine) owner_.threads->addSignal(key_.account, key_.recording, signal);
  send(AssistantSignalAckMessage{signal.clientSignalId.left(200), isFine,
                                 isFine ? std::nullopt : std::optional("That is too long")});
}

void AssistantSession::takeCommit(const SetCommit& commit) {
  if (commit.commitId == key_.composition) return;
  key_.composition = commit.commitId;
  // The conversation goes along to the new commit, so an open question stays open and no history
  // is sent.
  if (commit.inheritMarkerFrom)
    return owner_.threads->move({key_.account, key_.recording, *commit.inheritMarkerFrom}, commit.commitId,
                                commit.keepSourceMarker);
  // From here on it is another conversation, and the open question belonged to the former one.
  leftOpen_.reset();
  // A running turn isn't interrupted: runTurn() sends the history when it ends. Before the opening
  // is done, open() sends it with the new key.
  owesThread_ = turn_ != 0;
  // The turn's own tool may have caused the switch, as an undo can. The turn then moves too, so
  // that its reply appears where the user now is.
  if (owesThread_ && mayHaveSwitched_) owner_.threads->moveTurn(turn_, commit.commitId);
  if (!owesThread_ && isOpen_) sendThread();
}

void AssistantSession::stopTurn() {
  // What waited was asked before the stop, and isn't done after it.
  for (const UserMessage& message : std::exchange(waiting_, {}))
    ifPossible([&] {
      const qint64 turn = owner_.threads->begin(key_, message.content);
      owner_.threads->end(turn, "Stopped before I began.", newId());
    });
  send(CancelAckMessage());
  // Must be set before the wait is failed. It also stops a turn that isn't waiting for a result,
  // as its next call() throws, and it stays set until nextRequest() takes it.
  hasStopped_ = true;
  leftOpen_.reset();
  result_.fail(std::make_exception_ptr(Cancelled("stopped")));
}

// ---- Turns

void AssistantSession::takeUserMessage(const UserMessage& message) {
  // Called just for its throw: a message with an unreadable context is refused before it is
  // queued, not in the middle of a turn.
  contextOf(message);
  if (message.content.size() > kLongestRequest) return say(tooLong().reason);
  if (waiting_.size() >= kMostWaiting)
    return say("Too many requests wait already, so I left the last one out.");
  waiting_.enqueue(message);
  runNext();
}

void AssistantSession::runNext() {
  // A turn_ other than 0 marks a running turn. Callers needn't check anything, since this does
  // nothing when no turn can start.
  if (isClosed_ || !isOpen_ || turn_ != 0 || waiting_.isEmpty()) return;
  // Asked before each turn, as the user may have signed out while the request waited.
  if (!owner_.isSignedIn()) return close();
  launch(runTurn(waiting_.dequeue()), "AssistantSession: a turn");
}

/// What is typed under a question may be its answer. Behind any other stop the conversation begins anew, but
/// for what can be taken back.
TurnRequest AssistantSession::nextRequest() {
  // Must run just once for a turn, since it uses up the stop and the open question and replaces
  // the remembered context and selection.
  const bool isBehindStop = std::exchange(hasStopped_, false);
  auto leftOpen = std::exchange(leftOpen_, std::nullopt);
  const auto now = contextOf(message_);
  const int edits = seen_ && now ? editsSince(*seen_, *now) : 0;
  if (now) seen_ = now;
  const bool isSelectionOld = message_.selection == std::exchange(selection_, message_.selection);
  if (leftOpen) {
    TurnRequest& request = *leftOpen;
    // Always set here, because runTurn() keeps a request in leftOpen_ only if it has an open
    // question.
    const AskedQuestion question = *std::exchange(request.open, std::nullopt);
    const QString& said = message_.content;
    auto answer = answerOrRequestIn(said, question, request.speakers);
    if (!answer && meansAll(said) && !question.takesText)
      return request;  // It must be one: it is asked again.
    if (!answer && declines(said)) answer = Answer{-1, said};
    if (answer) {
      request.answers[question.key()] = *answer;
      // An answer without a selection keeps the one the request was made with.
      if (message_.selection) request.selection = message_.selection;
      return request;
    }
  }
  TurnRequest request = {.text = message_.content,
                         .selection = message_.selection,
                         .isSelectionOld = isSelectionOld,
                         .last = last_};
  // Drops the rest of last_, but keeps the reply and the changes, so that "undo" still works after
  // a stop.
  if (isBehindStop && !leftOpen) request.last = {.reply = last_.reply, .changes = last_.changes};
  request.last.offersNothing |= isBehindStop;
  // Two edits by hand add two changes of one undo step each behind the assistant's own, so the
  // latest are at the end. Then hasChanged becomes false and isByHand true.
  request.last.changes += QList<Change>(edits, {Step{.tool = "undo"}});
  request.last.hasChanged &= edits == 0;
  request.last.isByHand |= edits > 0;
  return request;
}

Task<> AssistantSession::runTurn(UserMessage message) {
  // call() and nextRequest() read the message from here, so it must be set before the turn is
  // made.
  message_ = message;
  try {
    // Stored before anything is done. If it fails, turn_ is still 0, and the next request can
    // start.
    turn_ = owner_.threads->begin(key_, message.content);
  } catch (const DatabaseError& error) {
    AppLogger::error("AssistantSession: a request can't be stored", error);
    say(isDiskFull(error) ? "The disk that keeps our conversation is full, so I did nothing."
                          : "Something went wrong here, so I did nothing.");
    co_return runNext();
  }
  owner_.running->insert(turn_);
  mayHaveSwitched_ = false;
  const auto turn = std::make_shared<Turn>(nextRequest(), static_cast<EditorTools&>(*this));
  std::optional<QString> reply;  // None when it was stopped, left with a question, or disconnected
  bool hasFailed = false;
  try {
    reply = co_await turn->run();
  } catch (const Cancelled&) {
  } catch (const std::exception& error) {
    AppLogger::error("AssistantSession: a turn failed", error);
    hasFailed = true;
    reply = "Something went wrong here, so I stopped. Please look at what was done before you go on.";
  }
  // Must come before anything is stored: a reply would mark the turn as finished, and what was
  // done would never be told.
  if (isClosed_) co_return;  // The next opening settles it.
  // A stop wins even over a turn that has just finished: its reply is then replaced and not sent.
  const bool isTold = reply && !hasStopped_;
  const auto& question = turn->request().open;
  // Kept so that the next message can answer the question. If the user went to another composition
  // meanwhile, it is dropped, unless the turn may have caused the switch itself.
  if (!isTold && question && hasStopped_ && (!owesThread_ || mayHaveSwitched_)) leftOpen_ = turn->request();
  if (!isTold)
    reply = question ? escapedForMarkdown(question->prompt) : "Stopped. Any completed edits have been kept.";
  const QString id = newId();
  lastTurn_ = std::exchange(turn_, 0);
  owner_.running->remove(lastTurn_);
  // Emptied first, so that a turn that failed or couldn't be stored leaves nothing to refer back
  // to.
  last_ = {};
  ifPossible([&] {
    owner_.threads->end(lastTurn_, *reply, id);
    if (!hasFailed) last_ = turn->done();
  });
  if (isTold) {
    // Read after the turn has ended, so that its own calls and request count in the suggestions.
    const QList<StoredTurn> turns = ifPossible([&] { return owner_.threads->latest(key_); });
    send(SuggestionsMessage{turn->hasStagedEdits() ? reviewSuggestions(turns) : nextSuggestions(turns)});
    say(*reply, id);
  }
  // Comes after lastTurn_ and last_ are set, since sendThread() compares them with the store.
  if (owesThread_) sendThread();
  runNext();
}

Task<ToolResult> AssistantSession::call(QString tool, Json arguments, bool expectsMessageContext) {
  // Checked before anything is stored or sent, so a stop between two calls keeps the second from
  // starting.
  if (isClosed_ || hasStopped_) throw Cancelled("the turn is over");
  ClientToolCall call = {.toolCallId = newId(),
                         .toolName = tool,
                         .displayName = displayNameOf(tool),
                         .arguments = std::move(arguments),
                         .timeout = kToolLimit};
  // Reading and asking change nothing in the edit, so these calls aren't stored, and settle() has
  // nothing to tell about them.
  if (!isReadOnlyTool(tool) && tool != u"ask_user") {
    // The hash and the JSON below are made from this one text. Serializing twice could let them
    // differ.
    const QString text = QString::fromUtf8(toJsonText(call.arguments));
    const auto context = contextOf(message_);
    call.metadata =
        CommandMetadata{.operationId = newId(),
                        .runId = message_.runId.value_or(QString::number(turn_)),
                        .executionSessionId = context ? context->executionSessionId : executionSession_,
                        .expectedContext = expectsMessageContext ? context : std::nullopt,
                        .argumentsHash = assistantHashOf(text),
                        .argumentsJson = text}
            .toJson();
    // Must precede send(): if the connection is lost in between, settle() can ask about the call.
    // The other way round, an edit could happen that no record shows.
    owner_.threads->addCall(turn_, call);
    mayHaveSwitched_ |=
        tool.endsWith(u"_composition") || tool.endsWith(u"_pending") || tool == u"undo" || tool == u"redo";
  }
  // The id and a fresh result_ must be in place before the call is sent, so that takeResult() can
  // match the answer. There is one of each, so two calls must not overlap.
  awaited_ = call.toolCallId;
  result_ = {};
  send(call);
  co_return co_await result_;
}
