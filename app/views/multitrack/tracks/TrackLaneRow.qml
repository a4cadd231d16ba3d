import QtQuick
import Orvo.AppState
import Orvo.Kit
import Orvo.MultitrackViews

/// One track on the timeline: its head, and its waveform with its volume.
Item {
    id: root

    required property MultitrackCubit multitrack
    required property TrackLanes lanes
    required property MultitrackViewport view
    required property bool editable
    required property bool canSlide
    required property trackLane row
    required property int index

    readonly property string trackId: root.row.track.id

    /// Whether the hand is on the volume's line or one of its points.
    signal volumeHovered(hovered: bool)

    objectName: "track-visibility-" + root.trackId
    height: 104
    opacity: root.multitrack.soloTrackId === "" || root.multitrack.soloTrackId === root.trackId ? 1 : 0.35

    TrackControls {
        multitrack: root.multitrack
        lanes: root.lanes
        lane: root.row
        editable: root.editable
        canSlide: root.canSlide
        onboardingId: root.editable && root.index === 0 ? "multitrack.track" : ""
        onSlid: pixels => root.lanes.slide(root.trackId, pixels / root.view.pixelsPerSecond)
    }
    OrvoPreparationWaveform {
        objectName: "waveform-" + root.trackId
        x: 156
        width: root.width - x
        enabled: root.editable
        color: root.row.color
        waveform: peaks.waveform
        activity: peaks.activity
        peakStart: peaks.start
        peakEnd: peaks.end
        gain: root.row.gain
        points: root.row.track.points
        saving: root.row.storesPoints
        offset: root.row.offset
        duration: root.row.track.duration
        start: root.view.start
        end: root.view.end
        muted: root.row.track.muted
        canSlide: root.canSlide
        onSeekStart: root.view.beginSeek()
        onSeek: time => root.view.seek(time)
        onSeekEnd: root.view.endSeek()
        onSeekCancel: root.view.endSeek(true)
        onPreview: points => root.lanes.previewPoints(root.trackId, points)
        onChanged: points => root.lanes.commitPoints(root.trackId, points)
        onActiveChanged: active => root.volumeHovered(active)
        onSlideStart: root.lanes.beginSlide(root.trackId)
        onSlide: seconds => root.lanes.slide(root.trackId, seconds)
        onSlideEnd: root.lanes.endSlide(root.trackId)
        onSlideCancel: root.lanes.cancelSlide(root.trackId)

        OnboardingTarget {
            stepId: !root.editable ? "" : root.index === 0 ? "multitrack.volume" : root.index === 1 ? "multitrack.stretch" : ""
        }
    }
    WatchedPeaks {
        id: peaks

        peaks: root.multitrack.peaks
        trackId: root.trackId
        gain: root.row.gain
    }
}
