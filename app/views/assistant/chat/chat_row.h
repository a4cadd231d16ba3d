/*
 * Describes one entry of the chat as a value that QML can read. ChatContent fills the fields that
 * suit the kind and leaves the others at their defaults. Text, title, edits and article aren't
 * stored but worked out from those fields at each read, so they can't disagree with the message.
 */
#pragma once

#include "app/state/assistant/records/ask_user.h"
#include "app/state/assistant/records/editor_chat_message.h"
#include "app/views/assistant/chat/completed_edits.h"
#include "app/views/assistant/chat/reply_reveal.h"
#include "app/views/assistant/chat/reply_text.h"
#include "core/values/shown_text.h"

namespace ChatRowKinds {
// The order of the values matters: ChatRow::key() writes them as numbers, and the tests pick a
// letter by them.
Q_NAMESPACE
QML_NAMED_ELEMENT(ChatRowKind)
enum class Value { Welcome, User, Reply, Thinking, Ask };
Q_ENUM_NS(Value)
}  // namespace ChatRowKinds
using ChatRowKind = ChatRowKinds::Value;

/// One thing that stands in the chat.
struct ChatRow {
  Q_GADGET
  QML_VALUE_TYPE(chatRow)
  Q_PROPERTY(ChatRowKinds::Value kind MEMBER kind)

  // A message.
  Q_PROPERTY(QString text READ text)
  Q_PROPERTY(QString voteId READ voteId)
  /// "positive", "negative" or none.
  Q_PROPERTY(QString vote MEMBER vote)
  Q_PROPERTY(bool isLatest MEMBER isLatest)
  Q_PROPERTY(bool hasTools READ hasTools)
  Q_PROPERTY(QList<CompletedEdit> edits READ edits)
  /// What the reply lists and the user hasn't asked for yet.
  Q_PROPERTY(QStringList suggestions MEMBER suggestions)
  Q_PROPERTY(QString articleTitle READ articleTitle)
  Q_PROPERTY(QString articleSummary READ articleSummary)
  Q_PROPERTY(QString articleUrl READ articleUrl)
  /// Null when everything shows at once.
  Q_PROPERTY(ReplyReveal* reveal MEMBER reveal)

  // A question or suggestions.
  Q_PROPERTY(QString requestId MEMBER requestId)
  Q_PROPERTY(AskUserQuestion question MEMBER question)
  Q_PROPERTY(QString title READ title)
  Q_PROPERTY(QStringList ticked MEMBER ticked)
  Q_PROPERTY(bool asChips MEMBER asChips)
  /// Suggestions before anything was said: they fade when something is.
  Q_PROPERTY(bool opening MEMBER isOpening)

 public:
  ChatRowKind kind = ChatRowKind::Welcome;
  EditorChatMessage message = {};
  QString vote = {};
  bool isLatest = false;
  QStringList suggestions = {};
  // Owned by ChatContent, which lets an old one go with deleteLater(), as a row may still point to
  // it.
  ReplyReveal* reveal = nullptr;

  // Empty when the row has no question, as in an opening chat without a request.
  QString requestId = {};
  AskUserQuestion question = {};
  QStringList ticked = {};
  bool asChips = false;
  bool isOpening = false;

  Q_INVOKABLE bool isTicked(const QString& optionId) const { return ticked.contains(optionId); }

  // Tells whether two rows are the same entry. The Ask row for request "followup" has "4followup",
  // so another request makes another row; the Thinking row is just "3".
  QString key() const {
    return kind == ChatRowKind::User || kind == ChatRowKind::Reply ? message.id
                                                                   : QString::number(int(kind)) + requestId;
  }
  // `reveal` is compared by address, so progress in typing doesn't make a row differ.
  bool operator==(const ChatRow&) const = default;

 private:
  QString text() const {
    return kind == ChatRowKind::Reply ? ReplyText::split(message.content).body : shownText(message.content);
  }
  QString title() const {
    // Without a request `question` is a mere default, so its surface says nothing and isn't relied
    // on.
    const bool isQuestion = !requestId.isEmpty() && question.surface == AskUserSurface::Inline;
    return isQuestion ? QStringLiteral("Questions") : QStringLiteral("Suggested actions");
  }
  QString voteId() const { return message.voteId(); }
  bool hasTools() const { return !message.toolExecutions.isEmpty(); }
  QList<CompletedEdit> edits() const { return completedEdits(message.toolExecutions); }
  // An empty article when there is none, so the getters below need no check.
  SupportArticle article() const { return message.supportArticle.value_or(SupportArticle()); }
  QString articleTitle() const { return article().title; }
  QString articleSummary() const { return article().summary; }
  QString articleUrl() const { return article().url; }
};
