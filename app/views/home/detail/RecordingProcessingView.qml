import QtQuick
import Orvo.AppState
import Orvo.HomeViews
import Orvo.ImportProgressViews
import Orvo.Kit

/// A recording that is still being imported, or whose import failed.
DetailPaneLayout {
    id: root

    required property AccountHolders account
    required property WatchedRecording watched

    title: DetailTitle {
        text: root.watched.recording.title
    }
    actions: OrvoButton {
        objectName: "cancelImport"
        visible: !root.watched.recording.isDeleted && (!values.hasError || values.progress.unsupported)
        variant: values.hasError ? ButtonVariant.Outlined : ButtonVariant.Secondary
        destructive: values.hasError
        label: values.hasError ? "Remove" : "Cancel"
        onClicked: values.cancelOrDelete()
    }
    banner: DeletedRecordingBanner {
        width: root.width
        account: root.account
        deleted: root.watched.recording
    }

    QtObject {
        id: values

        readonly property importProgress progress: ImportSteps.of(root.watched.recording)
        readonly property bool hasError: values.progress.hasProcessingError

        function cancelOrDelete() {
            root.account.podcastActions.cancelImport(root.watched.recording, values.hasError);
        }
    }
    Flickable {
        id: scroll

        anchors.fill: parent
        // The scroll bar lies beside the cards.
        anchors.rightMargin: -16
        contentHeight: column.height + DetailPaneMetrics.bottomRoom
        boundsBehavior: Flickable.StopAtBounds
        clip: true

        Column {
            id: column

            width: scroll.width - 16
            spacing: 40

            PodcastMetadata {
                x: 12
                width: parent.width - 24
                folders: root.account.folders
                recording: root.watched.recording
            }
            UploadProgressCard {
                width: parent.width
                watched: root.watched
                progress: values.progress
                onDeleteRequested: values.cancelOrDelete()
                onRetryRequested: root.account.imports.retry(root.watched.recording)
                onAnotherFileRequested: root.account.imports.chooseAnother(root.watched.recording)
            }
        }
        OrvoScrollbar {
            view: scroll
        }
    }
}
