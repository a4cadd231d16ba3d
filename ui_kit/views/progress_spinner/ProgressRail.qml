import QtQuick
import Orvo.Kit

/// The bar of every progress view.
Rectangle {
    id: root

    /// From 0 to 1; not a number while nobody knows.
    property real value: NaN
    readonly property bool indeterminate: isNaN(root.value)

    implicitHeight: 4
    radius: 2
    color: Theme.bg4
    clip: root.indeterminate
    Accessible.role: Accessible.ProgressBar

    Rectangle {
        id: fill

        property real place

        x: root.indeterminate ? (fill.place * 1.4 - 0.4) * root.width : 0
        width: root.width * (root.indeterminate ? 0.4 : Math.max(0, Math.min(1, root.value)))
        height: root.height
        radius: 2
        color: Theme.brandPrimary

        NumberAnimation on place {
            from: 0
            to: 1
            duration: 1400
            easing.type: Easing.InOutSine
            loops: Animation.Infinite
            running: root.indeterminate && root.visible
        }
    }
}
