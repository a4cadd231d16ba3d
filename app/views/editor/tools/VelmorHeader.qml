import QtQuick
import Orvo.AppSoundTools
import Orvo.EditorTools
import Orvo.Kit

/// Turns the macros down, or to what suits most recordings.
Row {
    id: root

    required property SoundTools tools

    spacing: 6
    Component.onDestruction: root.tools.velmor.forgetBefore()

    PanelResetButton {
        tooltip: "Return every VELMOR macro to 0%, leaving the voice untouched."
        usable: root.tools.velmor.canReset
        onClicked: root.tools.velmor.reset()
    }
    OrvoAutoToggle {
        objectName: "autoEnhance"
        anchors.verticalCenter: parent.verticalCenter
        value: root.tools.velmor.automatic
        tooltip: "Automatically applies recommended VELMOR settings to enhance voice clarity and sound quality."
        onClicked: {
            if (root.tools.effectsUnavailable)
                root.tools.showEffectsUnavailable();
            else
                root.tools.velmor.toggleAutomatic();
        }
    }
}
