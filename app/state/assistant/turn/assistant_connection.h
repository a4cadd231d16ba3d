#pragma once

#include "app/state/assistant/turn/assistant_tools.h"

/// The session with the assistant's service: opened, left, followed to other compositions, begun anew.
class AssistantConnection : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("of an assistant")

 public:
  struct Controllers {
    OpenQuestions& questions;
    AssistantConversation& conversation;
    AssistantFeedback& feedback;
    AssistantTools& tools;
  };
  AssistantConnection(AssistantCore& core, Controllers controllers);

  /// Does nothing while it is connected or connecting, or the back end is in maintenance.
  Task<> connect();
  Q_INVOKABLE void open() { launch(connect(), "Connecting the assistant"); }
  void disconnect();
  /// A turn runs, or something is asked or suggested.
  bool hasLiveTurn() const { return core_.state().isProcessing || core_.state().inlineAsk; }
  void disconnectIfIdle();
  /// Stops the turn first, and waits for that 5 s at most.
  Task<> stopAndDisconnect();
  /// The stored conversation goes, and an empty one begins, also when the service can't be asked.
  Task<> startNewConversation();

  void close();

 private:
  /// Goes on with the conversation of the composition that is edited now.
  void followComposition();
  std::shared_ptr<EditorWebSocketService> makeSocket();
  std::shared_ptr<AssistantCommandCoordinator> makeCoordinator() const;
  void handleUp();
  void handleDown(EditorWebSocketService::Down how);
  void showFailure(const QString& message);
  void receive(const EditorMessage& message);
  Task<> deleteThread();

  AssistantCore& core_;
  const Controllers controllers_;
  std::optional<quint64> commitId_;
  Subscription maintenance_;
};
