import QtQuick
import Orvo.AppSoundTools
import Orvo.Kit

/// Says that the effects can't be used now, and tries again.
Rectangle {
    id: root

    required property SoundTools tools

    implicitHeight: column.height + 24
    radius: 8
    color: Theme.bg2
    border.color: Theme.warningText

    Column {
        id: column

        x: 12
        y: 12
        width: parent.width - 24
        spacing: 8

        OrvoText {
            width: parent.width
            wrapMode: Text.Wrap
            look: TextStyles.bodyMediumS
            color: Theme.warningText
            text: "Audio processing is unavailable"
        }
        OrvoText {
            width: parent.width
            wrapMode: Text.Wrap
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: "These controls can't change your audio right now. If trying again doesn't help, contact support."
        }
        OrvoButton {
            objectName: "retryEffects"
            label: "Try again"
            size: ButtonSize.Small
            variant: ButtonVariant.Secondary
            loading: root.tools.retryingEffects
            onClicked: root.tools.retryEffectsSetup()
        }
    }
    Connections {
        target: root.tools

        function onEffectsRetryFailed() {
            root.tools.showEffectsUnavailable(true);
        }
    }
}
