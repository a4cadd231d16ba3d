import QtQuick
import Orvo.Kit
import Orvo.EditorTimeline

/// The line under the pointer, with its time. Its middle is the pointer's place.
Item {
    id: root

    property alias seconds: chip.seconds
    /// Where the time stands, from x to y.
    readonly property point timeSpan: Qt.point(root.x + chip.x, root.x + chip.x + chip.width)

    width: 3

    Rectangle {
        y: 3
        width: 3
        height: Math.max(0, root.height - y)
        color: Theme.bg0
    }
    Rectangle {
        x: 1
        width: 1
        height: root.height
        color: Theme.textSecondary
    }
    TimelineTimestampChip {
        id: chip

        x: 7
        y: 3
    }
}
