pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit

/// The settings page "Data & Storage": how full the disk is, and what of the library is on this computer.
DetailPaneLayout {
    id: root

    required property AccountHolders account

    title: DetailTitle {
        look: TextStyles.headerL
        text: "Data & Storage"
    }

    StorageContents {
        id: stored

        session: root.account.session
        actions: root.account.podcastActions
    }
    ListView {
        id: list

        objectName: "storedItems"
        anchors.fill: parent
        visible: stored.available
        topMargin: overview.height
        bottomMargin: DetailPaneMetrics.bottomRoom
        clip: true
        reuseItems: !Speech.active  // Rows that wait for their next use would be read, too.
        boundsBehavior: Flickable.StopAtBounds
        model: stored.items
        delegate: StoredItemCard {
            width: list.width
            contents: stored
        }

        // Scrolls with the list. (A bound component can't be its header.)
        StorageOverview {
            id: overview

            property real heightBefore: 0

            parent: list.contentItem
            y: -height
            width: list.width
            contents: stored
            onHeightChanged: {
                if (list.contentY <= 1 - overview.heightBefore)
                    list.contentY = -overview.height;
                overview.heightBefore = overview.height;
            }
        }
        HeardRows {
            view: list
        }
        OrvoScrollbar {
            view: list
        }
    }
}
