pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppModels
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit

/// One folder in the sidebar. It takes recordings that are dropped on it; a double click renames it.
Item {
    id: root

    required property folder folder
    required property AccountHolders account
    property bool renaming: false

    readonly property bool isShown: root.account.navigation.folderId === root.folder.id
    readonly property bool isSelected: root.isShown || Array.from(root.account.folders.additionalSelectedFolderIds).includes(root.folder.id)

    objectName: "folder " + root.folder.title
    implicitHeight: 36

    SidebarRow {
        anchors.fill: parent
        visible: !root.renaming
        icon: "folder"
        title: root.folder.title
        count: root.account.folderActions.counts[root.folder.id] ?? 0
        isSelected: root.isSelected || drop.containsDrag
        actions: () => root.account.folderActions.listItemActions(root.folder, () => root.renaming = true)
        onClicked: root.account.folderActions.click(root.folder.id)

        TapHandler {
            gesturePolicy: TapHandler.DragThreshold
            onDoubleTapped: root.renaming = true
        }
    }
    DropArea {
        id: drop

        anchors.fill: parent
        keys: ["recording"]
        onEntered: drag => drag.accepted = drag.source.row.folderId !== root.folder.id
        onDropped: drop => root.account.folderActions.moveHere(drop.source.row.id, root.folder.id)
    }
    Lazy {
        anchors.fill: parent
        active: root.renaming

        FolderNameField {
            initialName: root.folder.title
            onNamed: name => {
                root.renaming = false;
                root.account.folderActions.rename(root.folder.id, name);
            }
            onDropped: root.renaming = false
        }
    }
}
