import QtQuick
import Orvo.Kit

/// A sheet at the bottom of the window, with a grab handle over the view that it holds.
FocusScope {
    id: root

    default property alias view: slot.content
    readonly property alias slot: slot

    implicitHeight: slot.implicitHeight + slot.y

    Rectangle {
        width: parent.width
        height: parent.height + radius
        radius: 16
        color: Theme.bg0
        border.color: Qt.tint(Theme.bg0, Qt.alpha(Theme.bg6, 0.3))
    }
    Rectangle {
        anchors.horizontalCenter: parent.horizontalCenter
        y: 8
        width: 36
        height: 5
        radius: 4
        color: "#424246"
    }
    ContentBox {
        id: slot

        y: 21
        width: parent.width
        height: parent.height - y
    }
}
