pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppModels
import Orvo.AppState
import Orvo.Kit
import Orvo.MultitrackViews

/// Shows its content while the files of a preparation are on this computer, and otherwise offers their download,
/// or the fallback.
Item {
    id: root

    required property AccountHolders account
    required property multitrackPreparation preparation
    default property Component content
    /// Without the offer.
    property bool offersDownload: true
    property Component fallback
    /// The preparation belongs to a recording, which can be edited without it.
    property bool forRecording: false

    implicitWidth: childrenRect.width
    implicitHeight: childrenRect.height

    PreparationFiles {
        id: files

        session: root.account.session
        multitrack: root.account.multitrack
        preparation: root.preparation
    }
    Lazy {
        width: root.width > 0 ? root.width : implicitWidth
        active: files.isKnown && files.isHere
        view: root.content
    }
    Lazy {
        active: files.isKnown && !files.isHere && !root.offersDownload && root.fallback !== null
        view: root.fallback
    }
    Lazy {
        width: root.width
        active: files.isKnown && !files.isHere && root.offersDownload

        OrvoStatusBanner {
            id: banner

            objectName: "multitrackDownload"
            icon: "local_drive"
            title: files.downloading ? "Downloading audio…" : "Multitrack files are in the cloud"
            message: files.failure !== "" ? files.failure : root.forRecording ? "Download the source tracks to use the audio view. You can keep editing this recording." : "Download the multitrack files to edit and play on this device."
            action: files.downloading ? null : download
            closeButton: files.downloading ? cancel : null
            progress: files.downloading ? transfer : null

            OrvoButton {
                id: download

                objectName: "download"
                visible: !files.downloading
                label: "Download"
                onClicked: files.download()
            }
            OrvoIconButton {
                id: cancel

                objectName: "cancelDownload"
                visible: files.downloading
                icon: "close"
                enabled: !files.cancelling
                tooltip: "Cancel download"
                onClicked: files.cancel()
            }
            OrvoTransferProgress {
                id: transfer

                visible: files.downloading
                value: files.fraction
                label: files.received
                detail: isNaN(files.fraction) ? "" : Math.round(100 * files.fraction) + "%"
            }
        }
    }
}
