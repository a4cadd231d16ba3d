#pragma once

#include <QSet>

#include "app/state/assistant/editor_assistant_cubit.h"
#include "app/views/assistant/chat/chat_row.h"
#include "app/views/assistant/chat/thinking_labels.h"
#include "app/views/assistant/composer/action_catalog.h"
#include "ui_kit/data/keyed_list_model.h"

/// What stands in the chat, and when: messages, what the assistant does, and what it asks or suggests. It
/// lives as long as the panel, so a reply that was typed out once isn't again.
class ChatContent : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(
      EditorAssistantCubit* assistant READ assistant WRITE setAssistant NOTIFY assistantChanged REQUIRED)
  /// Each row a `chatRow`.
  Q_PROPERTY(QAbstractItemModel* rows READ rows CONSTANT)
  Q_PROPERTY(ThinkingLabels* thinking READ thinking NOTIFY assistantChanged)
  /// What can be asked for, and the request that it answers.
  Q_PROPERTY(QList<ActionCatalogSection> catalog READ catalog NOTIFY changed)
  Q_PROPERTY(QString catalogId READ catalogId NOTIFY changed)
  /// Nothing was said yet: the content stands in the middle.
  Q_PROPERTY(bool opening READ isOpening NOTIFY changed)

 public:
  EditorAssistantCubit* assistant() const { return assistant_; }
  void setAssistant(EditorAssistantCubit* assistant);
  QAbstractItemModel* rows() { return &rows_; }
  ThinkingLabels* thinking() const { return thinking_.get(); }
  QList<ActionCatalogSection> catalog() const {
    return assistant_ ? actionCatalogSections(state().catalogAsk) : QList<ActionCatalogSection>();
  }
  QString catalogId() const { return assistant_ && state().catalogAsk ? state().catalogAsk->id : QString(); }
  bool isOpening() const;

 Q_SIGNALS:
  void assistantChanged();
  void changed();
  /// The end has moved by itself.
  void grown();
  /// The user has said something.
  void spoken();

 private:
  const EditorAssistantState& state() const { return assistant_->state(); }
  void update();
  void followTurn();
  bool noteRequests();
  void revealReply();
  void waitForFollowUp();
  bool isSettled() const { return !state().isProcessing && state().thinkingStep == ThinkingStep::Idle; }
  std::optional<AskUserRequest> unaskedSuggestions() const;
  ThinkingStep shownStep(const std::optional<AskUserRequest>& ask) const;
  bool showsAsk(const std::optional<AskUserRequest>& ask) const;
  ChatRow messageRow(qsizetype index) const;
  ChatRow askRow(const std::optional<AskUserRequest>& ask) const;

  EditorAssistantCubit* assistant_ = nullptr;
  KeyedListModel<ChatRow> rows_;
  std::unique_ptr<ThinkingLabels> thinking_;
  ThinkingStep seenStep_ = ThinkingStep::Idle;
  qsizetype seenExecutions_ = 0;
  QSet<QString> requested_;  ///< What the user has asked for so far, for comparison.
  qsizetype noted_ = 0;      ///< So many messages.
  QString firstId_;

  std::unique_ptr<ReplyReveal> reveal_;
  QString revealedId_;  ///< Of the reply that `reveal_` is for.
  /// A follow-up question waits until the reply has stood still for a moment.
  std::optional<QString> followUpOf_;
  Clock::Timer followUp_;
  bool showsFollowUp_ = false;
};
