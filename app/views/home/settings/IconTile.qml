import QtQuick
import Orvo.Kit

/// An icon on a small square, before what it stands for.
Rectangle {
    id: root

    property alias icon: image.name
    property alias iconSize: image.size

    width: 40
    height: 40
    radius: 8
    color: Theme.bg2

    OrvoIcon {
        id: image

        anchors.centerIn: parent
        color: Theme.iconPrimary
    }
}
