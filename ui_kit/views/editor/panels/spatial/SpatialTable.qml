pragma ComponentBehavior: Bound

import QtQuick
import Orvo.EditorPanels
import Orvo.Kit

/// The listener, and the speakers on an arc in front of them.
Item {
    id: root

    required property SpatialSpeakers speakers
    required property string selectedId
    property SpeakerLevels levels: null

    signal selected(speakerId: string)
    signal angleChanged(speakerId: string, degrees: int)

    QtObject {
        id: values

        readonly property real fit: Math.min(1, root.width / 300)
        property string draggedId
    }

    component Side: OrvoText {
        y: 140
        width: 20
        height: 20
        look: TextStyles.bodyMediumS
        font.letterSpacing: 0.5
        horizontalAlignment: Text.AlignHCenter
        verticalAlignment: Text.AlignVCenter
        color: Theme.dark ? Theme.textSecondary : "#64748B"
    }

    implicitWidth: 300
    implicitHeight: 24 + 172 * values.fit + 8

    SpatialRadarArea {
        id: radar

        objectName: "radar"
        x: (root.width - 300 * values.fit) / 2
        y: 24
        width: 300
        height: 172
        transformOrigin: Item.TopLeft
        scale: values.fit
        smooth: values.fit < 1
        speakers: root.speakers
        levels: root.levels
        selectedId: root.selectedId
        dragging: values.draggedId !== "" && values.draggedId === root.selectedId

        Side {
            x: 20
            text: "L"
        }
        Side {
            x: 260
            text: "R"
        }
        Repeater {
            model: root.speakers

            SpatialAvatar {
                id: avatar

                required property spatialSpeakerData row

                objectName: "avatar" + avatar.row.id
                speaker: avatar.row
                isSelected: avatar.row.id === root.selectedId
                onSelected: root.selected(avatar.row.id)
                onAngleChanged: degrees => root.angleChanged(avatar.row.id, degrees)
                onDraggingChanged: values.draggedId = avatar.dragging ? avatar.row.id : ""
            }
        }
    }
}
