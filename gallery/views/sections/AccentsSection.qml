import QtQuick
import Orvo.Gallery
import Orvo.Kit

/// What bears the accent colour, on one sheet that is saved for every palette.
GallerySection {
    title: "Accents"

    Row {
        spacing: 24

        Column {
            width: 340
            spacing: 16

            Row {
                spacing: 12

                OrvoButton {
                    label: "Export"
                }
                OrvoSwitch {
                    anchors.verticalCenter: parent.verticalCenter
                    value: true
                }
                OrvoAutoToggle {
                    anchors.verticalCenter: parent.verticalCenter
                    value: true
                }
                OrvoRoleBadge {
                    anchors.verticalCenter: parent.verticalCenter
                    isHost: true
                }
                ProgressSpinner {
                    anchors.verticalCenter: parent.verticalCenter
                }
            }
            BaseCard {
                width: parent.width
                title: "Selected"
                isSelected: true
            }
            MiniProgressBar {
                width: parent.width
                label: "Exporting timeline…"
                value: 0.42
            }
            OrvoStorageBar {
                width: parent.width
                totalBytes: 512
                freeBytes: 200
                appBytes: 128
            }
        }
        CoachMarkPopover {
            icon: "bookmark"
            title: "Jump between topics"
            body: "We break the recording into topics, so that you find the part you look for."
        }
        ControlKnob {
            value: 0.7
        }
        OrvoDropZone {
            width: 150
            highlighted: true
            icon: "equalizer"
        }
    }
}
