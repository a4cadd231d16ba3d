import QtQuick
import Orvo.Kit

/// An icon on a square in the brand's colour.
Rectangle {
    id: root

    required property string icon

    height: width
    radius: 8
    color: Qt.alpha(Theme.brandPrimary, 0.12)

    OrvoIcon {
        anchors.centerIn: parent
        name: root.icon
        size: OrvoIconSize.Small
        color: Theme.brandPrimary
    }
}
