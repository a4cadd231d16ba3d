pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppState
import Orvo.EditorFrame
import Orvo.Kit
import Orvo.MultitrackViews

/// Takes the sound of the room out of one track, or out of all.
Column {
    id: root

    required property MultitrackCubit multitrack
    required property MixTools tools
    required property TrackLanes lanes
    required property bool editable

    spacing: 16

    QtObject {
        id: values

        readonly property string trackId: root.lanes.activeId
        readonly property int level: root.lanes.active.track.dereverb
        readonly property string levelName: TrackValues.dereverbName(values.level)
        readonly property var tracks: Array.from(root.multitrack.tracks)
        readonly property bool running: values.trackId !== "" && root.multitrack.dereverbTrackId === values.trackId
        readonly property bool waits: Array.from(root.tools.pendingDereverb).includes(values.trackId)
        readonly property string failure: root.tools.dereverbFailures[values.trackId] ?? ""
    }
    EffectsSectionHeader {
        objectName: "dereverb-heading"
        width: parent.width
        icon: "cube"
        title: "Room reverb reduction"
    }
    EffectsHint {
        width: parent.width
        text: "Cuts the hollow, boxy sound of an untreated room, on one track or every track at once."
    }
    OrvoDropdown {
        objectName: "dereverb-track"
        width: Math.min(233, parent.width)
        usable: root.editable && values.tracks.length > 0
        accessibleName: "Track"
        value: values.trackId
        items: values.tracks.map((track, place) => ({
                    value: track.id,
                    label: track.name,
                    dotColor: root.lanes.colorAt(place),
                    trailingText: TrackValues.dereverbName(track.dereverb)
                }))
        onChanged: value => root.lanes.select(value)
    }
    PanelChoice {
        objectName: "dereverb-level"
        label: "Room reverb reduction"
        width: parent.width
        usable: root.editable && values.trackId !== ""
        value: values.level
        options: Array.from([0, 1, 2, 3], level => ({
                    value: level,
                    label: TrackValues.dereverbName(level)
                }))
        onChanged: value => root.tools.setDereverb(values.trackId, value)
    }
    EditorApplyButton {
        objectName: "dereverb-all"
        width: parent.width
        visible: values.level > 0 && values.tracks.some(track => track.dereverb !== values.level)
        usable: root.editable
        label: "Apply to All Tracks"
        tooltip: "Sets " + values.levelName + " on every track."
        tooltipPosition: OrvoTooltipPosition.Top
        onClicked: root.tools.setDereverb("", values.level)
    }
    Lazy {
        width: parent.width
        active: values.running || values.waits

        MiniProgressBar {
            objectName: "dereverb-progress"
            label: values.running ? "Reducing room reverb" : "Waiting to reduce room reverb"
            value: values.running ? root.multitrack.dereverbFraction : NaN
            trailingDetail: values.running ? root.tools.dereverbTimeLeft : ""
            action: CancelProgress {
                objectName: "dereverb-cancel"
                cancelling: root.tools.cancellingDereverb
                onClicked: root.tools.cancelDereverb()
            }
        }
    }
    OrvoText {
        objectName: "dereverb-failure"
        width: parent.width
        visible: values.failure !== ""
        wrapMode: Text.Wrap
        look: TextStyles.bodyRegularS
        color: Theme.error
        text: "Couldn’t reduce room reverb: " + values.failure
    }
}
