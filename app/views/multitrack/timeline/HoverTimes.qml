import QtQuick
import Orvo.EditorTimeline
import Orvo.Kit
import Orvo.MultitrackViews

/// What the pointer asks of the timeline: a line with the time under it, or the playhead's time where it is near.
Item {
    id: root

    required property MultitrackViewport view
    /// Where the lanes begin.
    required property real lanesX
    /// Not a number while the pointer is elsewhere.
    required property real pointerX
    required property real playheadX
    required property bool playheadShown
    required property bool interactive

    /// Where a time stands, from x to y.
    readonly property point timeSpan: playheadTime.visible ? playheadTime.span : hoverTime.visible ? hoverTime.span : Qt.point(0, 0)

    QtObject {
        id: values

        readonly property bool nearPlayhead: root.playheadShown && Math.abs(root.pointerX - root.playheadX) <= 4
        readonly property real time: root.view.start + (root.pointerX - root.lanesX) / root.view.pixelsPerSecond
        readonly property bool lineShown: root.interactive && !root.view.scrubbing && !values.nearPlayhead && root.pointerX >= root.lanesX && values.time <= root.view.duration
    }
    Item {
        objectName: "hoverLine"
        x: values.lineShown ? root.pointerX - 2 : 0
        y: 10
        width: 4
        height: root.height - y
        visible: values.lineShown

        Rectangle {
            y: 9
            width: 4
            height: parent.height - y
            color: Theme.bg0
        }
        Rectangle {
            x: 1.5
            width: 1
            height: parent.height
            color: Theme.textSecondary
        }
    }
    TimelineLineTime {
        id: hoverTime

        objectName: "hoverTime"
        y: 9
        visible: values.lineShown
        lineX: root.pointerX
        half: 2
        room: root.width
        seconds: values.lineShown ? values.time : 0
    }
    TimelineLineTime {
        id: playheadTime

        objectName: "playheadTime"
        y: 9
        visible: root.playheadShown && (root.view.scrubbing || values.nearPlayhead)
        lineX: root.playheadX
        half: 4
        room: root.width
        seconds: root.view.playhead
    }
}
