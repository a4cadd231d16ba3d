import QtQuick
import Orvo.AppState
import Orvo.EditorFrame
import Orvo.MultitrackViews

/// What is done to all tracks at once.
Column {
    id: root

    required property MultitrackCubit multitrack
    required property MixTools tools
    required property TrackLanes lanes
    required property bool editable

    spacing: 8

    EffectsToolGroup {
        width: parent.width

        AutoMixSection {
            width: parent.width
            tools: root.tools
            editable: root.editable
        }
    }
    EffectsToolGroup {
        width: parent.width

        DereverbSection {
            width: parent.width
            multitrack: root.multitrack
            tools: root.tools
            lanes: root.lanes
            editable: root.editable
        }
    }
}
