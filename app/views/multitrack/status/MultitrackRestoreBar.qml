pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit
import Orvo.MultitrackViews

/// Shows its content while the files of a preparation are on this computer, and otherwise offers their download,
/// or the fallback.
Item {
    id: root

    required property PreparationDownload files
    default property Component content
    /// Without the offer.
    property bool offersDownload: true
    property Component fallback
    /// The preparation belongs to a recording, which can be edited without it.
    property bool forRecording: false

    implicitWidth: Math.max(here.implicitWidth, elsewhere.implicitWidth)
    implicitHeight: childrenRect.height

    Lazy {
        id: here

        width: root.width
        active: root.files.isKnown && root.files.isHere
        view: root.content
    }
    Lazy {
        id: elsewhere

        active: root.files.isKnown && !root.files.isHere && !root.offersDownload && root.fallback !== null
        view: root.fallback
    }
    Lazy {
        width: root.width
        active: root.files.isKnown && !root.files.isHere && root.offersDownload

        OrvoStatusBanner {
            id: banner

            objectName: "multitrackDownload"
            icon: "local_drive"
            title: root.files.downloading ? "Downloading audio…" : "Multitrack files are in the cloud"
            message: root.files.failure !== "" ? root.files.failure : root.forRecording ? "Download the source tracks to use the audio view. You can keep editing this recording." : "Download the multitrack files to edit and play on this device."
            action: root.files.downloading ? null : download
            closeButton: root.files.downloading ? cancel : null
            progress: root.files.downloading ? transfer : null

            OrvoButton {
                id: download

                objectName: "download"
                visible: !root.files.downloading
                label: "Download"
                onClicked: root.files.download()
            }
            OrvoIconButton {
                id: cancel

                objectName: "cancelDownload"
                visible: root.files.downloading
                icon: "close"
                usable: !root.files.cancelling
                tooltip: "Cancel download"
                onClicked: root.files.cancel()
            }
            OrvoTransferProgress {
                id: transfer

                visible: root.files.downloading
                value: root.files.fraction
                label: root.files.received
                detail: isNaN(root.files.fraction) ? "" : Math.round(100 * root.files.fraction) + "%"
            }
        }
    }
}
