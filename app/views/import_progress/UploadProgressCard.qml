pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppL10n
import Orvo.ImportProgressViews
import Orvo.Kit

/// Where a new recording stands in its import: a card for the step that runs or failed, and all four steps.
Column {
    id: root

    required property WatchedRecording watched
    required property importProgress progress

    signal deleteRequested
    signal retryRequested

    spacing: 40

    Lazy {
        width: parent.width
        active: !root.progress.failed

        RunningImportCard {
            watched: root.watched
            progress: root.progress
        }
    }
    Lazy {
        width: parent.width
        active: root.progress.failed && !root.progress.unsupported

        ImportStatusCard {
            objectName: "failedImport"
            failed: true
            eyebrowKind: ImportStatusCard.Error
            eyebrow: root.progress.stepOfTotal
            title: AppLocalizations.importStepFailedTitle(root.progress.current.name)
            description: root.progress.current.errorDescription
            footer: root.progress.step === 0 ? "Nothing was imported" : ""
            trailing: Row {
                spacing: 8

                OrvoButton {
                    objectName: "deleteImport"
                    variant: ButtonVariant.Outlined
                    destructive: true
                    label: "Delete"
                    onClicked: root.deleteRequested()
                }
                OrvoButton {
                    objectName: "retryImport"
                    visible: root.progress.canRetry
                    label: "Retry"
                    onClicked: root.retryRequested()
                }
            }
            body: ImportProgressBar {
                width: parent ? parent.width : 0
                steps: root.progress.states
            }
        }
    }
    Lazy {
        width: parent.width
        active: root.progress.unsupported

        ImportStatusCard {
            objectName: "unsupportedImport"
            failed: true
            eyebrowKind: ImportStatusCard.Error
            eyebrow: "Can’t import"
            title: "Unsupported file format"
            description: "This type of file can’t be imported. Choose a supported file to try again."
            body: ChooseAnotherFile {
                width: parent ? parent.width : 0
                onChosen: root.retryRequested()
            }
        }
    }
    Column {
        width: parent.width
        spacing: 24

        OrvoText {
            objectName: "stepsHeading"
            x: 12
            look: TextStyles.headerL
            text: "Steps"
        }
        Column {
            width: parent.width

            Repeater {
                model: root.progress.steps.length

                ImportStepRow {
                    required property int index

                    width: root.width
                    number: index + 1
                    step: root.progress.steps[index]
                    canRetry: root.progress.canRetry
                    isUnsupported: root.progress.unsupported
                    dividerAbove: index > 0 && !isMarked && !marks(root.progress.steps[index - 1])
                }
            }
        }
    }
}
