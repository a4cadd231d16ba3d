pragma ComponentBehavior: Bound

import QtQuick
import Orvo.EditorPanels

/// Places the speakers around the listener.
Item {
    id: root

    required property SpatialSpeakers speakers
    property SpeakerLevels levels: null
    /// Their places are still being read.
    property bool isLoading: false

    /// One of the angles that SpatialAngle has.
    signal angleChanged(speakerId: string, degrees: int)

    QtObject {
        id: values

        property string chosenId
        readonly property string selectedId: values.chosenId !== "" ? values.chosenId : root.speakers.firstId
        readonly property bool isEmpty: root.isLoading || rows.count === 0
    }

    implicitHeight: values.isEmpty ? notice.implicitHeight : content.implicitHeight

    PanelNotice {
        id: notice

        width: root.width
        visible: values.isEmpty
        isLoading: root.isLoading
    }
    Item {
        id: menuPlace

        x: 109
    }
    Column {
        id: content

        width: root.width
        visible: !values.isEmpty
        spacing: 12

        SpatialTable {
            width: root.width
            height: implicitHeight + 4
            speakers: root.speakers
            selectedId: values.selectedId
            levels: root.levels
            onSelected: speakerId => values.chosenId = speakerId
            onAngleChanged: (speakerId, degrees) => root.angleChanged(speakerId, degrees)
        }
        Repeater {
            id: rows

            model: root.speakers

            SpatialSpeakerRow {
                id: line

                required property spatialSpeakerData row

                width: root.width
                speaker: line.row
                isSelected: line.row.id === values.selectedId
                menuAnchor: menuPlace
                onSelected: values.chosenId = line.row.id
                onAngleChanged: degrees => root.angleChanged(line.row.id, degrees)
            }
        }
    }
}
