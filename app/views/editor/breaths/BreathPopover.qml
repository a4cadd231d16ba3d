pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppSoundTools
import Orvo.EditorTranscript
import Orvo.EditorViews
import Orvo.Kit

/// Beside a breath in the text: what can be done with it.
Item {
    id: root

    required property SoundTools tools
    property annotationMarker annotation

    implicitWidth: existing.active ? existing.implicitWidth : removed.implicitWidth
    implicitHeight: existing.active ? existing.implicitHeight : removed.implicitHeight

    BreathReview {
        id: treatment

        breaths: root.tools.breaths
        unitId: root.annotation.unitId
        key: root.annotation.key
    }
    Lazy {
        id: existing

        active: treatment.breath.isKnown && !root.annotation.isRemoved

        BreathReviewPopover {
            review: treatment
        }
    }
    Lazy {
        id: removed

        active: treatment.breath.isKnown && root.annotation.isRemoved

        PopoverToolbar {
            objectName: "breaths.removed_popover"
            enableIndexKeys: true

            items: PopoverToolbarItem {
                key: "breaths.popover.restore"
                icon: "undo"
                label: "Restore"
                enabled: treatment.enabled
                onTriggered: treatment.treat("restore")
            }
        }
    }
}
