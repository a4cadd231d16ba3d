import QtQuick
import Orvo.ImportProgressViews

/// The step that an import is in, how far it is and how long it still takes.
ImportStatusCard {
    id: root

    required property WatchedRecording watched
    required property importProgress progress

    objectName: "runningImport"
    eyebrowKind: ImportStatusCard.Running
    eyebrow: running.eyebrow
    title: running.title
    description: running.description
    footer: "You can keep working — this continues in the background"
    trailing: ImportPercent {
        progress: running.progress
        detail: running.bytesText
        secondaryDetail: running.speedText
    }
    body: ImportProgressBar {
        width: parent ? parent.width : 0
        steps: root.progress.states
        active: running.activeProgress
        value: running.progress  // As it is written beside it.
    }

    RunningImport {
        id: running

        watched: root.watched
    }
}
