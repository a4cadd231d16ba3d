pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppAssistant
import Orvo.AssistantViews
import Orvo.Kit

/// One row of the chat.
Item {
    id: root

    required property chatRow row
    required property EditorAssistantCubit assistant
    required property ThinkingLabels thinking

    signal suggestionTapped(string text)
    signal written(string letter)

    implicitHeight: content.implicitHeight
    enabled: !leave.running
    ListView.onRemove: if (root.row.opening && !Motion.reduced)
        leave.start()

    SequentialAnimation {
        id: leave

        PropertyAction {
            target: root
            property: "ListView.delayRemove"
            value: true
        }
        NumberAnimation {
            target: root
            property: "opacity"
            to: 0
            duration: 250
            easing.type: Easing.OutQuad
        }
        PropertyAction {
            target: root
            property: "ListView.delayRemove"
            value: false
        }
    }
    Lazy {
        id: content

        width: root.width
        view: [welcome, user, reply, activity, ask][root.row.kind]
    }
    Component {
        id: welcome

        AssistantWelcomeMessage {}
    }
    Component {
        id: user

        UserBubble {
            message: root.row.text
        }
    }
    Component {
        id: reply

        ReplyBubble {
            assistant: root.assistant
            row: root.row
            onSuggestionTapped: text => root.suggestionTapped(text)
        }
    }
    Component {
        id: activity

        AssistantThinkingIndicator {
            labels: root.thinking
        }
    }
    Component {
        id: ask

        Column {
            spacing: 12

            SuggestedActionsDivider {
                width: parent.width
                label: root.row.title
            }
            Lazy {
                width: parent.width
                active: root.row.requestId !== ""
                visible: active

                AssistantQuestionBlock {
                    assistant: root.assistant
                    row: root.row
                    autofocus: !root.row.asChips
                    onWritten: letter => root.written(letter)
                    onToggled: id => root.assistant.questions.toggleAskUserSelection(id, root.row.question.id)
                    onChosen: id => root.assistant.questions.submitAskUserAnswer(root.row.requestId, root.row.question.id, [id])
                    onConfirmed: root.assistant.questions.submitAskUserAnswer(root.row.requestId, root.row.question.id, root.row.ticked)
                    onFreeTextSubmitted: text => root.assistant.questions.submitAskUserAnswer(root.row.requestId, root.row.question.id, root.row.ticked, text)
                }
            }
        }
    }
}
