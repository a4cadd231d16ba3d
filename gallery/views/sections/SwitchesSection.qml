import QtQuick
import Orvo.Gallery
import Orvo.Kit

GallerySection {
    title: "Switches"

    GalleryRow {
        caption: "Switch"

        OrvoSwitch {
            value: true
            onChanged: on => value = on
        }
        OrvoSwitch {
            value: false
            onChanged: on => value = on
        }
    }
    GalleryRow {
        caption: "Checkbox"

        OrvoCheckbox {
            value: true
            label: "Regenerate audio"
            onChanged: on => value = on
        }
        OrvoCheckbox {
            value: false
            label: "Regenerate audio"
            onChanged: on => value = on
        }
    }
    GalleryRow {
        caption: "Automatic"
        bottomPadding: 64 // For the tooltip.

        OrvoAutoToggle {
            objectName: "auto"
            value: true
            tooltip: "Balances the speaker volumes so everyone is heard at the same level. Tap again to restore your previous mix."
            onClicked: value = !value
        }
        OrvoAutoToggle {
            value: false
            onClicked: value = !value
        }
        OrvoAutoToggle {
            value: true
            busy: true
        }
        OrvoAutoToggle {
            value: false
            busy: true
        }
    }
}
