pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppModels
import Orvo.AppState
import Orvo.HomeViews
import Orvo.ImportProgressViews
import Orvo.Kit

/// The page of one recording: how its import goes on, and what it is once it is ready.
Item {
    id: root

    required property AccountHolders account
    required property recording initial
    required property bool canGoBack

    readonly property bool isReady: follower.recording.status === RecordingStatus.Ready

    Lazy {
        anchors.fill: parent
        active: root.isReady

        PodcastDetailsPage {
            account: root.account
            initial: follower.recording
            canGoBack: root.canGoBack
        }
    }
    Lazy {
        anchors.fill: parent
        active: !root.isReady

        RecordingProcessingView {
            account: root.account
            watched: follower
        }
    }
    // Last, so that it ends after the views that it feeds.
    WatchedRecording {
        id: follower

        recordings: root.account.recordings
        initial: root.initial
    }
}
