import QtQuick
import Orvo.Kit

/// Says that changes are shown, and ends that.
PressArea {
    id: root

    /// Nothing where there is no room for words.
    property string label

    width: row.width + 16
    height: 24
    Accessible.role: Accessible.Button
    Accessible.name: root.tooltip
    Accessible.onPressAction: root.click()

    Rectangle {
        anchors.fill: parent
        radius: 12
        color: root.hovered ? Theme.bg4 : Theme.bg3
    }
    Row {
        id: row

        x: 8
        height: parent.height
        spacing: 4

        OrvoIcon {
            anchors.verticalCenter: parent.verticalCenter
            name: "eye_closed"
            size: OrvoIconSize.Small
            color: Theme.iconPrimary
        }
        OrvoText {
            anchors.verticalCenter: parent.verticalCenter
            visible: text !== ""
            look: TextStyles.bodyMediumS
            text: root.label
        }
    }
}
