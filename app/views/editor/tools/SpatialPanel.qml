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

        // Above the speakers: what lies below them hears of no press that they take.
        Item {
            anchors.fill: parent

            PointHandler {
                onActiveChanged: if (active)
                    root.places.takeUp()
            }
        }
    }
}
