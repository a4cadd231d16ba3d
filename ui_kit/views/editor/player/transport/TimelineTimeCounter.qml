import QtQuick
import Orvo.Kit

/// Where playback is, and how long the recording: "01:05/01:02:05".
Row {
    id: root

    required property real position
    required property real duration

    OrvoText {
        objectName: "position"
        look: TextStyles.bodyRegularS
        text: TimeFormats.audioTime(root.position) + "/"
    }
    OrvoText {
        look: TextStyles.bodyRegularS
        color: Theme.textSecondary
        text: TimeFormats.audioTime(root.duration)
    }
}
