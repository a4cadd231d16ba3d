pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Gallery
import Orvo.Kit

GallerySection {
    id: root

    title: "Notices"

    GalleryRow {
        caption: "Success, error, warning, info"
        gap: 12

        Repeater {
            model: GallerySamples.toasts

            ToastView {
                required property toastNotice modelData

                width: 250
                height: implicitHeight
                notice: modelData
            }
        }
    }
    GalleryRow {
        caption: "Running"

        OrvoLoadingToast {
            width: implicitWidth
            height: implicitHeight
            message: "Importing files"
        }
        OrvoLoadingToast {
            width: implicitWidth
            height: implicitHeight
            message: "Hang tight, analysing audio…"
            progress: 0.3
            showCloseButton: false
        }
        OrvoLoadingToast {
            width: implicitWidth
            height: implicitHeight
            message: "The effects could not be applied"
            failed: true
        }
    }
    GalleryRow {
        caption: "Try it"

        Repeater {
            model: ["Success", "Error", "Warning", "Info"]

            OrvoButton {
                required property string modelData
                required property int index

                variant: ButtonVariant.Secondary
                label: modelData
                onClicked: OrvoToast.notify("A notice of type " + modelData, index)
            }
        }
    }
}
