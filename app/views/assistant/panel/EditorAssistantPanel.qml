pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppAssistant
import Orvo.AssistantViews
import Orvo.Kit

/// The assistant's tab: the conversation, what waits to be sent, and the composer.
Item {
    id: root

    required property EditorAssistantCubit assistant
    /// The editor shows the recording, and has come to rest. Only then does the assistant connect.
    property bool ready: true

    QtObject {
        id: values

        readonly property int status: root.assistant.status
        readonly property bool failed: values.status === AssistantConnectionStatus.Error
        readonly property bool away: !values.failed && !root.assistant.connected && !root.assistant.hungUp && values.status !== AssistantConnectionStatus.Initial
        readonly property bool loading: !values.failed && !values.away && !root.assistant.hydrated

        function start() {
            if (root.ready)
                root.assistant.connection.open();
        }
    }

    // Who answers a question in words of their own writes them in the composer.
    Keys.onPressed: event => event.accepted = composer.write(event)
    onReadyChanged: () => values.start()
    Component.onCompleted: {
        AssistantDialogs.answerFeedbackQuestions(root.assistant, root);
        values.start();
    }

    ChatContent {
        id: rows

        assistant: root.assistant
    }
    Item {
        width: parent.width
        height: queued.y

        Lazy {
            anchors.fill: parent
            active: root.ready && values.failed

            AssistantErrorView {
                message: root.assistant.errorMessage
                onRetried: () => values.start()
            }
        }
        ProgressSpinner {
            anchors.centerIn: parent
            visible: root.ready && values.loading
        }
        OrvoText {
            objectName: "away"
            anchors.centerIn: parent
            width: parent.width - 32
            visible: root.ready && values.away && values.status !== AssistantConnectionStatus.Connecting
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            color: Theme.textSecondary
            text: "The assistant can't be reached at the moment. Your conversation comes back with it."
        }
        Lazy {
            id: chat

            anchors.fill: parent
            active: root.ready && !values.failed && !values.away && !values.loading

            AssistantChatContent {
                id: conversation

                property real arrival

                content: rows
                opacity: conversation.arrival
                transform: Translate {
                    y: 8 * (1 - conversation.arrival)
                }
                onSuggestionTapped: text => root.assistant.conversation.submitComposerText(text)
                onWritten: letter => composer.write({ text: letter, modifiers: Qt.NoModifier })

                NumberAnimation on arrival {
                    to: 1
                    duration: Motion.reduced ? 0 : 420
                    easing.type: Easing.OutCubic
                }
            }
        }
    }
    AssistantQueuedMessages {
        id: queued

        y: composer.y - 8 - height
        width: parent.width
        height: visible ? implicitHeight : 0
        assistant: root.assistant
    }
    AssistantChatInput {
        id: composer

        y: parent.height - height
        width: parent.width
        processing: root.assistant.busy
        onSubmitted: if (root.assistant.conversation.submitComposerText(composer.text))
            composer.text = ""
        onStopped: () => root.assistant.conversation.cancelProcessing()
        onActionsRequested: () => actions.toggle()

        PickerPopover {
            id: actions

            anchor: composer
            alignment: PickerPopover.TopLeft
            offset: Qt.point(0, -8)
            minimumWidth: composer.width
            maximumWidth: composer.width
            heightFraction: 1

            PopoverBackground {
                padding: 0
                content: AssistantActionsPopup {
                    width: composer.width
                    assistant: root.assistant
                    content: rows
                    onPicked: () => actions.dismiss()
                }
            }
        }
    }
}
