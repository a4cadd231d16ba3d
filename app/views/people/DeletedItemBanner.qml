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
        darkGround: true
    }

    implicitWidth: 560
    implicitHeight: Math.max(buttons.height, message.wraps ? message.height : 0) + 24
    color: Theme.error

    OrvoText {
        id: message

        readonly property real room: Math.max(0, buttons.x - 24 - x)
        readonly property real line: Math.max(1, TextStyles.widest(TextStyles.bodyRegularM, [root.message]))
        readonly property real fit: Math.min(1, message.room / message.line)
        /// Letters of less than 11 pixels would be too small: it takes more lines instead.
        readonly property bool wraps: message.fit < 0.8

        x: 24
        anchors.verticalCenter: parent.verticalCenter
        width: message.wraps ? message.room : message.line
        wrapMode: message.wraps ? Text.Wrap : Text.NoWrap
        look: message.wraps ? TextStyles.bodyRegularS : TextStyles.bodyRegularM
        transformOrigin: Item.Left
        scale: message.wraps ? 1 : message.fit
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
