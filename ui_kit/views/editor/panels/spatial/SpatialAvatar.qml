import QtQuick
import Orvo.EditorPanels
import Orvo.Kit

/// A speaker on the radar: drag them along the orbit, or move them with the arrow keys.
Avatar {
    id: root

    required property spatialSpeakerData speaker
    required property bool isSelected
    readonly property bool dragging: pointer.drags

    signal selected
    signal angleChanged(degrees: int)

    QtObject {
        id: values

        readonly property point place: SpatialAngle.positionForDegrees(root.speaker.angleDegrees)

        function step(by: int) {
            root.selected();
            const target = SpatialAngle.neighbour(root.speaker.angleDegrees, by);
            if (target !== SpatialAngle.nearestPreset(root.speaker.angleDegrees))
                root.angleChanged(target);
        }
    }

    x: values.place.x - width / 2
    y: values.place.y - height / 2
    z: root.isSelected ? 1 : 0
    name: root.speaker.name
    isSpeaker: true
    color: root.speaker.color
    unlinked: root.speaker.isUnlinked
    ringColor: !root.isSelected && !root.activeFocus ? "transparent" : Theme.dark ? Theme.textPrimary : "#303030"
    activeFocusOnTab: true
    Accessible.role: Accessible.Button
    Accessible.name: root.speaker.name + ", " + SpatialAngle.formatLabel(SpatialAngle.nearestPreset(root.speaker.angleDegrees))
    Accessible.selected: root.isSelected
    Accessible.focusable: true
    Accessible.onPressAction: root.selected()
    Keys.onReturnPressed: root.selected()
    Keys.onEnterPressed: root.selected()
    Keys.onSpacePressed: root.selected()
    Keys.onLeftPressed: values.step(-1)
    Keys.onRightPressed: values.step(1)

    MouseArea {
        id: pointer

        property point start
        property bool drags: false

        anchors.fill: parent
        preventStealing: true
        onPressed: event => {
            pointer.start = Qt.point(event.x, event.y);
            root.selected();
        }
        onPositionChanged: event => {
            const at = Qt.point(event.x, event.y);
            if (!pointer.drags && Math.hypot(at.x - pointer.start.x, at.y - pointer.start.y) < Application.styleHints.startDragDistance)
                return;
            pointer.drags = true;
            root.angleChanged(SpatialAngle.degreesFromPosition(pointer.mapToItem(root.parent, at)));
        }
        onReleased: pointer.drags = false
        onCanceled: pointer.drags = false
    }
}
