pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppState
import Orvo.Kit

/// Chooses a folder for recordings, or makes one.
FocusScope {
    id: root

    required property RecordingCubit recordings
    required property FolderCubit folders
    /// Each a recording's id.
    required property var recordingIds
    /// A function that is called after every move, if any.
    property var afterMove

    implicitWidth: picker.implicitWidth
    implicitHeight: picker.implicitHeight

    QtObject {
        id: values

        readonly property int count: root.folders.folders.length
    }
    SearchPickerList {
        id: picker

        anchors.fill: parent
        focus: true
        hint: "Search folders"
        resultsHeight: Math.max(160, Math.min(280, 46 * values.count))
        items: root.folders.folders
        textOf: folder => folder.title
        // Folders that are known stay to be chosen, also while one is written or after that has failed.
        loading: values.count === 0 && root.folders.status === FolderStatus.Loading
        errorMessage: values.count === 0 && root.folders.status === FolderStatus.Error ? root.folders.errorMessage : ""
        emptyTitle: "No folders yet"
        emptySubtitle: "Create a folder to organise your recordings"
        delegate: FolderCard {
            id: card

            required property var modelData

            width: ListView.view.width
            title: card.modelData.title
            searchQuery: picker.query
            isHighlighted: ListView.isCurrentItem
            usable: !move.busy
            trailing: OrvoIcon {
                visible: move.currentFolderId === card.modelData.id
                width: visible ? 16 : 0
                name: "check"
                size: OrvoIconSize.Small
                color: Theme.brandPrimary
            }
            onClicked: move.choose(card.modelData)
        }
        createDelegate: FolderCard {
            title: picker.newText
            isHighlighted: picker.createHighlighted
            usable: !move.busy
            trailing: OrvoText {
                look: TextStyles.bodyRegularS
                color: Theme.textSecondary
                text: "Create"
            }
            onClicked: move.createAndMove(picker.newText)
        }
        onSelected: item => move.choose(item)
        onCreated: text => move.createAndMove(text)
        onDismissed: UIHelpers.close(root)
    }
    FolderMove {
        id: move

        recordings: root.recordings
        folders: root.folders
        recordingIds: root.recordingIds
        afterMove: root.afterMove
    }
}
