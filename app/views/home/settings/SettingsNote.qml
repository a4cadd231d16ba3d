import QtQuick
import Orvo.Kit

/// Tells that a setting can't have its effect now.
Rectangle {
    id: root

    property alias text: message.text

    width: parent ? parent.width : 0
    implicitHeight: message.height + 24
    radius: 8
    color: Theme.bg1
    border.color: Theme.borderDefault
    Accessible.role: Accessible.Notification
    Accessible.name: root.text

    OrvoIcon {
        x: 12
        y: 12
        name: "warning_circle"
        size: OrvoIconSize.Small
        color: Theme.warningText
    }
    OrvoText {
        id: message

        x: 40
        y: 12
        width: parent.width - 52
        wrapMode: Text.Wrap
        look: TextStyles.bodyRegularS
    }
}
