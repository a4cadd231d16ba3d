import QtQuick
import Orvo.Kit

/// Plays or stops something, and shows how long it is.
OrvoButton {
    id: root

    property real durationSeconds: 0
    property bool isPlaying: false

    size: ButtonSize.Small
    variant: ButtonVariant.Secondary
    backgroundColor: Theme.bg2
    icon: root.isPlaying ? "stop" : "play"
    label: TimeFormats.audioTime(root.durationSeconds)
    tooltipPosition: OrvoTooltipPosition.Bottom
}
