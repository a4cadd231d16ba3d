import QtQuick
import Orvo.Kit

/// Asks for a vote with thumbs up or down, once, and then says thanks.
Item {
    id: root

    property string label
    /// "positive" or "negative" once the person has voted.
    property string selected
    property bool acknowledged: false

    signal feedback(vote: string)

    implicitWidth: root.acknowledged ? thanks.implicitWidth : thumbs.labelRoom + 52
    implicitHeight: 24

    component Face: Item {
        property bool shown

        height: parent.height
        opacity: shown ? 1 : 0
        visible: opacity > 0

        Behavior on opacity {
            NumberAnimation {
                duration: Motion.reduced ? 0 : 240
                easing.type: Easing.OutQuad
            }
        }
    }

    Face {
        objectName: "feedback_thumbs_row.thumbs"
        width: parent.width
        shown: !root.acknowledged

        OrvoText {
            id: label

            anchors.verticalCenter: parent.verticalCenter
            width: Math.min(implicitWidth, Math.max(0, root.width - 60))
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            elide: Text.ElideRight
            text: root.label
        }
        Row {
            id: thumbs

            readonly property real labelRoom: root.label !== "" ? Math.ceil(label.implicitWidth) + 8 : 0

            x: root.label !== "" ? label.width + 8 : 0
            spacing: 4

            FeedbackThumbButton {
                polarity: FeedbackThumbPolarity.Positive
                selected: root.selected === "positive"
                active: root.selected === "" && !root.acknowledged
                onClicked: root.feedback("positive")
            }
            FeedbackThumbButton {
                polarity: FeedbackThumbPolarity.Negative
                selected: root.selected === "negative"
                active: root.selected === "" && !root.acknowledged
                onClicked: root.feedback("negative")
            }
        }
    }
    Face {
        objectName: "feedback_thumbs_row.ack"
        width: parent.width
        shown: root.acknowledged

        OrvoText {
            id: thanks

            anchors.verticalCenter: parent.verticalCenter
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: "Thanks for your feedback."
        }
    }
}
