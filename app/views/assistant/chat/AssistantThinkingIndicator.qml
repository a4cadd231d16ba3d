pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AssistantViews
import Orvo.Kit

/// One line that tells what the assistant does.
Item {
    id: root

    required property ThinkingLabels labels

    QtObject {
        id: values

        property string leaving
        property real turn: 1
    }

    implicitHeight: root.labels.label === "" ? 0 : 24
    visible: root.labels.label !== ""
    clip: true
    Accessible.role: Accessible.StaticText
    Accessible.name: root.labels.label

    component Line: ShimmerText {
        look: TextStyles.bodyRegularM
        color: Theme.textSecondary
        light: Theme.textPrimary
    }
    QtObject {
        id: light

        property real value: 0

        readonly property SequentialAnimation sweep: SequentialAnimation {
            running: root.visible && !root.labels.failed && !Motion.reduced
            loops: Animation.Infinite

            NumberAnimation {
                target: light
                property: "value"
                from: 0
                to: 1
                duration: 1870
                easing.type: Easing.InOutCubic
            }
            PauseAnimation {
                duration: 330
            }
        }
    }
    Line {
        visible: !root.labels.failed && values.turn < 1
        y: parent.height * values.turn + (parent.height - height) / 2
        opacity: 1 - values.turn
        progress: light.value
        text: values.leaving
    }
    Line {
        id: line

        objectName: "thinking"
        visible: !root.labels.failed
        y: parent.height * (values.turn - 1) + (parent.height - height) / 2
        opacity: values.turn
        progress: light.value
        text: root.labels.label
        onTextChanged: {
            if (values.leaving !== "" && !Motion.reduced)
                roll.restart();
            next.restart();
        }
    }
    NumberAnimation {
        id: roll

        target: values
        property: "turn"
        from: 0
        to: 1
        duration: 200
        easing.type: Easing.OutQuad
    }
    Timer {
        id: next

        interval: 200
        onTriggered: values.leaving = line.text
    }
    Row {
        visible: root.labels.failed
        anchors.verticalCenter: parent.verticalCenter
        spacing: 8

        OrvoIcon {
            anchors.verticalCenter: parent.verticalCenter
            name: "error"
            size: OrvoIconSize.Small
            color: Theme.error
        }
        OrvoText {
            color: Theme.error
            text: root.labels.label
        }
    }
}
