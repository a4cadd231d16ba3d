import QtQuick
import Orvo.Kit

/// Shows that files can be dropped on the column below it.
OrvoDashedBorder {
    id: root

    required property bool shown

    anchors.margins: 4
    radius: 12
    color: Theme.brandPrimary
    opacity: root.shown ? 1 : 0
    visible: opacity > 0

    Behavior on opacity {
        NumberAnimation {
            duration: Motion.reduced ? 0 : 140
        }
    }
}
