import QtQuick
import Orvo.EditorTimeline

/// The playhead over a timeline's lanes. Its middle is the moment that is heard.
PlayheadShape {
    id: root

    property real seconds: 0
    property bool showTimestamp: false
    /// The width of the view.
    required property real room
    /// Where the time stands, from x to y.
    readonly property alias timeSpan: time.span

    TimelineLineTime {
        id: time

        objectName: "playheadTime"
        visible: root.showTimestamp
        lineX: root.x + root.width / 2
        half: root.width / 2
        room: root.room
        x: span.x - root.x
        y: 13
        seconds: root.showTimestamp ? root.seconds : 0
    }
}
