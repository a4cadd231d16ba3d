import QtQuick
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit

/// A recording that is still being imported, or whose import failed.
DetailPaneLayout {
    id: root

    required property AccountHolders account
    required property WatchedRecording watched

    readonly property importProgress progress: ImportSteps.of(root.watched.recording)
    readonly property bool hasError: root.progress.failed || root.watched.recording.processingError !== ""

    title: root.watched.recording.title
    onBack: root.account.detailPane.pop()
    actions: OrvoButton {
        objectName: "cancelImport"
        visible: !root.hasError || root.progress.unsupported
        variant: root.hasError ? ButtonVariant.Outlined : ButtonVariant.Secondary
        destructive: root.hasError
        label: root.hasError ? "Remove" : "Cancel"
        onClicked: root.account.podcastActions.cancelImport(root.watched.recording)
    }

    Column {
        width: parent.width
        spacing: 40

        RecordingMeta {
            x: 12
            account: root.account
            recording: root.watched.recording
        }
        UploadProgressCard {
            width: parent.width
            watched: root.watched
            progress: root.progress
            onDeleteRequested: root.account.podcastActions.cancelImport(root.watched.recording)
            onRetryRequested: root.account.imports.retry(root.watched.recording)
        }
    }
}
