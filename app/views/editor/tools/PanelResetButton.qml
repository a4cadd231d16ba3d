import Orvo.Kit

/// Puts back what a tool's panel has changed.
OrvoButton {
    objectName: "resetPanel"
    label: "Reset"
    size: ButtonSize.Small
    variant: ButtonVariant.Ghost
    tooltipPosition: OrvoTooltipPosition.Bottom
    tooltipMaxWidth: 260
}
