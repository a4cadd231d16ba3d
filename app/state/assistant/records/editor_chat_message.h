#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>

#include "app/state/assistant/records/tool_execution.h"
#include "core/values/new_id.h"
#include "core/wire/assistant_messages.h"

/// One bubble of the chat.
struct EditorChatMessage {
  Q_GADGET
  QML_VALUE_TYPE(editorChatMessage)
  Q_PROPERTY(QString content MEMBER content)
  Q_PROPERTY(bool isUser READ isUser)
  /// What a vote on it is about.
  Q_PROPERTY(QString voteId READ voteId)

 public:
  QString id;  ///< Never that of another bubble: votes are kept under it.
  QString role;
  QString content;
  QDateTime timestamp;
  QList<ToolExecution> toolExecutions;
  std::optional<QString> serverId;
  bool isComplete = true;  ///< False while a reply still grows.
  std::optional<SupportArticle> supportArticle;

  static EditorChatMessage user(const QString& content) { return make(QStringLiteral("user"), content); }
  static EditorChatMessage assistant(const QString& content) {
    return make(QStringLiteral("assistant"), content);
  }

  bool isUser() const { return role == u"user"; }
  bool isAssistant() const { return role == u"assistant"; }
  QString voteId() const { return serverId.value_or(id); }
  bool operator==(const EditorChatMessage&) const = default;

 private:
  static EditorChatMessage make(const QString& role, const QString& content) {
    return {.id = newId(), .role = role, .content = content, .timestamp = QDateTime::currentDateTime()};
  }
};
