import QtQuick
import Orvo.Kit
import Orvo.PeopleViews

/// Stands above the page of something that is in the trash.
Rectangle {
    id: root

    required property string message

    signal recovered
    signal removed

    component BannerButton: OrvoButton {
        anchors.verticalCenter: parent.verticalCenter
        variant: ButtonVariant.Ghost
        size: ButtonSize.Large
        foregroundColor: Theme.onError
    }

    implicitWidth: 560
    implicitHeight: buttons.height + 24
    color: Theme.error

    OrvoText {
        readonly property real room: buttons.x - 24 - x

        x: 24
        anchors.verticalCenter: parent.verticalCenter
        transformOrigin: Item.Left
        scale: Math.max(0, Math.min(1, room / implicitWidth))
        color: Theme.onError
        text: root.message
    }
    ClicksOnce {
        id: buttons

        anchors.right: parent.right
        anchors.rightMargin: 24
        anchors.verticalCenter: parent.verticalCenter
        width: row.width
        height: row.height

        Row {
            id: row

            spacing: 24

            BannerButton {
                objectName: "recover"
                icon: "undo"
                label: "Recover"
                onClicked: root.recovered()
            }
            BannerButton {
                objectName: "remove"
                icon: "trash"
                label: "Delete"
                onClicked: root.removed()
            }
        }
    }
}
