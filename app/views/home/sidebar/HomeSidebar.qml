import QtQuick
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit

/// Home's left column: who is signed in, the import, the sections and the folders.
Rectangle {
    id: root

    required property AccountHolders account

    signal searchRequested

    color: Theme.bg0

    QtObject {
        id: values

        readonly property int section: root.account.navigation.section
        readonly property string userName: root.account.account.displayName || "User"
        readonly property color userColor: ContactLook.avatarColor(root.account.account.contact)
    }
    SidebarChromeStrip {
        width: parent.width
        onSearchRequested: root.searchRequested()
    }
    Column {
        id: rows

        x: 16
        y: 56
        width: parent.width - 32
        spacing: 4

        BaseListItem {
            id: user

            objectName: "user"
            width: parent.width
            title: values.userName
            titleColor: user.isSelected ? Theme.brandPrimary : Theme.textPrimary
            padding: 6
            baseColor: root.color
            selectedColor: Theme.bg3
            isSelected: values.section === NavigationSection.Profile
            leading: Avatar {
                size: AvatarSize.Md
                name: values.userName
                imagePath: root.account.account.avatarPath
                color: values.userColor.a > 0 ? values.userColor : "#B571D6"
            }
            onClicked: root.account.navigation.navigateToProfile()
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
            isSelected: values.section === NavigationSection.Podcasts || values.section === NavigationSection.Multitrack
            onClicked: root.account.navigation.navigateToPodcasts()

            OnboardingTarget {
                stepId: "home.podcasts"
            }
        }
        SidebarRow {
            objectName: "people"
            width: parent.width
            icon: "users_group"
            title: "People"
            isSelected: values.section === NavigationSection.Contacts
            onClicked: root.account.navigation.navigateToContacts()

            OnboardingTarget {
                stepId: "home.people"
            }
        }
        SidebarRow {
            objectName: "trash"
            width: parent.width
            icon: root.account.trash.isEmpty ? "trash" : "trash_full"
            title: "Recently Deleted"
            isSelected: values.section === NavigationSection.RecentlyDeleted
            actions: () => root.account.trashActions.menuActions()
            actionsEnabled: !root.account.trash.isEmpty && !root.account.trash.isEmptying
            onClicked: root.account.navigation.navigateToRecentlyDeleted()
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
