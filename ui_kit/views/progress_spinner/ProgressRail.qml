import QtQuick
import Orvo.Kit

/// The bar of every progress view.
ProgressArea {
    id: root

    readonly property bool indeterminate: isNaN(root.value)

    implicitHeight: 4
    Accessible.role: Accessible.ProgressBar

    Rectangle {
        anchors.fill: parent
        radius: 2
        color: Theme.bg4
    }
    Rectangle {
        id: fill

        /// Where the front of the sweep is, in widths of the bar. It runs on until its tail has left.
        property real front

        x: root.indeterminate ? Math.max(0, fill.front - 0.4) * root.width : 0
        width: root.width * Math.max(0, Math.min(1, root.indeterminate ? fill.front : root.value)) - x
        height: root.height
        radius: 2
        color: Theme.brandPrimary

        NumberAnimation on front {
            from: 0
            to: 1.4
            duration: 1400
            easing.type: Easing.InOutSine
            loops: Animation.Infinite
            running: root.indeterminate && root.visible
        }
    }
}
