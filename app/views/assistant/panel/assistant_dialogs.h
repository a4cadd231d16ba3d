#pragma once

#include <QtQml/qqmlregistration.h>

#include <QQuickItem>

#include "app/state/assistant/editor_assistant_cubit.h"
#include "app/views/assistant/chat/completed_edits.h"

/// What the assistant's views open over the window.
class AssistantDialogs : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  Q_INVOKABLE static void showEdits(const QList<CompletedEdit>& edits);

  // Each asks what lies behind the vote, sends it and says thanks.
  Q_INVOKABLE static void rateReply(EditorAssistantCubit* assistant, const QString& messageId,
                                    const QString& vote);
  Q_INVOKABLE static void ratePanel(EditorAssistantCubit* assistant, const QString& panel,
                                    const QString& question, const QString& vote);
  /// The menu in the header of the panel.
  Q_INVOKABLE static void openMenu(EditorAssistantCubit* assistant, QQuickItem* button);
  /// The service may ask for feedback from now on, as long as `panel` lives.
  Q_INVOKABLE static void answerFeedbackQuestions(EditorAssistantCubit* assistant, QObject* panel);

 private:
  struct Question {
    QString text;
    QString about;  ///< See FeedbackChipSets.
    QString vote = {};
    QString placeholder = {};
  };
  static Task<std::optional<AskForFeedbackResult>> ask(Question question);
  static Task<> rate(std::shared_ptr<EditorAssistantCubit> assistant, Question question, UserSignal signal);
  static Task<> clearConversation(std::shared_ptr<EditorAssistantCubit> assistant);
};
