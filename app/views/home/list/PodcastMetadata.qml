import QtQuick
import Orvo.AppModels
import Orvo.AppState
import Orvo.Kit

/// The small line below a recording's title: its date, whether it is made of several tracks, and its folder.
Item {
    id: root

    required property FolderCubit folders
    required property recording recording
    property bool isMultitrack: false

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
        text: root.recording.shortDate
    }
    MultitrackTag {
        id: tracks

        visible: root.isMultitrack
        x: Math.ceil(date.implicitWidth) + 12
    }
    OrvoIcon {
        id: icon

        visible: folder.exists
        x: tracks.visible ? tracks.x + tracks.width + 12 : tracks.x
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
