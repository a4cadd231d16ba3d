import QtQuick
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit

/// Home's left column: who is signed in, the import, the sections and the folders.
Rectangle {
    id: root

    required property AccountHolders account

    color: Theme.dark ? Theme.bg0 : Theme.bg2

    WindowDragArea {
        width: parent.width
        height: 52
    }
    Column {
        id: rows

        x: 16
        y: 56
        width: parent.width - 32
        spacing: 4

        BaseListItem {
            objectName: "user"
            width: parent.width
            title: root.account.account.displayName !== "" ? root.account.account.displayName : "User"
            padding: 6
            enabled: false
            leading: Avatar {
                size: AvatarSize.Md
                name: root.account.account.displayName !== "" ? root.account.account.displayName : "User"
                imagePath: root.account.account.avatarPath
                color: "#B571D6"
            }
        }
        SidebarImportRow {
            objectName: "import"
            width: parent.width
            isStarting: !root.account.imports.available
            onImportRequested: root.account.imports.chooseFiles()
        }
        SidebarRow {
            objectName: "podcasts"
            width: parent.width
            icon: "audio_wave"
            title: "Recordings"
            isSelected: root.account.navigation.section === NavigationSection.Podcasts || root.account.navigation.section === NavigationSection.Multitrack
            onClicked: root.account.navigation.navigateToPodcasts()

            OnboardingTarget {
                stepId: "home.podcasts"
            }
        }
    }
    FoldersSection {
        anchors.top: rows.bottom
        anchors.topMargin: 20
        anchors.bottom: parent.bottom
        x: 16
        width: parent.width - 16
        account: root.account
    }
}
