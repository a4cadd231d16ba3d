import QtQuick
import Orvo.EditorTools
import Orvo.Kit

/// The sign on a tool's tile. It moves once for every click on the tile.
TabGlyphArea {
    id: root

    property bool selected: false
    property int taps: 0
    property alias duration: move.duration

    color: root.selected ? Theme.accent : Theme.iconSecondary
    onTapsChanged: if (!Motion.reduced)
        move.restart()

    Behavior on color {
        ColorAnimation {
            duration: Motion.reduced ? 0 : 320
            easing.type: Easing.InOutCubic
        }
    }

    NumberAnimation {
        id: move

        target: root
        property: "progress"
        from: 0
        to: 1
    }
}
