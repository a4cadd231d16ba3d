pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppModels
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit
import Orvo.ShellViews

/// One folder in the sidebar. It takes recordings that are dropped on it; a double click renames it.
Item {
    id: root

    required property folder row
    required property AccountHolders account
    property bool renaming: false

    readonly property bool isShown: root.account.navigation.folderId === root.row.id
    readonly property bool isSelected: root.isShown || Array.from(root.account.folders.additionalSelectedFolderIds).includes(root.row.id)

    objectName: "folder " + root.row.title
    implicitHeight: 36

    SidebarRow {
        anchors.fill: parent
        visible: !root.renaming
        icon: "folder"
        title: root.row.title
        count: root.account.folderActions.counts[root.row.id] ?? 0
        isSelected: root.isSelected || drop.containsDrag
        actions: () => root.account.folderActions.listItemActions(root.row, () => root.renaming = true)
        onClicked: SelectionModifiers.isAdditive() || SelectionModifiers.isRange() ? taps.tap() : taps.handle()
    }
    EagerDoubleTapDetector {
        id: taps

        onTap: root.account.folderActions.click(root.row.id)
        onDoubleTap: root.renaming = true
    }
    DropArea {
        id: drop

        anchors.fill: parent
        keys: ["recording"]
        onEntered: drag => drag.accepted = root.account.folderActions.takes((drag.source as CardDrag).recordingId, root.row.id)
        onDropped: drop => root.account.folderActions.moveHere((drop.source as CardDrag).recordingId, root.row.id)
    }
    Lazy {
        anchors.fill: parent
        active: root.renaming

        FolderNameField {
            initialName: root.row.title
            onNamed: name => {
                root.renaming = false;
                root.account.folderActions.rename(root.row.id, name);
            }
            onDropped: root.renaming = false
        }
    }
}
