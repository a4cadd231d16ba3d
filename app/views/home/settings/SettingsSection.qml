import QtQuick
import Orvo.Kit

/// Settings that belong together, below their icon and name.
Column {
    id: root

    required property string icon
    required property string title

    width: parent ? parent.width : 0
    spacing: 16

    Row {
        spacing: 8

        Rectangle {
            width: 32
            height: 32
            radius: 16
            color: "transparent"
            border.color: Theme.borderDefault

            OrvoIcon {
                anchors.centerIn: parent
                name: root.icon
                size: OrvoIconSize.Small
                color: Theme.iconPrimary
            }
        }
        OrvoText {
            anchors.verticalCenter: parent.verticalCenter
            look: TextStyles.headerS
            text: root.title
            Accessible.role: Accessible.Heading
        }
    }
}
