import QtQuick
import Orvo.Kit

/// Does what a section of effects is there for.
PressArea {
    id: root

    required property string label
    property string icon

    implicitWidth: 200
    implicitHeight: 36
    Accessible.role: Accessible.Button
    Accessible.name: root.label
    Accessible.onPressAction: root.click()

    QtObject {
        id: values

        readonly property color content: root.usable ? Theme.textPrimary : Theme.textSecondary
    }
    Rectangle {
        anchors.fill: parent
        radius: height / 2
        color: Qt.alpha(Theme.textPrimary, root.pressed ? 0.1 : root.hovered ? 0.04 : 0)
        border.color: Theme.borderDefault
    }
    Row {
        anchors.centerIn: parent
        spacing: 4

        OrvoIcon {
            anchors.verticalCenter: parent.verticalCenter
            visible: root.icon !== ""
            name: root.icon
            size: OrvoIconSize.Small
            color: values.content
        }
        OrvoText {
            anchors.verticalCenter: parent.verticalCenter
            look: TextStyles.bodySemiBoldS
            color: values.content
            text: root.label
        }
    }
}
