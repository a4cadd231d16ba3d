pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit
import Orvo.SearchViews
import Orvo.ShellViews

/// The first screen of a signed-in account: navigation, the list of the shown section, and one item of it.
Rectangle {
    id: root

    required property AccountHolders account

    color: Theme.bg0

    ImportDropTarget {
        id: dropTarget

        anchors.fill: parent
        navColumn: navigation
        imports: root.account.imports
    }
    SearchKey {
        onPressed: search.show()
    }
    AdaptiveModal {
        id: search

        width: 600
        onClosed: again => {
            if (again === true)
                search.show();
        }

        CommandPalette {
            account: root.account
        }
    }
    Row {
        id: navigation

        height: parent.height

        HomeSidebar {
            width: 256
            height: parent.height
            account: root.account
            onSearchRequested: search.show()
        }
        Line {}
        Rectangle {
            width: 259
            height: parent.height
            color: Theme.bg1

            MiddlePane {
                anchors.fill: parent
                anchors.leftMargin: 11
                account: root.account
                cardDrag: cardDrag
            }
            ImportDropOutline {
                anchors.fill: parent
                shown: dropTarget.region === ImportDropRegion.NavColumn
            }
        }
        Line {}
    }
    DetailPane {
        anchors.left: navigation.right
        anchors.right: parent.right
        height: parent.height
        account: root.account
        filesHover: dropTarget.region === ImportDropRegion.MainContent
    }
    CardDrag {
        id: cardDrag

        account: root.account
    }

    component Line: Rectangle {
        width: 1
        height: parent ? parent.height : 0
        color: ShellDivider.shellDividerColor
    }
}
