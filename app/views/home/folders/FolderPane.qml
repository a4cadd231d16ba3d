import QtQuick
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit

/// The shown folder's name and description, above its recordings.
Item {
    id: root

    required property AccountHolders account
    required property CardDrag cardDrag
    required property string folderId

    WatchedFolder {
        id: folder

        folders: root.account.folders
        folderId: root.folderId
    }
    Connections {
        target: root.account.folderActions

        function onUpdateFailed() {
            title.revert();
            description.revert();
        }
    }
    OrvoText {
        anchors.centerIn: parent
        visible: !folder.exists
        color: Theme.textSecondary
        text: "Folder not found"
    }
    Column {
        id: header

        x: 12
        y: 24
        width: parent.width - 35
        visible: folder.exists
        spacing: 8

        InlineEditableText {
            id: title

            objectName: "folderTitle"
            label: "Folder name"
            singleParagraph: true
            width: parent.width
            look: TextStyles.headerL
            backgroundColor: Theme.bg1
            text: folder.title
            onSubmitted: text => root.account.folderActions.rename(root.folderId, text)
        }
        InlineEditableText {
            id: description

            objectName: "folderDescription"
            label: "Folder description"
            width: parent.width
            minLines: 1
            maxLines: 8  // The recordings keep their room.
            backgroundColor: Theme.bg1
            allowEmpty: true
            placeholder: "Click to add a description..."
            text: folder.description
            onSubmitted: text => root.account.folderActions.describe(root.folderId, text)
        }
    }
    PodcastList {
        anchors.top: header.bottom
        anchors.topMargin: 16
        anchors.bottom: parent.bottom
        width: parent.width
        visible: folder.exists
        account: root.account
        cardDrag: root.cardDrag
        folderId: root.folderId
    }
}
