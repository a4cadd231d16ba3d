/*
 * Opens dialogs and a menu for the assistant and acts on what the user answers. The functions
 * called from QML don't wait: they launch coroutines that go on once a dialog has closed. Those
 * that need the assistant hold it by a shared pointer, since the panel may be gone by then.
 * Ratings by thumb and from the menu run through rate(), which asks and then submits; a question
 * of the service goes to ask() alone, and its answer back to the service.
 */
#include "app/views/assistant/panel/assistant_dialogs.h"

#include "ui_kit/views/dialogs/ui_helpers.h"
#include "ui_kit/views/overlay/create_view.h"
#include "ui_kit/views/toasts/orvo_toast.h"

namespace {

constexpr double kFeedbackWidth = 360, kEditsWidth = 670;

QUrl view(const char* type) { return viewFile(QStringLiteral("AssistantViews"), QString::fromLatin1(type)); }

// QML hands over a bare pointer, which keeps nothing alive. The assistant must already be owned by
// a shared pointer, or shared_from_this() throws.
std::shared_ptr<EditorAssistantCubit> alive(EditorAssistantCubit* assistant) {
  return std::static_pointer_cast<EditorAssistantCubit>(assistant->shared_from_this());
}

// Takes the list by value, as the caller's reference may end while the popup is still open.
Task<> show(QList<CompletedEdit> edits) {
  co_await UIHelpers::showAdaptiveModal(view("CompletedEditsPopup"), {{"edits", QVariant::fromValue(edits)}},
                                        kEditsWidth);
}

}  // namespace

void AssistantDialogs::showEdits(const QList<CompletedEdit>& edits) {
  launch(show(edits), "Showing a reply's edits");
}

Task<std::optional<AskForFeedbackResult>> AssistantDialogs::ask(Question question) {
  const QVariant answer = co_await UIHelpers::showAdaptiveModal(view("AskForFeedbackDialog"),
                                                                {{"question", question.text},
                                                                 {"context", question.about},
                                                                 {"vote", question.vote},
                                                                 {"placeholder", question.placeholder}},
                                                                kFeedbackWidth);
  const QVariantMap given = answer.toMap();
  // Whatever isn't a map becomes an empty one here, and that means no feedback. A map with an
  // empty comment is still an answer; keys that it lacks are read as empty.
  if (given.isEmpty()) co_return std::nullopt;
  co_return AskForFeedbackResult{given["vote"].toString(), given["comment"].toString(),
                                 given["tags"].toStringList()};
}

// The vote in `question` only goes to the dialog. What is submitted is the vote in the dialog's
// answer, so the two can differ.
Task<> AssistantDialogs::rate(std::shared_ptr<EditorAssistantCubit> assistant, Question question,
                              UserSignal signal) {
  const auto feedback = co_await ask(question);
  if (!feedback) co_return;
  signal.feedback = *feedback;
  // Thanks are given only if the signal was accepted; otherwise nothing is shown.
  if (assistant->feedback().submitUserSignal(signal))
    OrvoToast::show(QStringLiteral("Thank you for the feedback!"), {.type = OrvoToastType::Success});
}

void AssistantDialogs::rateReply(EditorAssistantCubit* assistant, const QString& messageId,
                                 const QString& vote) {
  launch(rate(alive(assistant), {QStringLiteral("How was your experience?"), "assistant", vote},
              {.source = "chat_thumbs", .targetMessageId = messageId}),
         "Rating a reply");
}

// `panel` is used twice: it chooses the labels in the dialog and names the panel in the signal.
// With a name that FeedbackChipSets doesn't know, there are no labels to tick.
void AssistantDialogs::ratePanel(EditorAssistantCubit* assistant, const QString& panel,
                                 const QString& question, const QString& vote) {
  launch(rate(alive(assistant), {question, panel, vote}, {.source = "panel_thumbs", .panel = panel}),
         "Rating a tool");
}

Task<> AssistantDialogs::clearConversation(std::shared_ptr<EditorAssistantCubit> assistant) {
  const bool isSure = co_await UIHelpers::showConfirmBottomSheet(
      {.title = "Clear Conversation",
       .description = "This will clear the current conversation history. Your edits will not be affected.",
       .actionText = "Clear Conversation",
       .isDestructive = true});
  if (isSure) co_await assistant->connection().startNewConversation();
}

void AssistantDialogs::openMenu(EditorAssistantCubit* assistant, QQuickItem* button) {
  // Both entries capture this pointer, so the assistant lives as long as they do and not just
  // until this function returns.
  const auto self = alive(assistant);
  UIHelpers::showActionMenu(
      {{{.icon = "give_feedback",
         .label = "Give feedback",
         .onTap =
             [self] {
               // Unlike the thumbs, the entry brings no vote, so the dialog gets an empty one.
               launch(rate(self, {QStringLiteral("How is the Assistant working?"), "assistant"},
                           {.source = "panel_menu", .panel = "assistant"}),
                      "Rating the assistant");
             }},
        {.icon = "trash",
         .label = "Clear conversation",
         .isDestructive = true,
         .onTap = [self] { launch(clearConversation(self), "Clearing the conversation"); }}}},
      button);
}

void AssistantDialogs::answerFeedbackQuestions(EditorAssistantCubit* assistant, QObject* panel) {
  // Captures nothing, so it can't outlive anything it uses. The answer is returned to whoever
  // asked instead of being submitted here.
  assistant->feedback().askForFeedbackHandler = [](const QString& question, const QString& placeholder) {
    return ask({question, "assistant", {}, placeholder});
  };
  // With `assistant` as the context, Qt drops the connection when the assistant goes first, so the
  // bare pointer isn't used after that.
  QObject::connect(panel, &QObject::destroyed, assistant,
                   [assistant] { assistant->feedback().askForFeedbackHandler = nullptr; });
}
