pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit

/// The folders in the sidebar, with a place to make new ones.
Item {
    id: root

    required property AccountHolders account

    /// Asks for the name of a new folder. A recording that is given goes into it.
    function create(recordingId = "") {
        if (values.creating)
            return;
        values.pendingRecording = recordingId;
        values.creating = true;
    }

    QtObject {
        id: values

        property bool creating: false
        property string pendingRecording
        readonly property bool isEmpty: rows.count === 0 && !values.creating && root.account.folders.status !== FolderStatus.Loading
    }
    Connections {
        target: root.account.folderActions

        function onNewRequested() {
            root.create();
        }
    }
    Item {
        id: header

        width: parent.width - 16
        height: 24

        HoverHandler {
            id: hover
        }
        OrvoText {
            x: 6
            anchors.verticalCenter: parent.verticalCenter
            look: TextStyles.bodyMediumM
            color: Theme.textSecondary
            text: "Folders"
        }
        OrvoIconButton {
            id: newFolder

            objectName: "newFolder"
            anchors.right: parent.right
            anchors.rightMargin: 6
            opacity: hover.hovered || newFolder.activeFocus ? 1 : 0
            icon: "plus"
            tooltip: "New folder"
            shortcut: OrvoShortcuts.of("Ctrl+Shift+N")
            onClicked: root.create()
        }
    }
    Lazy {
        id: newName

        anchors.top: header.bottom
        anchors.topMargin: 4
        width: parent.width - 16
        active: values.creating

        FolderNameField {
            hint: "Enter folder name..."
            onNamed: name => {
                values.creating = false;
                root.account.folderActions.create(name, values.pendingRecording);
            }
            onDropped: values.creating = false
        }
    }
    ListView {
        id: rows

        anchors.top: newName.bottom
        anchors.topMargin: values.creating ? 4 : 0
        anchors.bottom: parent.bottom
        width: parent.width
        bottomMargin: 16
        spacing: 4
        clip: true
        boundsBehavior: Flickable.StopAtBounds
        model: root.account.folders.rows
        delegate: FolderRow {
            width: rows.width - 16
            account: root.account
        }

        HeardRows {
            view: rows
        }
        OrvoScrollbar {
            view: rows
        }
    }
    Lazy {
        anchors.top: header.bottom
        anchors.topMargin: 8
        width: parent.width - 16
        active: values.isEmpty

        FoldersEmptyState {
            onCreateRequested: recordingId => root.create(recordingId)
        }
    }
    OnboardingTarget {
        stepId: "home.folders"
    }
}
