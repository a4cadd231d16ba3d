import QtQuick
import Orvo.AppModels
import Orvo.AppState
import Orvo.HomeViews

/// The line below a page's title: when the recording was made, and its folder.
PodcastMetadata {
    id: root

    required property AccountHolders account
    required property recording recording

    date: root.recording.shortDate
    folderTitle: root.account.folders.byId[root.recording.folderId]?.title ?? ""
}
