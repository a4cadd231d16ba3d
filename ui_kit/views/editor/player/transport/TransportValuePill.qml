import QtQuick
import Orvo.Kit

/// A value that a click changes.
PressArea {
    id: root

    required property string label

    implicitWidth: text.implicitWidth + 24
    implicitHeight: 28
    tooltipPosition: OrvoTooltipPosition.Top
    Accessible.role: Accessible.Button
    Accessible.name: root.tooltip
    Accessible.description: root.label
    Accessible.onPressAction: root.click()

    QtObject {
        id: values

        readonly property color idle: Theme.dark ? Theme.bg1 : "#F5F5F5"
        readonly property color hovered: Theme.dark ? Theme.bg3 : Theme.bg4
        readonly property color pressed: Theme.dark ? Theme.bg4 : Theme.bg5
    }
    Rectangle {
        anchors.fill: parent
        radius: height / 2
        color: root.pressed ? values.pressed : root.hovered ? values.hovered : values.idle

        Behavior on color {
            enabled: !Motion.reduced

            ColorAnimation {
                duration: 100
            }
        }
    }
    OrvoText {
        id: text

        anchors.centerIn: parent
        look: TextStyles.bodyMediumS
        text: root.label
    }
}
