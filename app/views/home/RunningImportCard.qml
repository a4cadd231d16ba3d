import QtQuick
import Orvo.AppL10n
import Orvo.HomeViews
import Orvo.Kit

/// The step that an import is in, how long it still takes, and a calming word when that is long.
ImportStatusCard {
    id: root

    required property WatchedRecording watched
    required property importProgress progress
    required property string stepOfTotal

    QtObject {
        id: values

        readonly property bool isUploading: root.progress.isUploadPhase
        readonly property real uploaded: root.watched.isUploading ? root.watched.uploadFraction : root.watched.recording.uploadProgress / 100
        readonly property real overall: ImportSteps.overallProgress(root.watched.recording, values.uploaded)
        /// Climbs slowly towards `overall` and falls at once.
        property real shown: values.overall
        property bool isLong: false
        readonly property bool reassures: values.isUploading ? values.isLong && !timeLeft.hasTimeLeft : !timeLeft.hasTimeLeft
        readonly property string stepKey: root.watched.recording.id + " " + root.progress.step

        onOverallChanged: {
            climb.stop();
            if (values.overall <= values.shown) {
                values.shown = values.overall;
                return;
            }
            climb.to = values.overall;
            climb.duration = Motion.reduced ? 0 : 8000 * (values.overall - values.shown);
            climb.start();
        }
        onStepKeyChanged: {
            values.isLong = false;
            wait.restart();
        }
    }
    TimeLeftBuilder {
        id: timeLeft

        restartKey: values.stepKey
        progress: values.isUploading ? values.uploaded : NaN
        expected: ImportSteps.expectedStepDuration(root.progress.step, root.watched.recording.duration)
        startedAt: values.isUploading ? new Date(NaN) : root.watched.stepStartedAt
    }
    NumberAnimation {
        id: climb

        target: values
        property: "shown"
    }
    Timer {
        id: wait

        running: true
        interval: 60000
        onTriggered: {
            values.isLong = true;
            calm.restart();
        }
    }
    Timer {
        id: calm

        interval: 20000
        onTriggered: values.isLong = false
    }

    objectName: "runningImport"
    eyebrowKind: ImportStatusCard.Running
    eyebrow: timeLeft.label === "" || values.reassures ? root.stepOfTotal : AppLocalizations.statusWithTimeLeft(root.stepOfTotal, timeLeft.label)
    title: values.reassures ? "Still processing" : root.progress.current.name
    description: values.reassures ? "This is taking a little longer than usual. Hang tight, we’re still working on it, and your file is safe." : root.progress.current.description
    footer: "You can keep working — this continues in the background"
    keepTrailingBeside: true
    trailing: ImportPercent {
        progress: values.shown
        detail: root.watched.isUploading ? ByteFormat.formatBytePair(root.watched.uploadedBytes, root.watched.uploadTotal) : ""
        secondaryDetail: root.watched.uploadSpeed > 0 ? AppLocalizations.transferSpeed(ByteFormat.formatBytes(Math.round(root.watched.uploadSpeed))) : ""
    }
    body: ImportProgressBar {
        width: parent ? parent.width : 0
        steps: root.progress.states
        activeProgress: values.isUploading ? Math.max(0, Math.min(1, 4 * values.shown - root.progress.step)) : NaN
    }
}
