import QtQuick
import Orvo.AppModels
import Orvo.AppState
import Orvo.Kit

/// The small line below a recording's title: its date, and the folder to which it belongs.
Item {
    id: root

    required property FolderCubit folders
    required property recording recording
    /// After the date, where it is known.
    property bool showsLength: false

    implicitHeight: date.implicitHeight

    WatchedFolder {
        id: folder

        folders: root.folders
        folderId: root.recording.folderId
    }
    OrvoText {
        id: date

        objectName: "date"
        look: TextStyles.bodyRegularXS
        color: Theme.textSecondary
        text: root.recording.shortDate + (root.showsLength && root.recording.duration > 0 ? " · " + root.recording.length : "")
    }
    OrvoIcon {
        id: icon

        visible: folder.exists
        x: Math.ceil(date.implicitWidth) + 12
        anchors.verticalCenter: parent.verticalCenter
        width: 12
        height: 12
        name: "folder"
        color: Theme.textSecondary
    }
    OrvoText {
        objectName: "folderTag"
        x: icon.x + 16
        width: root.width - x
        look: TextStyles.bodyRegularXS
        color: Theme.textSecondary
        elide: Text.ElideRight
        maximumLineCount: 1
        text: folder.title
    }
}
