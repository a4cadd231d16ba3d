import QtQuick
import Orvo.Kit

/// The knob at one end of a deletion. The transcript itself takes the drag.
Rectangle {
    id: root

    /// The line's height at the end of the deletion; empty while there is no handle.
    required property rect place
    readonly property bool shown: root.place.height > 0
    /// It fades where it stood.
    property rect lastPlace

    onPlaceChanged: if (root.place.height > 0)
        root.lastPlace = root.place
    x: root.lastPlace.x - width / 2
    y: root.lastPlace.y + (root.lastPlace.height - height) / 2
    z: 1
    width: 11
    height: 11
    radius: width / 2
    color: Theme.textPrimary
    border.width: 2
    border.color: Theme.bg0
    opacity: root.shown ? 1 : 0
    scale: root.shown ? 1 : 0.6

    Behavior on opacity {
        enabled: !Motion.reduced

        NumberAnimation {
            duration: 120
        }
    }
    Behavior on scale {
        enabled: !Motion.reduced

        NumberAnimation {
            duration: 120
            easing.type: Easing.OutCubic
        }
    }
}
