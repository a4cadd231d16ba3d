import QtQuick
import Orvo.AppAssistant
import Orvo.AssistantViews
import Orvo.Kit

/// Under a tool's panel: asks how it works, and thanks for 5 s.
FeedbackThumbsRow {
    id: root

    required property EditorAssistantCubit assistant
    /// The tool: "mixer"
    required property string feedbackKey
    required property string question

    label: root.question
    acknowledged: Array.from(root.assistant.ratedPanels).includes(root.feedbackKey)
    onFeedback: vote => AssistantDialogs.ratePanel(root.assistant, root.feedbackKey, root.question, vote)
}
