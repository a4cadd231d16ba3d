import QtQuick
import Orvo.AppSoundTools
import Orvo.Kit

/// How far the scan for breaths is. It can be cancelled here.
Column {
    id: root

    required property BreathTool breaths

    topPadding: 4
    spacing: 4

    Item {
        objectName: "breaths.scan_status"
        width: root.width
        height: cancel.height

        OrvoText {
            anchors.verticalCenter: parent.verticalCenter
            look: TextStyles.bodyRegularS
            text: root.breaths.scanPhase
        }
        OrvoText {
            objectName: "breaths.scan_percent"
            anchors.verticalCenter: parent.verticalCenter
            anchors.right: cancel.left
            anchors.rightMargin: 8
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: root.breaths.scanPercent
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
    ProgressRail {
        objectName: "breaths.scan_progress"
        width: root.width
        value: root.breaths.scanProgress
        Accessible.name: "Breath detection progress"
    }
    OrvoText {
        objectName: "breaths.scan_remaining"
        width: root.width
        elide: Text.ElideRight
        look: TextStyles.bodyRegularS
        color: Theme.textSecondary
        text: root.breaths.scanRemaining
    }
}
