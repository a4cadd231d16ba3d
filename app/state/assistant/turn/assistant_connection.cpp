/*
 * Keeps the line to the assistant's service: opens it, hands what arrives to the controllers, and
 * takes it down. connect() makes a socket if there is none and waits for it, but success reaches
 * the state through the socket's events. disconnect() keeps the socket for a later connect(),
 * while close() and startNewConversation() dispose of it. The socket sits in the core and can be
 * swapped during a wait, so coroutines that go on afterwards first check whether they still may.
 */
#include "app/state/assistant/turn/assistant_connection.h"

#include "app/services/config/app_config.h"
#include "app/state/editing/project/project_saver.h"
#include "app/state/editing/session/assistant_access.h"
#include "core/http/http_client.h"
#include "core/http/web_socket_address.h"
#include "core/waiting/wait.h"

using namespace std::chrono_literals;

namespace {

constexpr auto kConnectLimit = 10s;
constexpr auto kStopLimit = 5s;

}  // namespace

AssistantConnection::AssistantConnection(AssistantCore& core, Controllers controllers)
    : core_(core), controllers_(controllers) {
  // Only the start of maintenance is acted on; its end doesn't reconnect here, so that takes a new
  // connect().
  maintenance_ = core_.services.maintenance.onChange([this](bool isActive) {
    if (isActive) disconnect();
  });
  QObject::connect(&core, &AssistantCore::historyChanged, this, &AssistantConnection::followComposition);
}

// Opening

Task<> AssistantConnection::connect() {
  // Held until the coroutine ends, so that what it uses outlives the wait even if the owner lets
  // go.
  const auto self = core_.alive();
  const AssistantConnectionStatus status = core_.state().status;
  if (core_.isClosed() || core_.services.maintenance.isActive()) co_return;
  if (status == AssistantConnectionStatus::Connecting || status == AssistantConnectionStatus::Connected)
    co_return;
  // The socket can be up although the state says otherwise, as showFailure() sets Error without
  // touching it. Then only the state needs to catch up.
  if (core_.socket && core_.socket->isConnected()) {
    core_.update([](EditorAssistantState& state) {
      state.status = AssistantConnectionStatus::Connected;
      state.isConnected = true;
    });
    co_return;
  }
  core_.update([](EditorAssistantState& state) { state.status = AssistantConnectionStatus::Connecting; });
  if (!core_.socket) core_.socket = makeSocket();
  // A copy of its own keeps the socket alive during the wait, and lets the check after it notice a
  // replacement.
  const auto socket = core_.socket;
  QString failure;
  try {
    co_await waitAtMost(socket->connect(), kConnectLimit, core_.services.clock);
  } catch (const TimedOut&) {
    failure = QStringLiteral("WebSocket connection timed out");
  } catch (const std::exception& error) {
    failure = QString::fromUtf8(error.what());
  }
  // A socket that was replaced or removed during the wait stays silent, or its failure would
  // overwrite the state of its successor.
  if (failure.isEmpty() || socket != core_.socket) co_return;  // Its events have told.
  AppLogger::error(QStringLiteral("EditorAssistant: Connection failed"), failure);
  showFailure(QStringLiteral("Failed to connect: ") + failure);
}

std::shared_ptr<AssistantCommandCoordinator> AssistantConnection::makeCoordinator() const {
  AssistantCore& core = core_;
  return std::make_shared<AssistantCommandCoordinator>(AssistantCommandCoordinator::Editor{
      // What runs outlives the panel, and needs all of this until it has ended.
      .sendCommand =
          [&core, alive = core.alive()](Json command) {
            // The editing state is looked up at each call rather than captured, so a command meets
            // the one that is current then.
            return core.editing()->assistant().assistantCommand(std::move(command));
          },
      .saveDrafts = [&core] { return core.editing()->saver().saveDraftsForExport(); },
      .isMutating = &AssistantTools::isMutating,
      .jobProgress =
          [&core](const QString& tool) { return core.editing()->assistant().assistantJobProgress(tool); }});
}

// The commit and whether there is a transcript are read once, here. Later commits reach a living
// socket through followComposition().
std::shared_ptr<EditorWebSocketService> AssistantConnection::makeSocket() {
  return EditorWebSocketService::create(
      {.address = webSocketAddress(AppConfig::assistantUrl(), QStringLiteral("/ws/editor")).toString(),
       .recordingId = core_.editing()->recordingId(),
       .commitId = commitId_,
       .hasTranscript = !core_.editing()->state().transcript.isEmpty(),
       .clientTools = AssistantTools::clientTools(),
       .accessToken = core_.services.accessToken,
       .coordinator = makeCoordinator(),
       .events = {.connected = [this] { handleUp(); },
                  .disconnected = [this](EditorWebSocketService::Down how) { handleDown(how); },
                  .signedOut =
                      [this](std::exception_ptr) {
                        showFailure(
                            QStringLiteral("Your session has expired. Sign in again to use the assistant."));
                      },
                  .received = [this](const EditorMessage& message) { receive(message); },
                  .stopAcknowledged =
                      [this] { launch(controllers_.conversation.stopAcknowledged(), "Ending a turn"); },
                  .toolCalled =
                      [&tools = controllers_.tools](ClientToolCall call, auto command) {
                        return tools.handle(std::move(call), std::move(command));
                      },
                  .askToolToEnd = [&tools = controllers_.tools](
                                      const ClientToolCall& call) { tools.requestCancellation(call); },
                  .toolStatus = [&tools = controllers_.tools](
                                    const QString& toolCallId) { return tools.status(toolCallId); }},
       .openWire = core_.services.openWire,
       .clock = core_.services.clock});
}

void AssistantConnection::handleUp() {
  // Told before the update, so that whoever reacts to the new state finds the conversation
  // prepared.
  controllers_.conversation.connected();
  core_.update([](EditorAssistantState& state) {
    state.isConnected = true;
    state.hasHungUp = false;
    state.status = AssistantConnectionStatus::Connected;
  });
}

void AssistantConnection::handleDown(EditorWebSocketService::Down how) {
  controllers_.conversation.disconnected();
  core_.update([](EditorAssistantState& state) {
    // No more text will come for a half-told reply. Left open, it would keep hasOpenReply() true.
    state.sealMessages();
    state.isConnected = false;
    state.hasHungUp = false;
    state.status = AssistantConnectionStatus::Disconnected;
    // The question and its ticks go with the connection; the catalog stays.
    state.inlineAsk.reset();
    state.pendingSelections.clear();
  });
  // Has to follow the update above, as it replaces Disconnected with Error.
  if (how == EditorWebSocketService::Down::GivenUp)
    showFailure(QStringLiteral("The assistant can't be reached."));
}

// Leaves the socket as it is. connect() doesn't turn back on Error, so another try is possible.
void AssistantConnection::showFailure(const QString& message) {
  core_.update([&](EditorAssistantState& state) {
    state.status = AssistantConnectionStatus::Error;
    state.errorMessage = message;
    state.isConnected = false;
  });
}

void AssistantConnection::receive(const EditorMessage& message) {
  std::visit(
      [this]<class Message>(const Message& one) {
        // Chosen at compile time for each type of message: the conversation if it has a receive()
        // that takes it, else the feedback, else the message is dropped without a word. A new
        // overload in the conversation therefore takes its type away from the feedback.
        if constexpr (requires { controllers_.conversation.receive(one); })
          controllers_.conversation.receive(one);
        else if constexpr (requires { controllers_.feedback.receive(one); })
          controllers_.feedback.receive(one);
      },
      message);
}

// Leaving

void AssistantConnection::disconnect() {
  // Comes before the update: should the socket report at once that it is down, handleDown() clears
  // hasHungUp, and the update then sets it.
  if (core_.socket) core_.socket->disconnect();
  core_.update([](EditorAssistantState& state) {
    state.isConnected = false;
    state.hasHungUp = true;
    state.status = AssistantConnectionStatus::Disconnected;
  });
}

void AssistantConnection::disconnectIfIdle() {
  if (!hasLiveTurn()) disconnect();
}

// Asks a live turn to stop and hangs up once it has ended, or after kStopLimit at the latest.
Task<> AssistantConnection::stopAndDisconnect() {
  const auto self = core_.alive();
  if (core_.isClosed()) co_return;
  if (!hasLiveTurn() || core_.turn.isIdle()) co_return disconnect();  // Suggestions need no stop.
  const SharedResult<bool> ended;
  // Connected before the cancelling below, which may end the turn at once; the change would
  // otherwise be missed, and the wait would last until the limit.
  const auto watch = QObject::connect(&core_, &CubitBase::stateChanged, this, [this, ended] {
    if (!hasLiveTurn()) ended.set(true);
  });
  controllers_.conversation.cancelProcessing();
  controllers_.conversation.forgetStopNotice();
  const auto limit = core_.services.clock.startTimer(kStopLimit, [ended] { ended.set(false); });
  // True if the turn ended, false if the time ran out first.
  const bool isSettled = co_await ended;
  QObject::disconnect(watch);
  // Whoever closed the core during the wait has the taking down in hand.
  if (core_.isClosed()) co_return;
  if (!isSettled) controllers_.conversation.settleStoppedTurn();  // It tells what still runs.
  disconnect();
}

void AssistantConnection::close() {
  // Goes first, so that maintenance starting from now on no longer calls disconnect().
  maintenance_.reset();
  controllers_.conversation.forgetStopNotice();
  controllers_.feedback.close();
  controllers_.questions.giveUpAll(QStringLiteral("Disconnected"));
  // Taken out of the core before it is disposed of, so that anything this sets off finds no socket
  // there.
  if (const auto socket = std::exchange(core_.socket, nullptr)) socket->dispose();
}

// Conversations

Task<> AssistantConnection::deleteThread() {
  const QByteArray recording = QUrl::toPercentEncoding(core_.editing()->recordingId());
  // Before any commit is known, the thread goes by the name "base".
  const QString thread = commitId_ ? QString::number(*commitId_) : QStringLiteral("base");
  try {
    const HttpClient service(AppConfig::assistantUrl(), core_.services.accessToken);
    // Both values go into a single arg() call. An encoded id may hold "%2F", and a second call
    // would take its "%2" for a place marker.
    const HttpResponse answer = co_await service.send(
        {.method = "DELETE",
         .address = QStringLiteral("/sessions/%1/thread/%2").arg(QString::fromLatin1(recording), thread)});
    if (answer.status != 200)
      AppLogger::warning(QStringLiteral("EditorAssistant: Thread delete returned %1").arg(answer.status));
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("EditorAssistant: Failed to delete thread"), error);
  }
}

Task<> AssistantConnection::startNewConversation() {
  const auto self = core_.alive();
  co_await deleteThread();
  if (core_.isClosed()) co_return;
  controllers_.conversation.reset();
  controllers_.questions.giveUpAll(QStringLiteral("Disconnected"));
  // Removed before connect(), which would otherwise use the old socket again instead of making one
  // for the current commit.
  if (const auto socket = std::exchange(core_.socket, nullptr)) socket->dispose();
  // A fresh state except for the panels not yet viewed, which concern the recording and not the
  // conversation. It also sets the status back to Initial; with Connected left in place, connect()
  // would return at once.
  core_.update(
      [](EditorAssistantState& state) { state = {.unviewedPanelChanges = state.unviewedPanelChanges}; });
  co_await connect();
}

void AssistantConnection::followComposition() {
  if (!core_.editing()) return;
  const HistoryState& history = core_.editing()->state().history;
  // Without a current commit the last known one stays, and a repeated one isn't sent again.
  if (!history.currentCommitId || history.currentCommitId == commitId_) return;
  // Stored even when there is no socket, because makeSocket() and deleteThread() read it later.
  commitId_ = history.currentCommitId;
  if (core_.socket)
    core_.socket->sendSetCommit({*commitId_, history.inheritMarkerFrom, history.keepSourceMarker});
}
