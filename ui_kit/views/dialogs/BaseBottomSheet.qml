import QtQuick
import Orvo.Kit

/// A sheet at the bottom of the window, with a grab handle over the view that it holds.
Item {
    id: root

    required property Component view

    implicitHeight: content.implicitHeight + 21

    Rectangle {
        width: parent.width
        height: parent.height + radius
        radius: 16
        color: Theme.bg0
        border.width: 0.3
        border.color: Theme.bg6
    }
    Rectangle {
        anchors.horizontalCenter: parent.horizontalCenter
        y: 8
        width: 36
        height: 5
        radius: 4
        color: "#424246"
    }
    Lazy {
        id: content

        y: 21
        width: parent.width
        height: parent.height - y
        view: root.view
    }
}
