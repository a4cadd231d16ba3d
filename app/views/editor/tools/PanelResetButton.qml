import QtQuick
import Orvo.EditorTools
import Orvo.Kit

/// Puts back what a tool's panel has changed.
OrvoButton {
    id: root

    required property PanelReset reset

    label: "Reset"
    size: ButtonSize.Small
    variant: ButtonVariant.Ghost
    tooltipPosition: OrvoTooltipPosition.Bottom
    tooltipMaxWidth: 260
    enabled: root.reset.canReset
    onClicked: root.reset.requested()
}
