pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Gallery
import Orvo.Kit

GallerySection {
    id: root

    readonly property var menu: [[
            {
                icon: "edit",
                label: "Rename"
            }
        ], [
            {
                icon: "trash",
                label: "Delete",
                isDestructive: true
            }
        ]]

    title: "Cards and list items"

    component Small: OrvoText {
        look: TextStyles.bodyRegularS
        color: Theme.textSecondary
    }

    Grid {
        width: parent.width
        columns: 2
        spacing: 8

        BaseCard {
            objectName: "card"
            width: 460
            title: "A recording with a menu under the pointer"
            subtitle: Small {
                text: "12 minutes"
            }
            trailing: Small {
                text: "Yesterday"
            }
            actions: root.menu
            showActionsButton: true
        }
        BaseCard {
            width: 460
            title: "Selected"
            subtitle: Small {
                text: "12 minutes"
            }
            isSelected: true
        }
        BaseCard {
            width: 460
            title: "Found by a word in its title, which is too long to be shown as a whole in this card"
            searchQuery: "word"
        }
        BaseCard {
            width: 460
            title: "Chosen among several, with a title that runs over more than one line because it says so much"
            titleMaxLines: 3
            selectionMode: true
            isSelected: true
        }
        BaseCard {
            width: 460
            title: "Deleted, with a title that is far too long for the room that its tag leaves it"
            isDeleted: true
        }
        FolderCard {
            width: 460
            title: "Interviews"
            trailing: Small {
                text: "Create"
            }
        }
        BaseCard {
            width: 460
            title: "Found in the trash"
            searchQuery: "trash"
            isDeleted: true
            isHighlighted: true
        }
        BaseCard {
            objectName: "ownMenu"
            width: 460
            title: "With a menu button of the screen's own"
            hoverMenu: BurgerMenu {
                groups: root.menu
            }
        }
        FolderCard {
            width: 460
            title: "The folder that holds it"
            selectionMode: true
            isSelected: true
        }
        FolderCard {
            width: 460
            title: "Another folder"
            selectionMode: true
        }
        ContactCard {
            objectName: "contact"
            width: 460
            fullName: "Grace Hopper"
            jobTitle: "Rear admiral"
            showRole: true
            isHost: true
        }
        ContactCard {
            width: 460
            assigned: false
        }
        PreparationCard {
            width: 460
            title: "Three microphones"
            isLocal: false
            subtitle: Small {
                text: "On another computer"
            }
        }
        PreparationCard {
            width: 460
            title: "Three microphones"
            isLocal: true
            subtitle: Small {
                text: "On this computer"
            }
        }
    }
    Grid {
        columns: 3
        spacing: 8

        BaseListItem {
            objectName: "row"
            title: "Recordings"
            count: 12
            actions: root.menu
            leading: OrvoIcon {
                name: "microphone"
                size: OrvoIconSize.Small
                color: Theme.iconSecondary
            }
        }
        BaseListItem {
            title: "People"
            isSelected: true
            leading: OrvoIcon {
                name: "users_group"
                size: OrvoIconSize.Small
                color: Theme.iconSecondary
            }
        }
        BaseListItem {
            title: "Grace Hopper"
            subtitle: "grace@example.com"
            leading: Avatar {
                name: "Grace Hopper"
            }
            trailing: OrvoIcon {
                name: "chevron_right"
                size: OrvoIconSize.Small
                color: Theme.iconSecondary
            }
        }
    }
}
