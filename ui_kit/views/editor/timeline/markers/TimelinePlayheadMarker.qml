pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit
import Orvo.EditorTimeline

/// The playhead over a timeline's lanes. Its middle is the moment that is heard.
PlayheadShape {
    id: root

    property real seconds: 0
    property bool showTimestamp: false
    /// Where the time stands, from x to y.
    readonly property point timeSpan: Qt.point(root.x + time.x, root.x + time.x + time.width)

    Lazy {
        id: time

        active: root.showTimestamp
        x: root.width + 4
        y: 13

        TimelineTimestampChip {
            objectName: "playheadTime"
            seconds: root.seconds
        }
    }
}
