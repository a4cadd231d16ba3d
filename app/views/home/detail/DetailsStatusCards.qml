pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppDetails
import Orvo.AppL10n
import Orvo.HomeViews
import Orvo.ImportProgressViews
import Orvo.Kit

/// Why a recording can't be edited yet, and what to do about it. Nothing when it can.
Item {
    id: root

    required property RecordingDetails details

    QtObject {
        id: values

        readonly property int body: root.details.body
        readonly property bool isCancelled: values.body === DetailsBody.PreparationCancelled
        readonly property bool isStalled: values.body === DetailsBody.PreparationStalled
        readonly property bool lacksRoom: values.body === DetailsBody.PreparationLacksRoom
        readonly property bool isDamaged: values.body === DetailsBody.DamagedProject
        readonly property bool needsReset: values.isDamaged || values.body === DetailsBody.OlderProject
        readonly property bool isOpening: values.needsReset || values.body === DetailsBody.OpeningFailed || values.body === DetailsBody.FilesMissing
    }

    implicitHeight: childrenRect.height

    Lazy {
        width: parent.width
        active: values.body === DetailsBody.LocalAudio

        ImportStatusCard {
            objectName: "localAudio"
            eyebrowKind: ImportStatusCard.Running
            eyebrow: root.details.localAudioStep
            title: root.details.localAudio.title
            description: root.details.localAudio.isPreparing ? AppLocalizations.localAudioPreparingDescription("PC") : AppLocalizations.localAudioDownloadingDescription("PC")
            keepTrailingBeside: true
            trailing: ImportPercent {
                visible: !isNaN(smoothed.shown)
                progress: smoothed.shown || 0
                detail: root.details.localAudio.isPreparing ? "Download complete" : root.details.localAudio.bytes
                secondaryDetail: root.details.localAudio.speed
            }
            body: ImportProgressBar {
                width: parent ? parent.width : 0
                steps: root.details.localAudio.isPreparing ? [PipelineStepState.Completed, PipelineStepState.Active] : [PipelineStepState.Active, PipelineStepState.Pending]
                active: smoothed.shown
            }
            footer: "Keep the app open. You can carry on working on other recordings while this finishes."

            SmoothedProgress {
                id: smoothed

                value: root.details.localAudio.fraction
                resetKey: String(root.details.localAudio.isPreparing)
            }
        }
    }
    Lazy {
        width: parent.width
        active: values.body === DetailsBody.CloudOnly

        ImportStatusCard {
            objectName: "cloudOnly"
            eyebrow: "Cloud only"
            title: AppLocalizations.podcastPreviewTitle("PC")
            description: "You can still read the summary. Download the audio to play, edit or export."
            trailing: OrvoButton {
                objectName: "download"
                label: "Download"
                onClicked: root.details.download()
            }
        }
    }
    Lazy {
        width: parent.width
        active: values.isCancelled || values.isStalled || values.lacksRoom || values.body === DetailsBody.PreparationFailed

        ImportStatusCard {
            objectName: "preparationFailed"
            failed: true
            eyebrowKind: ImportStatusCard.Error
            eyebrow: "Step 2 of 2 · Prepare"
            title: values.isCancelled ? "Audio preparation cancelled" : values.isStalled ? "Audio preparation stopped" : "Couldn't prepare audio"
            description: values.isCancelled ? "You stopped preparing this recording. Tap Retry when you want to pick it up again." : values.isStalled ? "Preparing this audio stopped responding, so we stopped it to keep the rest of the app working. Tap Retry to start again." : values.lacksRoom ? AppLocalizations.outOfSpace() : "We couldn't prepare this recording's audio for the editor. This can happen with an unsupported file or on some hardware. Tap Retry to try again."
            footer: "The download finished — Retry only re-runs the preparation"
            trailing: OrvoButton {
                objectName: "retryPreparation"
                label: "Retry"
                onClicked: root.details.retryPreparation()
            }
            body: ImportProgressBar {
                width: parent ? parent.width : 0
                steps: [PipelineStepState.Completed, PipelineStepState.Error]
            }
        }
    }
    Lazy {
        width: parent.width
        active: values.body === DetailsBody.DownloadFailed || values.body === DetailsBody.ProjectFailed

        ImportStatusCard {
            objectName: "downloadFailed"
            failed: true
            eyebrowKind: ImportStatusCard.Error
            eyebrow: "Step 1 of 2 · Download"
            title: values.body === DetailsBody.ProjectFailed ? "Download failed" : "Download couldn't finish"
            description: values.body === DetailsBody.ProjectFailed ? "Some project files could not be loaded. Try again or delete this recording if the problem persists." : "The cloud copy of this recording's files can't be reached. It may still be uploading from another device. Try again later" + (root.details.isBeingUpdated ? "." : ", or cancel the download to keep the recording in the cloud only.")
            footer: "Your recording is safe in the cloud"
            trailing: Row {
                spacing: 8

                OrvoButton {
                    visible: values.body === DetailsBody.DownloadFailed && !root.details.isBeingUpdated
                    variant: ButtonVariant.Ghost
                    label: "Cancel download"
                    onClicked: root.details.cancelDownload()
                }
                OrvoButton {
                    objectName: "retryDownload"
                    label: "Retry"
                    onClicked: root.details.retry()
                }
            }
            body: ImportProgressBar {
                width: parent ? parent.width : 0
                steps: [PipelineStepState.Error, PipelineStepState.Pending]
            }
        }
    }
    Lazy {
        width: parent.width
        active: values.isOpening

        PipelineStatusCard {
            objectName: "openingFailed"
            icon: values.body === DetailsBody.FilesMissing ? "cloud_off" : "rotate"
            title: values.needsReset ? "Reset required" : values.body === DetailsBody.FilesMissing ? AppLocalizations.projectAudioMissingTitle("PC") : "Couldn't open this recording"
            message: values.isDamaged ? "The edits of this recording are damaged, and there is no other copy of them. Reset it to begin anew with the imported audio." : values.needsReset ? "This recording is from an older project and can't be opened properly. Reset or re-import the audio before it can be used again." : values.body === DetailsBody.FilesMissing ? "This recording can't open until all of its audio has downloaded. It may still be uploading from another device. Check your internet connection, then press Retry." : "Your edits are safe. Try to open it again."
            actions: PipelineStatusAction {
                label: values.needsReset ? "Reset" : "Retry"
                onClicked: {
                    if (values.needsReset)
                        root.details.reset();
                    else
                        root.details.retry();
                }
            }
        }
    }
    Lazy {
        width: parent.width
        active: values.body === DetailsBody.Corrupt

        PipelineStatusCard {
            objectName: "corrupt"
            icon: "cloud_off"
            title: "Recording is corrupt"
            message: "Required audio or project files are missing from storage. This recording cannot be opened and should be deleted."
            actions: PipelineStatusAction {
                label: "Delete"
                isDestructive: true
                onClicked: root.details.removeForGood()
            }
        }
    }
}
