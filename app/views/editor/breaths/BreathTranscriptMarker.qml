pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppSoundTools
import Orvo.EditorTranscript
import Orvo.Kit

/// A breath in the text, and what was changed about it.
Rectangle {
    id: root

    required property SoundTools tools
    required property annotationMarker annotation

    implicitWidth: root.annotation.width
    implicitHeight: 25.6
    radius: 4
    color: root.annotation.isReviewed ? Theme.editHighlight : hover.hovered ? Theme.hoverElevation(Theme.bg2) : Theme.bg2
    Accessible.role: root.annotation.isRemoved ? Accessible.StaticText : Accessible.Button
    Accessible.name: treatment.breath.description
    Accessible.selected: root.annotation.isReviewed
    Accessible.onPressAction: treatment.select()

    component Chip: OrvoText {
        anchors.verticalCenter: parent?.verticalCenter
        visible: text !== ""
        look: TextStyles.bodyRegularXS
        color: Theme.textSecondary
    }
    component Divider: Item {
        width: 9
        height: parent?.height ?? 0

        Rectangle {
            x: 4
            anchors.verticalCenter: parent.verticalCenter
            width: 1
            height: 16
            color: Theme.borderDefault
        }
    }

    Behavior on color {
        enabled: !Motion.reduced

        ColorAnimation {
            duration: 80
        }
    }

    BreathReview {
        id: treatment

        breaths: root.tools.breaths
        unitId: root.annotation.unitId
        key: root.annotation.key
    }
    HoverHandler {
        id: hover
    }
    OrvoIcon {
        x: 4
        anchors.verticalCenter: parent.verticalCenter
        name: "wind"
        size: OrvoIconSize.Small
        color: treatment.breath.isRemoved ? Theme.textTertiary : Theme.textPrimary

        Rectangle {
            objectName: "breaths.marker.removed"
            visible: treatment.breath.isRemoved
            anchors.centerIn: parent
            width: 18
            height: 1.5
            color: Theme.textTertiary
        }
    }
    Row {
        x: 28
        height: parent.height

        Divider {
            visible: treatment.breath.showsKept
        }
        Chip {
            id: length

            objectName: "breaths.marker.length"
            text: treatment.breath.lengthChange
        }
        Divider {
            visible: length.visible && volume.visible
        }
        Chip {
            id: volume

            objectName: "breaths.marker.volume"
            text: treatment.breath.volumeChange
        }
        Divider {
            visible: treatment.breath.showsKept && (length.visible || volume.visible)
        }
        OrvoIcon {
            objectName: "breaths.marker.kept"
            anchors.verticalCenter: parent.verticalCenter
            visible: treatment.breath.showsKept
            name: "lock_closed"
            size: OrvoIconSize.Small
            color: Theme.iconDisabled
        }
    }
}
