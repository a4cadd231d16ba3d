import QtQuick
import Orvo.HomeViews
import Orvo.Kit
import Orvo.ShellViews

/// How to reach a person.
Column {
    id: root

    required property string email

    visible: root.email !== ""
    width: parent ? parent.width : 0
    spacing: 16

    OrvoText {
        look: TextStyles.headerL
        text: "Additional Information"
        Accessible.role: Accessible.Heading
    }
    PressArea {
        width: parent.width
        implicitHeight: 40
        Accessible.role: Accessible.Link
        Accessible.name: "Email " + root.email
        Accessible.onPressAction: ExternalLinks.openMail(root.email)
        onClicked: ExternalLinks.openMail(root.email)

        IconTile {
            id: tile

            icon: "email"
            iconSize: OrvoIconSize.Small
        }
        Column {
            anchors.left: tile.right
            anchors.leftMargin: 8
            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter
            spacing: 4

            OrvoText {
                look: TextStyles.bodySemiBoldS
                text: "Email"
            }
            OrvoText {
                objectName: "accountEmail"
                width: parent.width
                elide: Text.ElideRight
                look: TextStyles.bodyRegularS
                color: Theme.textSecondary
                text: root.email
            }
        }
    }
}
