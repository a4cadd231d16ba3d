import QtQuick
import Orvo.Kit

/// Tells why a sign-in failed.
Rectangle {
    id: root

    required property string message

    implicitHeight: text.implicitHeight + 24
    radius: 12
    color: Qt.alpha(Theme.error, Theme.dark ? 0.2 : 0.08)
    border.color: Qt.alpha(Theme.error, 0.4)
    Accessible.role: Accessible.Notification
    Accessible.name: root.message

    OrvoIcon {
        x: 12
        anchors.verticalCenter: parent.verticalCenter
        width: 18
        height: 18
        name: Theme.dark ? "error_close" : "error_close_light"
    }
    OrvoText {
        id: text

        anchors.verticalCenter: parent.verticalCenter
        x: 42
        width: parent.width - x - 12
        wrapMode: Text.Wrap
        look: TextStyles.bodyRegularS
        text: root.message
    }
}
