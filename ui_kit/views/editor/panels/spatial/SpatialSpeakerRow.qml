pragma ComponentBehavior: Bound

import QtQuick
import Orvo.EditorPanels
import Orvo.EditorPlayer
import Orvo.Kit

/// A speaker below the radar, and the choice of their angle.
Item {
    id: root

    required property spatialSpeakerData speaker
    required property bool isSelected
    /// The menu opens at its left edge, whichever row opens it.
    required property Item menuAnchor

    signal selected
    signal angleChanged(degrees: int)

    implicitHeight: 40

    PressArea {
        id: who

        anchors.left: parent.left
        anchors.right: trigger.left
        anchors.rightMargin: 8
        height: parent.height
        activeFocusOnTab: true
        Accessible.role: Accessible.Button
        Accessible.name: root.speaker.name
        Accessible.selected: root.isSelected
        Accessible.focusable: true
        Accessible.onPressAction: who.click()
        onClicked: root.selected()

        SpeakerLine {
            anchors.verticalCenter: parent.verticalCenter
            width: who.width
            name: root.speaker.name
            speakerColor: root.speaker.color
            isUnlinked: root.speaker.isUnlinked
            ringColor: !root.isSelected && !who.activeFocus ? "transparent" : Theme.dark ? Theme.textPrimary : "#303030"
        }
    }
    OrvoDropdownTrigger {
        id: trigger

        objectName: "angle" + root.speaker.id
        anchors.right: parent.right
        label: SpatialAngle.formatLabel(SpatialAngle.nearestPreset(root.speaker.angleDegrees))
        labels: SpatialAngle.labels
        open: menu.shown
        Accessible.name: root.speaker.name + ", " + trigger.label
        onClicked: {
            root.selected();
            menu.toggle();
        }
    }
    PickerPopover {
        id: menu

        anchor: root.menuAnchor
        alignment: PickerPopover.TopLeft
        offset: Qt.point(0, 0)
        minimumWidth: 233

        OrvoDropdownMenuPanel {
            id: angles

            value: SpatialAngle.nearestPreset(root.speaker.angleDegrees)
            items: SpatialAngle.choices
            Component.onCompleted: angles.takeFocus()
            onSelected: degrees => {
                root.angleChanged(degrees);
                menu.dismiss();
            }
        }
    }
}
