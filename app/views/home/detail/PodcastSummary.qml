import QtQuick
import Orvo.AppModels
import Orvo.AppState
import Orvo.HomeViews

/// A ready recording: its title, when it was made and how long it is.
DetailPaneLayout {
    id: root

    required property AccountHolders account
    required property recording recording

    title: DetailTitle {
        text: root.recording.title
    }
    onBack: root.account.detailPane.pop()

    PodcastMetadata {
        x: 12
        width: parent.width - 24
        folders: root.account.folders
        recording: root.recording
        showsLength: true
    }
}
