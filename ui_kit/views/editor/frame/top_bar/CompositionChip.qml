import QtQuick
import Orvo.Kit

/// Names the composition that is edited, and opens the choice of others.
PressArea {
    id: root

    property string label
    property real maximumWidth: 308

    width: row.width + 16
    height: 32
    Accessible.role: Accessible.Button
    Accessible.name: root.label
    Accessible.onPressAction: root.click()

    Rectangle {
        anchors.fill: parent
        radius: 8
        color: root.pressed ? Theme.bg3 : root.hovered ? Theme.hoverElevation(Theme.bg0) : "transparent"
    }
    Row {
        id: row

        x: 8
        height: parent.height
        spacing: 8

        OrvoText {
            anchors.verticalCenter: parent.verticalCenter
            width: Math.min(implicitWidth, Math.max(0, root.maximumWidth - 40))
            elide: Text.ElideRight
            look: TextStyles.bodyMediumS
            text: root.label
        }
        OrvoIcon {
            anchors.verticalCenter: parent.verticalCenter
            name: "chevron_down"
            size: OrvoIconSize.Small
            color: Theme.iconSecondary
        }
    }
}
