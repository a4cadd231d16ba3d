pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit

/// Home's middle column: the list of the shown section.
Item {
    id: root

    required property AccountHolders account
    required property CardDrag cardDrag

    QtObject {
        id: values

        readonly property string folderId: root.account.navigation.folderId
        readonly property int section: root.account.navigation.section
    }
    Lazy {
        anchors.fill: parent
        active: root.account.navigation.listsRecordings && values.folderId === ""

        PodcastList {
            account: root.account
            cardDrag: root.cardDrag
        }
    }
    Lazy {
        anchors.fill: parent
        active: values.section === NavigationSection.Contacts

        ContactList {
            account: root.account
        }
    }
    Lazy {
        anchors.fill: parent
        active: values.section === NavigationSection.RecentlyDeleted

        TrashList {
            account: root.account
        }
    }
    Lazy {
        anchors.fill: parent
        active: values.section === NavigationSection.Profile

        SettingsMenu {
            navigation: root.account.navigation
        }
    }
    // Each folder gets a pane of its own, so that what was typed in one is never stored for the next.
    Repeater {
        model: values.folderId === "" ? [] : [values.folderId]

        FolderPane {
            required property string modelData

            width: root.width
            height: root.height
            account: root.account
            cardDrag: root.cardDrag
            folderId: modelData
        }
    }
}
