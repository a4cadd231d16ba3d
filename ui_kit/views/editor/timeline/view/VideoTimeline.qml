pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit
import Orvo.EditorTimeline

/// The timeline of a recording: who speaks when, the waveform, and what lies under the speech. Its height
/// follows `progress`, from a thin bar to all lanes.
VideoTimelineArea {
    id: root

    /// Between the collapsed bar and the edges.
    property real barInset: 8
    /// All of it is pressed.
    readonly property bool keepsNoticesOff: true

    height: implicitHeight
    shownTime: playhead.showTimestamp ? playhead.timeSpan : hoverLine.visible ? hoverLine.timeSpan : Qt.point(0, 0)
    Accessible.role: Accessible.Grouping

    QtObject {
        id: values

        readonly property bool expanded: root.progress > 0.001
        readonly property real barOpacity: 1 - Math.max(0, Math.min(1, root.progress))
    }

    Rectangle {
        x: root.mediaStrip.x + (root.mediaStrip.width - width) / 2
        y: root.mediaStrip.y + (root.mediaStrip.height - height) / 2
        visible: values.expanded && root.waveformMissing
        width: notice.width + 16
        height: notice.height + 8
        radius: 4
        color: Theme.bg3

        // Most often the waveform is there at once.
        SequentialAnimation on opacity {
            running: root.waveformMissing

            PropertyAction {
                value: 0
            }
            PauseAnimation {
                duration: 300
            }
            PropertyAction {
                value: 1
            }
        }

        OrvoText {
            id: notice

            x: 8
            y: 4
            look: TextStyles.bodyRegularXS
            color: Theme.textSecondary
            text: root.strings.generatingWaveform
        }
    }
    TimelineHoverMarker {
        id: hoverLine

        objectName: "hoverLine"
        x: root.hoverX - 1.5
        y: 10 * root.progress
        height: root.lanesBottom - y
        visible: values.expanded && root.hoverLineShown
        room: root.width
        seconds: root.hoverSeconds
    }
    TimelinePlayheadMarker {
        id: playhead

        objectName: "playhead"
        x: root.playheadX - width / 2
        height: root.lanesBottom
        visible: values.expanded
        opacity: Math.min(1, root.progress)
        room: root.width
        seconds: root.playheadSeconds
        showTimestamp: root.playheadTimeShown
    }
    OrvoScrollbar {
        objectName: "timelineScrollbar"
        x: 8
        y: root.height - height
        width: root.width - 16
        visible: values.expanded
        horizontal: true
        contentLength: root.contentWidth
        viewLength: root.width
        position: root.scrollOffset
        hovered: root.hovered
        onMoved: position => root.scrollTo(position)
    }
    Lazy {
        active: values.barOpacity > 0.001
        x: root.barInset
        y: Math.max(0, root.height - 16 * root.progress - 16)
        width: root.width - 2 * root.barInset
        height: 16
        opacity: values.barOpacity

        CollapsedTimelineBar {
            objectName: "collapsedBar"
            enabled: !values.expanded
            seekable: !values.expanded
            durationSeconds: root.durationSeconds
            positionSeconds: root.playheadSeconds
            onSeek: seconds => root.seekFromBar(seconds)
            onScrubStarted: root.beginBarScrub()
            onScrubEnded: root.endBarScrub()
        }
    }
}
