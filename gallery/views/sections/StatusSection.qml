pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Gallery
import Orvo.Kit

GallerySection {
    id: root

    title: "Status, drop zone and orb"

    PipelineStatusCard {
        width: parent.width
        icon: "warning_circle"
        title: "This recording can't be opened"
        message: "Its sound has not reached this computer yet. It opens as soon as the upload from the other one has ended."

        PipelineStatusAction {
            label: "Try again"
        }
        PipelineStatusAction {
            label: "Delete"
            isDestructive: true
        }
    }
    Row {
        spacing: 24

        OrvoStatusBanner {
            width: 520
            icon: "cloud_download"
            title: "The sound is on another computer"
            message: "Download it to edit this recording here."
            action: OrvoButton {
                label: "Download"
                size: ButtonSize.Small
                variant: ButtonVariant.Outlined
            }
        }
        OrvoStatusBanner {
            width: 360
            icon: "cloud_download"
            title: "The sound is on another computer"
            message: "Download it to edit this recording here."
            action: OrvoButton {
                label: "Download"
                size: ButtonSize.Small
                variant: ButtonVariant.Outlined
            }
        }
    }
    OrvoStatusBanner {
        width: 520
        icon: "cloud_download"
        title: "Restoring the tracks"
        message: "They are on their way to this computer."
        closeButton: OrvoIconButton {
            icon: "close"
            tooltip: "Dismiss"
        }
        progress: OrvoTransferProgress {
            label: "Downloading"
            detail: "12 of 80 MB"
            value: 0.15
        }
    }
    GalleryRow {
        caption: "OrvoStorageBar"

        OrvoStorageBar {
            totalBytes: 512
            freeBytes: 200
            appBytes: 64
        }
        OrvoStorageBar {
            totalBytes: 0
            freeBytes: 0
            appBytes: 0
        }
    }
    Row {
        spacing: 24

        OrvoDropZone {
            width: 420
            icon: "equalizer"
            iconStrokeScale: 0.8
            title: "Drop your recording here"
            subtitle: "Audio or video, as long as you like"
            action: OrvoButton {
                size: ButtonSize.Small
                variant: ButtonVariant.Outlined
                icon: "plus"
                label: "Import"
            }
        }
        OrvoDropZone {
            width: 420
            highlighted: true
            canTap: true
            icon: "video_camera"
            iconStrokeScale: 1.067
            label: "Select a video"
            subtitle: "Drop a video"
            minHeight: 100
            horizontalPadding: 12
            verticalPadding: 12
        }
    }
    GalleryRow {
        caption: "PreviewOrb: every seed has its look"

        Repeater {
            model: ["one", "two", "three", "four", "five", "six", "seven", "eight"]

            PreviewOrb {
                required property string modelData

                seed: modelData
            }
        }
        PreviewOrb {
            seed: "large"
            width: 96
            height: 96
        }
    }
}
