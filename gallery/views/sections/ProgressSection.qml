pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Gallery
import Orvo.Kit

GallerySection {
    title: "Progress"

    GalleryRow {
        caption: "Spinners"

        Repeater {
            model: [ProgressSpinnerSize.XxSmall, ProgressSpinnerSize.XSmall, ProgressSpinnerSize.Small, ProgressSpinnerSize.Medium]

            ProgressSpinner {
                required property int modelData

                size: modelData
            }
        }
    }
    GalleryRow {
        caption: "Progress bars"

        MiniProgressBar {
            width: 280
            label: "Exporting timeline…"
            value: 0.42
        }
        MiniProgressBar {
            width: 280
            label: "Finding who’s talking…"
        }
    }
    GalleryRow {
        caption: "With details"

        MiniProgressBar {
            width: 280
            label: "Reducing room reverb"
            value: 0.7
            trailingDetail: "1:20 left"
            action: OrvoButton {
                size: ButtonSize.Small
                variant: ButtonVariant.Ghost
                label: "Cancel"
            }
        }
        MiniProgressBar {
            width: 280
            label: "Finding who’s talking…"
            trailingDetail: "0:12"
        }
    }
    GalleryRow {
        caption: "Transfers"

        OrvoTransferProgress {
            width: 280
            label: "Downloading"
            detail: "12 of 80 MB"
            value: 0.15
        }
        OrvoTransferProgress {
            width: 280
            label: "Uploading"
            labelFirst: false
        }
    }
}
