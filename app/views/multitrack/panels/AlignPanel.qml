pragma ComponentBehavior: Bound

import QtQuick
import Orvo.EditorFrame
import Orvo.Kit
import Orvo.MultitrackViews

/// Where each track starts.
ListView {
    id: root

    required property TrackLanes lanes
    required property bool editable
    /// The tracks belong to a recording.
    required property bool locked

    spacing: 16
    clip: true
    boundsBehavior: Flickable.StopAtBounds
    model: root.lanes
    topMargin: hint.height + 16
    delegate: StartTimeField {
        id: field

        required property trackLane row

        objectName: "start " + field.row.track.id
        width: root.width
        enabled: root.editable && !root.locked
        name: field.row.track.name
        offset: field.row.offset
        onOffsetWanted: seconds => root.lanes.moveTo(field.row.track.id, seconds)
        onFocused: root.lanes.select(field.row.track.id)
        onProblemChanged: root.lanes.noteProblem(field.row.track.id, field.problem !== "")
        Component.onDestruction: root.lanes.noteProblem(field.row.track.id, false)
    }

    EffectsHint {
        id: hint

        parent: root.contentItem
        objectName: "align-hint"
        y: -height - 16
        width: root.width
        text: root.locked ? "Timing is locked so this recording’s edits stay in sync." : "Type a start time, or drag a track’s label along the timeline."
    }
    OrvoScrollbar {
        view: root
    }
}
