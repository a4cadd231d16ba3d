pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppState
import Orvo.EditorTimeline
import Orvo.Kit
import Orvo.MultitrackViews

/// The lanes of a preparation scroll below a ruler, and the playhead stands over them. Only the lanes in view exist.
Item {
    id: root

    required property MultitrackCubit multitrack
    required property TrackLanes lanes
    required property MultitrackViewport view
    required property bool editable
    /// Tracks can be moved.
    required property bool canSlide

    QtObject {
        id: values

        readonly property int lanesX: 156
        readonly property int laneStep: 114
        readonly property int rulerHeight: 32
        readonly property real height: root.height - bar.height
        readonly property real scrolled: list.contentY - list.originY
        readonly property int firstLane: Math.floor((values.scrolled - 104) / values.laneStep) + 1
        readonly property int lastLane: Math.ceil((values.scrolled + list.height) / values.laneStep) - 1
        readonly property real playheadX: values.lanesX + (root.view.playhead - root.view.start) * root.view.pixelsPerSecond
        readonly property bool playheadShown: root.view.playhead >= root.view.start && root.view.playhead <= root.view.end
        property bool volumeHovered: false

        function wantPeaks() {
            if (!peaks.running)
                peaks.start();
        }
        function loadPeaks() {
            const length = root.view.end - root.view.start;
            root.multitrack.peaks.setVisibleTracks(root.lanes.idsIn(values.firstLane, values.lastLane));
            root.multitrack.peaks.setWaveformResolution(root.view.pixelsPerSecond);
            root.multitrack.peaks.loadPeaks(Math.max(0, root.view.start - length / 2), Math.min(Math.max(root.view.duration, length), root.view.end + length / 2));
        }
        readonly property int laneCount: root.lanes.count

        onLaneCountChanged: values.wantPeaks()
        onFirstLaneChanged: values.wantPeaks()
        onLastLaneChanged: values.wantPeaks()
    }
    onEditableChanged: values.wantPeaks()

    // Scrolling asks for waveforms ten times a second at most.
    Timer {
        id: peaks

        interval: 100
        onTriggered: if (root.view.duration > 0)
            values.loadPeaks()
    }
    Connections {
        target: root.view
        function onChanged() {
            values.wantPeaks();
        }
        function onSeekWanted(time) {
            root.multitrack.seek(time);
        }
    }
    HoverHandler {
        id: pointer
    }
    ListView {
        id: list

        objectName: "lanes"
        y: values.rulerHeight
        width: root.width
        height: values.height - y
        spacing: 10
        clip: true
        reuseItems: !Speech.active  // Rows that wait for their next use would be read, too.
        cacheBuffer: 0
        boundsBehavior: Flickable.StopAtBounds
        model: root.lanes
        delegate: TrackLaneRow {
            width: list.width
            multitrack: root.multitrack
            lanes: root.lanes
            view: root.view
            editable: root.editable
            canSlide: root.canSlide
            onVolumeHovered: hovered => values.volumeHovered = hovered
        }

        // Beside the lanes the wheel belongs to the sliders alone.
        MouseArea {
            parent: list.contentItem
            z: -1
            y: list.contentY
            width: values.lanesX
            height: list.height
            acceptedButtons: Qt.NoButton
            onWheel: wheel => wheel.accepted = true
        }
        OrvoScrollbar {
            view: list
        }
    }
    TimelineRuler {
        objectName: "preparation-ruler"
        x: values.lanesX
        width: root.width - x
        height: values.rulerHeight
        pixelsPerSecond: root.view.pixelsPerSecond
        durationSeconds: root.view.duration
        originX: -root.view.start * root.view.pixelsPerSecond
        covered: Qt.point(times.timeSpan.x - x, times.timeSpan.y - x)
    }
    MouseArea {
        id: ruler

        property real pressedAt
        property bool scrubs: false

        function seek(x: real) {
            root.view.seek(root.view.timeAt(x));
        }

        objectName: "ruler"
        x: values.lanesX
        width: root.width - x
        height: values.rulerHeight
        enabled: root.editable
        preventStealing: true
        onPressed: mouse => {
            ruler.pressedAt = mouse.x;
            ruler.scrubs = false;
        }
        onPositionChanged: mouse => {
            if (!ruler.scrubs && Math.abs(mouse.x - ruler.pressedAt) < 2)
                return;
            if (!ruler.scrubs)
                root.view.beginSeek();
            ruler.scrubs = true;
            ruler.seek(mouse.x);
        }
        onReleased: mouse => {
            if (ruler.scrubs)
                root.view.endSeek();
            else
                ruler.seek(mouse.x);
        }
        onCanceled: root.view.endSeek(true)
    }
    PlayheadShape {
        objectName: "playhead"
        x: values.playheadX - 4
        y: 10
        height: values.height - y
        visible: values.playheadShown && root.view.duration > 0
        look: PlayheadShape.Preparation
    }
    TimelineTimestampChip {
        objectName: "slide-readout-" + root.lanes.slidingId
        x: values.lanesX + Math.max(0, Math.min((root.lanes.slidingOffset - root.view.start) * root.view.pixelsPerSecond, root.width - values.lanesX - 96))
        y: 9
        visible: root.lanes.slidingId !== ""
        seconds: root.lanes.slidingOffset
    }
    HoverTimes {
        id: times

        width: root.width
        height: values.height
        visible: root.lanes.slidingId === ""
        view: root.view
        lanesX: values.lanesX
        pointerX: pointer.hovered && !values.volumeHovered ? pointer.point.position.x : NaN
        playheadX: values.playheadX
        playheadShown: values.playheadShown
        interactive: root.editable
    }
    LanesHand {
        x: values.lanesX
        width: root.width - x
        height: values.height
        view: root.view
        lanesScroll: list.contentHeight > list.height
    }
    OrvoScrollbar {
        id: bar

        objectName: "timelineScrollbar"
        x: values.lanesX
        y: root.height - height
        width: root.width - x
        height: 16
        horizontal: true
        contentLength: root.view.contentWidth
        viewLength: width
        position: root.view.start * root.view.pixelsPerSecond
        hovered: pointer.hovered
        onMoved: position => root.view.scrollTo(position)
    }
    Binding {
        target: root.view
        property: "width"
        value: Math.max(1, root.width - values.lanesX)
    }
}
