import QtQuick
import Orvo.AppSoundTools
import Orvo.Kit

/// How far the scan for breaths is. It can be cancelled here.
Column {
    id: root

    required property BreathTool breaths

    topPadding: 12
    spacing: 8

    Item {
        objectName: "breaths.scan_status"
        width: root.width
        height: phase.height

        OrvoText {
            id: phase

            look: TextStyles.bodyRegularS
            text: root.breaths.scanPhase
        }
        OrvoText {
            objectName: "breaths.scan_percent"
            anchors.right: parent.right
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: root.breaths.scanPercent
        }
    }
    ProgressRail {
        objectName: "breaths.scan_progress"
        width: root.width
        value: root.breaths.scanProgress
        Accessible.name: "Breath detection progress"
    }
    Item {
        width: root.width
        height: cancel.height

        OrvoText {
            objectName: "breaths.scan_remaining"
            anchors.verticalCenter: parent.verticalCenter
            width: parent.width - cancel.width - 8
            elide: Text.ElideRight
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: root.breaths.scanRemaining
        }
        OrvoButton {
            id: cancel

            objectName: "breaths.cancel_scan"
            anchors.right: parent.right
            size: ButtonSize.Small
            variant: ButtonVariant.Ghost
            label: root.breaths.cancelLabel
            usable: root.breaths.canCancelScan
            onClicked: root.breaths.cancelScan()
        }
    }
}
