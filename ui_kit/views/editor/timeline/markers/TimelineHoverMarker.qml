import QtQuick
import Orvo.Kit
import Orvo.EditorTimeline

/// The line under the pointer, with its time. Its middle is the pointer's place.
Item {
    id: root

    property alias seconds: time.seconds
    /// The width of the view.
    required property real room
    /// Where the time stands, from x to y.
    readonly property alias timeSpan: time.span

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
    TimelineLineTime {
        id: time

        lineX: root.x + 1.5
        half: 1.5
        room: root.room
        x: span.x - root.x
        y: 3
    }
}
