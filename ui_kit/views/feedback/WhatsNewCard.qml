import QtQuick
import Orvo.Kit

/// One thing that is new, with a link where there is a page about it.
Rectangle {
    id: root

    required property whatsNewItem item
    required property string linkLabel

    signal linkClicked

    objectName: "whats-new-item-" + root.item.id
    implicitHeight: Math.ceil(texts.implicitHeight) + 32
    radius: 12
    color: Theme.bg2

    WhatsNewIconTile {
        x: 16
        y: 16
        width: 32
        icon: root.item.icon
    }
    Column {
        id: texts

        x: 60
        y: 16
        width: parent.width - 76
        spacing: 8

        Column {
            width: parent.width
            spacing: 4

            OrvoText {
                width: parent.width
                look: TextStyles.bodyMediumM
                wrapMode: Text.Wrap
                text: root.item.title
            }
            OrvoText {
                width: parent.width
                look: TextStyles.bodyRegularS
                color: Theme.textSecondary
                wrapMode: Text.Wrap
                text: root.item.body
            }
        }
        PressArea {
            id: link

            objectName: "learnMore" + root.item.id
            visible: root.item.learnMoreUrl !== ""
            width: Math.ceil(label.implicitWidth) + 20
            height: 16
            cursorShape: Qt.PointingHandCursor
            Accessible.role: Accessible.Link
            Accessible.name: root.linkLabel
            Accessible.onPressAction: root.linkClicked()
            onClicked: root.linkClicked()

            OrvoText {
                id: label

                anchors.verticalCenter: parent.verticalCenter
                look: TextStyles.bodyMediumXS
                color: link.hovered ? Theme.textSecondary : Theme.textPrimary
                text: root.linkLabel
            }
            OrvoIcon {
                anchors.right: parent.right
                name: "arrow_right"
                size: OrvoIconSize.Small
                color: label.color
            }
        }
    }
}
