import QtQuick
import Orvo.AppSoundTools
import Orvo.EditorTools
import Orvo.Kit

/// Puts the faders back, or has them set.
Row {
    id: root

    required property MixerTool mixer

    spacing: 6

    PanelResetButton {
        tooltip: "Return every speaker fader to 0 dB."
        usable: root.mixer.canReset
        onClicked: root.mixer.reset()
    }
    OrvoAutoToggle {
        objectName: "autoLevel"
        anchors.verticalCenter: parent.verticalCenter
        value: root.mixer.autoLevel
        busy: root.mixer.levelling
        tooltip: "Balances the speaker volumes so everyone is heard at the same level. Tap again to restore your previous mix."
        onClicked: root.mixer.toggleAutoLevel()
    }
}
