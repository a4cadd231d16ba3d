pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppAssistant
import Orvo.Kit

/// What will be sent once the turn has ended.
Column {
    id: root

    required property EditorAssistantCubit assistant

    visible: cards.count > 0
    topPadding: 8
    spacing: 4

    Repeater {
        id: cards

        model: root.assistant.queuedMessages

        Rectangle {
            id: card

            required property int index
            required property string modelData

            x: 12
            width: root.width - 24
            height: column.height + 12
            radius: 8
            opacity: 0.6
            color: Theme.bg2
            border.color: Theme.borderDefault

            Column {
                id: column

                x: 12
                y: 6
                width: parent.width - 52

                OrvoText {
                    look: TextStyles.bodyRegularXS
                    color: Theme.textSecondary
                    text: "Queued"
                }
                OrvoText {
                    width: parent.width
                    wrapMode: Text.Wrap
                    text: card.modelData
                }
            }
            OrvoIconButton {
                objectName: "unqueue" + card.index
                anchors.verticalCenter: parent.verticalCenter
                x: parent.width - width - 8
                size: OrvoIconButtonSize.Inline
                icon: "close"
                tooltip: "Remove from queue"
                onClicked: root.assistant.conversation.removeQueuedMessage(card.index)
            }
        }
    }
}
