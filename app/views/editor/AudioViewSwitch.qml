pragma ComponentBehavior: Bound

import QtQuick
import Orvo.EditorViews
import Orvo.Kit
import Orvo.MultitrackViews

/// Switches from a recording's text to its tracks, when they are on this computer.
Item {
    id: root

    required property AudioView view

    implicitWidth: 78
    implicitHeight: 32

    component Switch: MultitrackViewToggle {
        id: toggle

        audio: false
        enabled: !root.view.assistant.working
        audioTooltip: root.view.assistant.working ? "Audio view is available once Jorvie has finished. Stop Jorvie to switch now." : "Audio view"
        onFlipped: root.view.open()

        Connections {
            target: root.view
            function onLeft() {
                toggle.settle();
            }
        }
    }

    Lazy {
        active: root.view.preparation.id === ""

        Switch {}
    }
    Lazy {
        active: root.view.preparation.id !== ""

        MultitrackRestoreBar {
            offersDownload: false
            files: PreparationDownload {
                session: root.view.account.session
                multitrack: root.view.account.multitrack
                preparation: root.view.preparation
            }
            fallback: MultitrackViewToggle {
                audio: false
                enabled: false
                audioTooltip: "Audio view needs the source tracks on this device. Go back to this recording's overview and select Download."
            }

            Switch {}
        }
    }
}
