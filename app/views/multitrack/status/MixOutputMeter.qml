import QtQuick
import Orvo.AppState
import Orvo.EditorFrame
import Orvo.MultitrackViews

/// How loud the mix is, or the track that is heard alone.
OutputLevelMeter {
    id: root

    required property MultitrackCubit multitrack
    readonly property bool solo: root.multitrack.playbackTrackId !== "" || root.multitrack.soloTrackId !== ""

    playing: root.multitrack.playing
    label: root.solo ? "Solo" : "Mix"
    description: root.label + " output meter"
    tooltip: (root.solo ? "Audition" : "Mixed output") + " level · before monitor volume\nSample clipping indicator · click to reset"
    showLoudness: false
    source: MixMeter {
        multitrack: root.multitrack
    }
}
