import QtQuick
import Orvo.AppSoundTools
import Orvo.EditorFrame
import Orvo.EditorPanels

/// Places the speakers around the listener.
Column {
    id: root

    required property SpatialTool places

    spacing: 12
    Component.onCompleted: root.places.beginShowing()
    Component.onDestruction: root.places.endShowing()

    EffectsHint {
        objectName: "blockedByMusic"
        width: root.width
        visible: root.places.blockedByMusic
        text: "Separate background music first to enable spatial audio."
    }
    SharedSpatialPanel {
        width: root.width
        speakers: root.places.speakers
        levels: root.places.levels
        isLoading: root.places.loading
        onAngleChanged: (speakerId, degrees) => root.places.move(speakerId, degrees)
    }
}
