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

        readonly property int section: root.account.navigation.section
        readonly property bool showsFolder: values.section === NavigationSection.Folder && root.account.navigation.folderId !== ""
        readonly property bool showsPodcasts: values.section === NavigationSection.Podcasts || values.section === NavigationSection.Multitrack
    }
    Lazy {
        anchors.fill: parent
        active: values.showsPodcasts

        PodcastList {
            account: root.account
            cardDrag: root.cardDrag
        }
    }
    Lazy {
        anchors.fill: parent
        active: values.showsFolder

        FolderPane {
            account: root.account
            cardDrag: root.cardDrag
        }
    }
}
